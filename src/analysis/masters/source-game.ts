import { INITIAL_FEN } from '../../chess/board-state.ts';
import { translate } from '../../foundation/i18n/translate.ts';
import { Logger } from '../../foundation/logger.ts';
import { fill, html, type Markup } from '../../foundation/markup.ts';
import type { WebSocketClient } from '../../foundation/net/socket.ts';
import { sourceLink } from '../../problems/panels/views/source-link.ts';
import type { GtmGameDetails } from './records.ts';

const log = new Logger('guess-the-move');

/** The last question for each place: the answers to older ones come too late. */
const latest = new WeakMap<Element, Promise<GtmGameDetails>>();

/** Shows a link to the master's game, from Black's side with `flip`. */
export function showSourceGame(holder: Element, socket: WebSocketClient, gameId: number, flip: boolean): void {
  const request = socket.sendPromise<GtmGameDetails>({ gameId }, 'get-gtm-game-details');
  latest.set(holder, request);
  const show = (content: Markup) => {
    if (latest.get(holder) === request) fill(holder, content);
  };
  show(html`${translate('Loading...')}`);
  request.then(
    ({ game_id, ...details }) => {
      if (game_id && String(game_id) !== String(gameId)) return;
      const sourceGame = game_id ? { ...details, game_id, toMove: flip ? 'b' : 'w' } : undefined;
      show(sourceLink({ sourceGame }, INITIAL_FEN) ?? html`${translate('None')}`);
    },
    (error) => {
      log.warn(error, 'the source of a game did not come');
      show(html`${translate('Error Loading Data')}`);
    },
  );
}
