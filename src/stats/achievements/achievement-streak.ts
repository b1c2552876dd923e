import './achievement-streak.css';
import { translate } from '../../foundation/i18n/translate.ts';
import { onEnd } from '../../foundation/lifetime.ts';
import { fill, html } from '../../foundation/markup.ts';
import { WebSocketClient } from '../../foundation/net/socket.ts';
import { timeZoneName } from '../../foundation/time/time-zone.ts';
import { imageAddress } from '../../ui/controls/control-parts.ts';

/** On how many days in a row the user was active. */
export interface StreakUpdate {
  globalStreak?: { currentStreak: number; okToday: boolean };
}

const UPDATE = 'global-streak-update';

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
      const handlers = [
        { eventName: UPDATE, handler: (update: StreakUpdate) => this.processGlobalStreakExtended(update) },
      ];
      const socket = WebSocketClient.init(handlers);
      onEnd(this._life.signal, () => socket.unregisterHandlers(handlers));
      this._socket = socket;
      this.getStreakData();
    });
  }

  destroy(): void {
    this._life.abort();
  }

  getStreakData(): void {
    this._socket?.send({ eventName: 'request-global-streak-data', data: { timeZone: timeZoneName() } });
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
