import { INITIAL_FEN } from '../../chess/board-state.ts';
import type { PgnGame } from '../../chess/pgn/pgn-game.ts';
import { translate, translateContext } from '../../foundation/i18n/translate.ts';
import { Logger } from '../../foundation/logger.ts';
import { fill, html, type Markup } from '../../foundation/markup.ts';
import { ask } from '../../foundation/net/ask.ts';
import type { WebSocketClient } from '../../foundation/net/socket.ts';
import { unescapeJidNode } from '../../foundation/util/text.ts';
import { sourceLink } from '../../problems/panels/views/source-link.ts';
import { guessMessages } from './messages.ts';
import type { GtmGameDetails } from './records.ts';

const RESULTS: Record<string, string> = { w: '1-0', b: '0-1', d: '1/2-1/2' };
const log = new Logger('guess-the-move');

/** The last request for each place. The replies to older ones are ignored. */
const latest = new WeakMap<Element, Promise<GtmGameDetails>>();

/** The place for the link to a master game, and the game that gets its tags. */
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
  const request = ask(socket, guessMessages, 'get-gtm-game-details', { gameId });
  latest.set(holder, request);
  const show = (content: Markup) => {
    if (latest.get(holder) === request) fill(holder, content);
  };
  show(html`${translate('Loading...')}`);
  request.then(
    ({ game_id, ...details }) => {
      addTags(game, details);
      const sourceGame = game_id ? { ...details, game_id, toMove: flip ? 'b' : 'w' } : undefined;
      show(sourceLink({ sourceGame }, INITIAL_FEN) ?? html`${translateContext('game', 'None')}`);
    },
    (error) => {
      log.warn(error, 'the source of a game did not come');
      show(html`${translate('Error Loading Data')}`);
    },
  );
}

/** Adds the tags of the master game, for users who copy the game. */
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
    tags.delete(name); // moves it to the end: the order should be that of a PGN
    tags.set(name, value);
  }
}
