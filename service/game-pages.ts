/*
 * Answers links to games with a page of facts, or with status 404. The path tells which of two
 * lookups runs, and both bring their game into one shape, so the page needn't know where it comes
 * from.
 */
import { MoveList } from '../src/chess/move-list.ts';
import { html } from '../src/foundation/markup.ts';
import type { Route } from './http.ts';
import type { GuessedGames } from './masters/guessed-games.ts';
import { RESULTS } from './masters/master-games.ts';
import { page } from './page.ts';
import { EVENT, OWN_EVENT } from './problems/source-games.ts';
import type { SourceGame, Tactics } from './problems/tactics.ts';

/** A game for readers. Only some are kept with their moves. */
type ShownGame = Omit<SourceGame, 'game'> & { about: string; moves?: string; result?: string };

/** The page behind the link to a game: /gamedb/game/NUMBER/FEN, or usergame. */
export function gamePages(tactics: Tactics, masterGames: GuessedGames): Record<string, Route> {
  // Users' games are found through the problems made from them; the first problem with the number
  // will do.
  const findUsers = (id: number): ShownGame | undefined => {
    const game = tactics.problems.find(({ own }) => own?.gameId === id)?.own?.game;
    return game && { ...game, about: `${OWN_EVENT} ${id}, ${game.date}` };
  };
  // Problems come before the master games, so they win if both know the number.
  const find = (id: number): ShownGame | undefined => {
    const source = tactics.problems.find((problem) => problem.source?.game === id)?.source;
    if (source) return { ...source, about: `${EVENT} ${id}` };
    const game = masterGames.findSource(id);
    // Leaves out missing parts and the unknown ends of dates: "1907.??.??" becomes "1907".
    const about = [game?.event, game?.site, game?.date.replaceAll('.??', '')].filter(Boolean).join(', ');
    return game && { ...game, about };
  };
  return {
    'GET /gamedb/*': ({ path }) => {
      // The FEN has slashes of its own, so it runs up to an "&" or the end. A path that doesn't
      // fit gives the number NaN, which equals no problem's game.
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

/**
 * Long algebraic moves such as g1f3 don't name the piece, which PGN needs, so they go through a
 * move list.
 */
function writeMoves(lalgs: string): string {
  const list = new MoveList();
  list.setFromLalgArray(lalgs.split(' '));
  return list.toPGN();
}
