import { MoveList } from '../../src/chess/move-list.ts';
import { html } from '../../src/foundation/markup.ts';
import type { Route } from '../http.ts';
import type { GuessedGames } from '../masters/guessed-games.ts';
import type { Answers } from '../messages.ts';
import { page } from '../page.ts';
import type { Tactics } from './tactics.ts';

/** The game in which a problem was found. Engines played it, and broke it off without a result. */
export interface SourceGame {
  game: number;
  white: string;
  black: string;
  /** Its parts have a colon between them. */
  opening: string;
  eco: string;
}

const EVENT = 'Engine game';
const OWN_EVENT = 'Practice game';
/** How a game ended, for readers. */
export const RESULTS: Record<string, string> = { w: '1-0', b: '0-1', d: '½-½' };

/** Tells where a problem comes from. Endgames are composed, and come from no game. */
export function sourceAnswers(tactics: Tactics): Answers {
  return {
    'get-problem-source': ({ data }) => {
      const { source, own, toMove } = tactics.find(data.problemId) ?? {};
      const facts = own
        ? { game_id: own.gameId, date: own.game.date, event: OWN_EVENT, result: own.game.result }
        : { game_id: source?.game, date: '????.??.??', event: EVENT };
      const game = own?.game ?? source;
      const sourceGame = game && {
        ...facts,
        white: game.white,
        black: game.black,
        site: 'Deriri',
        opening_name: game.opening,
        eco: game.eco,
        toMove,
      };
      return { problemId: data.problemId, userGame: own !== undefined, sourceGame };
    },
  };
}

/** A game for readers. Only some are kept with their moves. */
type ShownGame = Omit<SourceGame, 'game'> & { about: string; moves?: string; result?: string };

/** The page behind the link to a source game: /gamedb/game/NUMBER/FEN, or usergame. */
export function sourceRoutes(tactics: Tactics, masterGames: GuessedGames): Record<string, Route> {
  const findUsers = (id: number): ShownGame | undefined => {
    const game = tactics.problems.find(({ own }) => own?.gameId === id)?.own?.game;
    return game && { ...game, about: `${OWN_EVENT} ${id}, ${game.date}` };
  };
  const find = (id: number): ShownGame | undefined => {
    const source = tactics.problems.find((problem) => problem.source?.game === id)?.source;
    if (source) return { ...source, about: `${EVENT} ${id}` };
    const game = masterGames.findSource(id);
    const about = [game?.event, game?.site, game?.date.replaceAll('.??', '')].filter(Boolean).join(', ');
    return game && { ...game, about };
  };
  return {
    'GET /gamedb/*': ({ path }) => {
      const [, user, number, fen] = /^\/gamedb\/(user)?game\/(\d+)\/([^&]*)/.exec(path) ?? [];
      const game = (user ? findUsers : find)(Number(number));
      if (!game) return { status: 404, page: page('No such game', html``) };
      const { white, black, about, opening, eco, moves, result = '' } = game;
      const facts = html`<p>${about}</p>
        <p>${opening.replaceAll(':', ', ')} (${eco})</p>
        ${moves && html`<p>${writeMoves(moves)} ${RESULTS[result]}</p>`}
        <p><code style="overflow-wrap: anywhere">${fen}</code></p>`;
      return { page: page(`${white} vs ${black}`, facts) };
    },
  };
}

function writeMoves(lalgs: string): string {
  const list = new MoveList();
  list.setFromLalgArray(lalgs.split(' '));
  return list.toPGN();
}
