import { html } from '../../src/foundation/markup.ts';
import type { Route } from '../http.ts';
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

/** Tells where a problem comes from. Endgames are composed, and come from no game. */
export function sourceAnswers(tactics: Tactics): Answers {
  return {
    'get-problem-source': ({ data }) => {
      const { source, toMove } = tactics.find(data.problemId) ?? {};
      const sourceGame = source && {
        game_id: source.game,
        white: source.white,
        black: source.black,
        date: '????.??.??',
        site: 'Deriri',
        event: EVENT,
        opening_name: source.opening,
        eco: source.eco,
        toMove,
      };
      return { problemId: data.problemId, userGame: false, sourceGame };
    },
  };
}

/** The page behind the link to a source game: /gamedb/game/NUMBER/FEN. The games' moves were not kept. */
export function sourceRoutes(tactics: Tactics): Record<string, Route> {
  return {
    'GET /gamedb/*': ({ path }) => {
      const [, game, fen] = /^\/gamedb\/game\/(\d+)\/([^&]*)/.exec(path) ?? [];
      const source = tactics.problems.find((problem) => problem.source?.game === Number(game))?.source;
      if (!source) return { status: 404, page: page('No such game', html``) };
      const facts = html`<p>${EVENT} ${source.game}</p>
        <p>${source.opening.replaceAll(':', ', ')} (${source.eco})</p>
        <p><code style="overflow-wrap: anywhere">${fen}</code></p>`;
      return { page: page(`${source.white} vs ${source.black}`, facts) };
    },
  };
}
