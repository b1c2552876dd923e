import { INITIAL_FEN } from '../../chess/board-state.ts';
import type { PgnGame } from '../../chess/pgn/pgn-game.ts';
import { translate } from '../../foundation/i18n/translate.ts';
import { Logger } from '../../foundation/logger.ts';
import { fill, html, type Markup } from '../../foundation/markup.ts';
import type { WebSocketClient } from '../../foundation/net/socket.ts';
import { unescapeJidNode } from '../../foundation/util/text.ts';
import { sourceLink } from '../../problems/panels/views/source-link.ts';
import { requestGameDetails } from './messages.ts';
import type { GtmGameDetails } from './records.ts';

const RESULTS: Record<string, string> = { w: '1-0', b: '0-1', d: '1/2-1/2' };
const log = new Logger('guess-the-move');

/** The last question for each place: the answers to older ones come too late. */
const latest = new WeakMap<Element, Promise<GtmGameDetails>>();

/** Where the link to a master's game stands, and the record that gets the game's tags. */
interface SourcePlace {
  holder: Element;
  game: PgnGame;
}

/** Shows a link to the master's game, from Black's side with `flip`. */
export function showSourceGame(
  { holder, game }: SourcePlace,
  socket: WebSocketClient,
  gameId: number,
  flip: boolean,
): void {
  const request = requestGameDetails(socket, gameId);
  latest.set(holder, request);
  const show = (content: Markup) => {
    if (latest.get(holder) === request) fill(holder, content);
  };
  show(html`${translate('Loading...')}`);
  request.then(
    ({ game_id, ...details }) => {
      addTags(game, details);
      const sourceGame = game_id ? { ...details, game_id, toMove: flip ? 'b' : 'w' } : undefined;
      show(sourceLink({ sourceGame }, INITIAL_FEN) ?? html`${translate('None')}`);
    },
    (error) => {
      log.warn(error, 'the source of a game did not come');
      show(html`${translate('Error Loading Data')}`);
    },
  );
}

/** Names the game for who copies it. */
function addTags({ tags }: PgnGame, { white, black, event, site, date, result = '', eco }: GtmGameDetails): void {
  const known = {
    Event: event,
    Site: site,
    Date: typeof date === 'string' ? date : undefined,
    Round: '?',
    White: white && unescapeJidNode(white),
    Black: black && unescapeJidNode(black),
    Result: RESULTS[result],
    ECO: eco,
  };
  for (const [name, value] of Object.entries(known)) {
    if (!value) continue;
    tags.delete(name); // a PGN has them in this order
    tags.set(name, value);
  }
}
