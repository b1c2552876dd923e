import './achievement-streak.css';
import '../../ui/notices/tooltip.ts';
import { translate } from '../../foundation/i18n/translate.ts';
import { onEnd } from '../../foundation/lifetime.ts';
import { fill, html } from '../../foundation/markup.ts';
import { hear, tell } from '../../foundation/net/ask.ts';
import { onMessage } from '../../foundation/net/element-socket.ts';
import { WebSocketClient } from '../../foundation/net/socket.ts';
import { onNewDay } from '../../foundation/time/new-day.ts';
import { timeZoneName } from '../../foundation/time/time-zone.ts';
import { imageAddress } from '../../ui/controls/control-parts.ts';
import { type StreakUpdate, streakMessages } from './streak-messages.ts';

/** Shows on how many days in a row the user was active. A tick means that today counts already. */
export class AchievementStreak extends HTMLElement {
  /** The update that is shown. */
  lastData: StreakUpdate | undefined;
  private readonly _life = new AbortController();
  private _socket: WebSocketClient | undefined;

  /** Starts only once: moving the element within the page calls this again. */
  connectedCallback(): void {
    setTimeout(() => {
      if (this._socket || this._life.signal.aborted) return;
      const extended = (update: StreakUpdate) => this.processGlobalStreakExtended(update);
      this._socket = WebSocketClient.init();
      hear(this._socket, streakMessages, 'global-streak-update', extended, this._life.signal);
      // Asks again on each day, after each reconnection, and whenever the drawer with the streak opens: the phone may be in
      // another time zone.
      onNewDay(() => this.getStreakData(), this._life.signal);
      onMessage(this._socket, 'connectionStarted', () => this.getStreakData(), this._life.signal);
      const sight = new IntersectionObserver(() => this.getStreakData());
      sight.observe(this);
      onEnd(this._life.signal, () => sight.disconnect());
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
      html`<span class="ov-mobile-tooltip" role="text" data-tooltip-text="${label}">${picture('fire', label)}${okToday === true && picture('tick', translate('Activity streak status'))} ${currentStreak}</span>`,
    );
  }
}

customElements.define('achievement-streak', AchievementStreak);
