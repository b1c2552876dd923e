/*
 * Asks the service for a user's figures when the tooltip manager wants a tooltip for an element
 * with `data-username`, and draws them when they arrive. Answers are kept by name for as long as
 * the page lives, so a second look at a name shows the same figures without a request. Since an
 * answer can come late, `pending` holds the element that still waits for one.
 */
import { colon, translate } from '../../foundation/i18n/translate.ts';
import { Logger } from '../../foundation/logger.ts';
import { html, type Markup } from '../../foundation/markup.ts';
import { ask } from '../../foundation/net/ask.ts';
import { WebSocketClient } from '../../foundation/net/socket.ts';
import { TooltipManager } from '../../ui/notices/tooltip.ts';
import { type UserFigures, usernameMessages } from './username-messages.ts';

const log = new Logger('username-tooltip');

/** Shows a user's ratings while the pointer rests on the name. */
export function showUserTooltips(port: number): void {
  const socket = WebSocketClient.init([], { port });
  const known = new Map<string, UserFigures>();
  let pending: Element | undefined;
  const manager = new TooltipManager(document.documentElement, '[data-username]', {
    enableForMobile: true,
    ignoresTouch: true,
    createFunction: async (element, _text, place) => {
      const username = element.getAttribute('data-username') ?? '';
      pending = element;
      try {
        const figures =
          known.get(username) ?? (await ask(socket, usernameMessages, 'get-user-tooltip-data', { username }));
        // Stored before the check below, so that an answer which comes too late to be shown still
        // saves the next request.
        known.set(username, figures);
        // If the pointer goes from one name to a second during the request, `pending` is the
        // second element, and the first answer is dropped. The page may also have removed the
        // element meanwhile.
        if (pending !== element || !element.isConnected) return;
        manager.renderTooltip(element, tooltipMarkup(figures), place).classList.add('ov-username-tooltip');
      } catch (error) {
        // Nothing was stored for the name, so the next look at it asks again.
        log.info(error, `no figures of ${username}`);
      }
    },
    leaveFunction: () => {
      pending = undefined;
    },
  });
}

function tooltipMarkup({ userInfo, ratingInfo }: UserFigures): Markup {
  const { username, title } = userInfo;
  const ratings = ratingInfo.map(
    ({ problem_set_name, rating, number_done }) =>
      html`<div>${translate(problem_set_name)}${colon()}<span class="ov-usertip-rating">${rating}</span> <span class="ov-usertip-num-done">(${number_done})</span></div>`,
  );
  return html`<div>${username}${title && ` (${title})`}</div>${ratings}`;
}
