import './achievement-streak.css';
import { translate } from '../../foundation/i18n/translate.ts';
import { fill, html } from '../../foundation/markup.ts';
import { hear, tell } from '../../foundation/net/ask.ts';
import { onMessage } from '../../foundation/net/element-socket.ts';
import { WebSocketClient } from '../../foundation/net/socket.ts';
import { timeZoneName } from '../../foundation/time/time-zone.ts';
import { imageAddress } from '../../ui/controls/control-parts.ts';
import { type StreakUpdate, streakMessages } from './streak-messages.ts';

/** The days in a row on which the user was active, beside a flame. A tick says that today counts already. */
export class AchievementStreak extends HTMLElement {
  /** What shows at present. */
  lastData: StreakUpdate | undefined;
  private readonly _life = new AbortController();
  private _socket: WebSocketClient | undefined;

  /** The element may be moved in the page: it listens only once. */
  connectedCallback(): void {
    setTimeout(() => {
      if (this._socket || this._life.signal.aborted) return;
      const extended = (update: StreakUpdate) => this.processGlobalStreakExtended(update);
      this._socket = WebSocketClient.init();
      hear(this._socket, streakMessages, 'global-streak-update', extended, this._life.signal);
      // After a night's sleep another day has begun, or the phone is in another time zone.
      onMessage(this._socket, 'connectionStarted', () => this.getStreakData(), this._life.signal);
      this.getStreakData();
    });
  }

  destroy(): void {
    this._life.abort();
  }

  getStreakData(): void {
    if (this._socket) tell(this._socket, streakMessages, 'request-global-streak-data', { timeZone: timeZoneName() });
  }

  processGlobalStreakExtended(update: StreakUpdate): void {
    if (!update.globalStreak) return;
    this.render(update);
    this.classList.remove('ov-invisible');
  }

  render(update: StreakUpdate): void {
    this.lastData = update;
    const { currentStreak, okToday } = update.globalStreak ?? {};
    const label = translate('Activity streak in days');
    const picture = (name: string, text: string) =>
      html`<img src="${imageAddress(`/images/${name}.svg`)}" alt="${text}">`;
    fill(
      this,
      html`<span class="ov-mobile-tooltip" data-tooltip-text="${label}">${picture('fire', label)}${okToday === true && picture('tick', translate('Activity streak status'))} ${currentStreak}</span>`,
    );
  }
}

customElements.define('achievement-streak', AchievementStreak);
