/*
 * Turns the service's news of achievements into something visible. Each message is split: brief
 * achievements go straight to the shared notice queue as text, while badges wait until their
 * element is defined and then go to the dialog or the queue. The `notifyMethod` attribute decides
 * between those two. It is read only at that moment, and a changed preference is written to it, so
 * the latest choice counts.
 */
import { translatePlural } from '../../foundation/i18n/translate.ts';
import { html, type Markup } from '../../foundation/markup.ts';
import { hear } from '../../foundation/net/ask.ts';
import { socketOf } from '../../foundation/net/element-socket.ts';
import { preferences } from '../../shell/preferences/preferences.ts';
import { featureMarkup } from '../../shell/views/feature-markup.ts';
import { preload } from '../../ui/chunks.ts';
import { type AchievementNews, type AchievementRecord, achievementText } from './achievement-record.ts';
import { BadgeDialog } from './badge-dialog.ts';
import { noticeMessages } from './notice-messages.ts';
import { notices } from './notice-queue.ts';

const BADGE = 'achievement-badge';

/** Tells users of their new achievements: with badges, as notices or in one dialog, as they prefer. */
export class AchievementNotifier extends HTMLElement {
  /** How long a badge stays in sight as a notice, in seconds. The next constant is for notices without a badge. */
  static readonly AWARD_NOTIFICATION_TIMEOUT = 13;
  static readonly NON_DIALOG_TIMEOUT = 10;
  /**
   * Ends the listening, the following of preferences and the dialog's own listeners. `_dialog`
   * reads it while the fields are set up, so it must be declared before that field.
   */
  private readonly _life = new AbortController();
  private readonly _seen = new Set<string>();
  private _isListening = false;
  private readonly _dialog = new BadgeDialog(this._life.signal);

  connectedCallback(): void {
    // The browser calls this again whenever the element is moved in the page. A second listener
    // would announce each achievement twice.
    if (this._isListening) return;
    this._isListening = true;
    const { signal } = this._life;
    const earned = (news: AchievementNews) => this.processAchievementsCompleted(news);
    hear(socketOf(this), noticeMessages, 'achievements-completed', earned, signal);
    preferences.follow(({ preferenceName, preferenceValue }) => {
      if (preferenceName === 'achievement_notify_method') this.setAttribute('notifyMethod', String(preferenceValue));
    }, signal);
  }

  destroy(): void {
    this._life.abort();
  }

  processAchievementsCompleted({ achievements }: AchievementNews): void {
    const badges: Markup[] = [];
    for (const achievement of achievements) {
      // Ask `_isBrief` just once for each achievement, as it also records the name as seen.
      const badge = this._isBrief(achievement) ? undefined : badgeOf(achievement);
      if (badge) badges.push(badge);
      else {
        const content = briefNotice(achievement);
        notices.add({ content, seconds: AchievementNotifier.NON_DIALOG_TIMEOUT, type: 'success' });
      }
    }
    // Not awaited, so the text notices of a message come before its badges: of a, b and c with
    // only b brief, b is first.
    if (badges.length > 0) void this._showBadges(badges);
  }

  /** Whether an achievement gets a line of text instead of a badge. */
  private _isBrief({ name, only_notify, show_one_badge_for_session: once }: AchievementRecord): boolean {
    // Read before the name is added, or the first time would already count as a repeat.
    const wasSeen = this._seen.has(name);
    this._seen.add(name);
    return Boolean(only_notify || (wasSeen && once));
  }

  /** Shows badges when their code has loaded. If that fails, the next achievement tries again. */
  private async _showBadges(badges: readonly Markup[]): Promise<void> {
    preload(BADGE);
    // Stays pending as long as the element is undefined. Badges from earlier calls wait here too,
    // and show once a later load succeeds.
    await customElements.whenDefined(BADGE);
    // The notifier may have been destroyed during the load.
    if (this._life.signal.aborted) return;
    // A missing or empty attribute means the dialog; any value other than "dialog" means notices.
    if ((this.getAttribute('notifyMethod') || 'dialog') === 'dialog') {
      this._dialog.add(badges);
      return;
    }
    const seconds = AchievementNotifier.AWARD_NOTIFICATION_TIMEOUT;
    // One notice for each badge, so three badges take up to 39 s.
    for (const badge of badges) {
      notices.add({
        content: html`<div class="ov-achievement-as-notification">${badge}</div>`,
        seconds,
        type: 'progress',
      });
    }
  }
}

/** Undefined in an app without badges. */
function badgeOf(achievement: AchievementRecord): Markup | undefined {
  return featureMarkup(BADGE, { showDescription: 'true', showPoints: 'true' }, achievement);
}

function briefNotice({
  display_name,
  placeholders_data: values,
  achieved_value,
  points = 0,
}: AchievementRecord): Markup {
  // With the value "five" for N, "{N} wins" becomes "five wins".
  const name = values ? achievementText(display_name, values) : display_name;
  return html`<div class="ov-achievement-notifier-repeating">
    <div>${name} - ${achieved_value}</div>
    <div>${translatePlural('{COUNT} Point', '{COUNT} Points', points)}</div>
  </div>`;
}

customElements.define('achievement-notifier', AchievementNotifier);
