/*
 * Shows the coaches in a list that refreshes itself. A change of the preference coach_names, a
 * starting connection and a change of visibility all lead to the same load, which asks the service
 * anew and replaces the lines. The listeners and the observer end with the signal of the element's
 * life.
 */
import './coach-list.css';
import { ComponentBase } from '../../foundation/component/base.ts';
import { ComponentFactory } from '../../foundation/component/factory.ts';
import { translateSub } from '../../foundation/i18n/translate.ts';
import { listen, onEnd } from '../../foundation/lifetime.ts';
import { Logger } from '../../foundation/logger.ts';
import { fill, html } from '../../foundation/markup.ts';
import { ask } from '../../foundation/net/ask.ts';
import { onMessage } from '../../foundation/net/element-socket.ts';
import { LatestReply } from '../../foundation/net/latest-reply.ts';
import { WebSocketClient } from '../../foundation/net/socket.ts';
import { preferences } from './preferences.ts';
import { type Coach, studentMessages } from './student-messages.ts';

const log = new Logger('coach-list');

/**
 * Lists the user's coaches, and whether they have accepted the user. Updates itself only while it is visible: the
 * service counts the news in the answer as read, and the home view then no longer shows it.
 */
export class CoachList extends ComponentBase {
  static override componentName = 'coach-list';
  private readonly _socket = WebSocketClient.init();
  private readonly _latest = new LatestReply();

  async render(): Promise<void> {
    const { signal } = this._life;
    // The list element stays and only its lines are replaced later, so that screen readers can
    // announce the changes.
    fill(this, html`<ul aria-live="polite"></ul>`);
    const follow = ({ preferenceName }: { preferenceName: string }) => {
      if (preferenceName === 'coach_names') this._load();
    };
    listen(preferences, 'preferenceChanged', follow, signal);
    onMessage(this._socket, 'connectionStarted', () => this._load(), signal);
    // The observer also reports once soon after observe(), which gives the first load if the list
    // is already in sight.
    const sight = new IntersectionObserver(() => this._load());
    sight.observe(this);
    onEnd(signal, () => sight.disconnect());
  }

  private _load(): void {
    // A load that is skipped here is not queued. The observer makes up for it when the list comes
    // into sight.
    if (!this.checkVisibility()) return;
    this._latest.of(ask(this._socket, studentMessages, 'get-coaches', {})).then(
      ({ coaches }) => fill(this.firstElementChild as Element, html`${coaches.map(lineOf)}`),
      (error) => log.warn(error, 'unknown who is a coach'),
    );
  }
}

function lineOf({ username: USERNAME, confirmed }: Coach) {
  const text = confirmed
    ? translateSub('{USERNAME} is your coach', { USERNAME })
    : translateSub('{USERNAME} has not answered yet', { USERNAME });
  return html`<li>${text}</li>`;
}

ComponentFactory.define(CoachList);
