/*
 * Answers three messages about a user's own repertoires: one plans a close look by the engines,
 * one gives moves their evaluations, and one gives them figures from played games. Each handler is
 * wrapped by `forOwner`, which refuses callers without a user and waits for earlier long work. The
 * last two write their results straight into the user's moves and reply with a summary.
 */
import type { ExplorerStats } from '../../src/chess/move.ts';
import type { ExplorerSync, ExplorerSyncWishes, openingMessages } from '../../src/openings/opening-messages.ts';
import type { Accounts } from '../accounts/accounts.ts';
import type { SomeAnswersTo, Unchecked } from '../answers.ts';
import type { Engines } from '../engine/engine.ts';
import { MASTER } from '../explorer/game-filter.ts';
import type { GameIndex } from '../explorer/game-index.ts';
import type { GameSources } from '../explorer/game-sources.ts';
import type { ExplorerGame } from '../explorer/games.ts';
import type { Store } from '../storage/store.ts';
import { MoveJudge } from './move-judge.ts';
import { forOwners } from './owner-answers.ts';
import { placedMoves, type Repertoires, type UserRepertoires } from './repertoires.ts';

interface Parts {
  repertoires: Repertoires;
  accounts: Accounts;
  engines: Engines;
  games: GameSources;
  store: Store;
}

/** Answers with what engines and played games say about the moves of a user's repertoires. */
export function figureAnswers({ repertoires, accounts, engines, games, store }: Parts) {
  // Shared by the first two answers, so that what one has planned is a known verdict for the
  // other. Creating it also resumes the positions still waiting in the store.
  const judge = new MoveJudge(engines, store);
  const forOwner = forOwners(repertoires);
  return {
    'ot-analyse-moves': forOwner((own, { moveIds }) => {
      // Accepts one id or a list, as numbers or as text: 7 and ["7"] both give the set of 7.
      const ids = new Set([moveIds].flat().map(Number));
      return judge.plan(placedMoves(own).filter(({ move }) => ids.has(move.id)));
    }),
    'ot-sync-evals': forOwner((own, { keepExisting, minDepth }, userId) => {
      const wanted = placedMoves(own).filter(({ move }) => !keepExisting || !move.eval);
      // A missing or unreadable depth becomes 0, which lets every verdict pass. The steps run as
      // the user's work, so later messages about the same repertoires wait for them.
      return judge.judge(wanted, Number(minDepth) || 0, (steps) => repertoires.work.do(userId, steps));
    }),
    'ot-sync-op-ex': forOwner(async (own, data, userId) => {
      const username = accounts.byId(userId)?.username;
      const isOwn = ({ white, black }: ExplorerGame) => username === white || username === black;
      const findGames = () => {
        if (data.queryType === 'master') return games.database;
        const positions = Object.keys(own.positions);
        if (data.queryType === 'ourOvGames') return games.ofUsers(isOwn, positions, username);
        return games.ofUsers(() => true, positions);
      };
      // The index is awaited first. The moves are changed only in the returned function, which
      // runs through without a pause.
      const index = await findGames();
      return () => countGames(own, index, data);
    }),
  } satisfies SomeAnswersTo<typeof openingMessages>;
}

/** Gives moves the figures of the games in which they were played. */
function countGames(own: UserRepertoires, index: GameIndex, wishes: Unchecked<ExplorerSyncWishes>): ExplorerSync {
  // A `maxElo` of 0 counts as no upper limit, like a missing one.
  const [least, most] = [Number(wishes.minElo) || 0, Number(wishes.maxElo) || Number.POSITIVE_INFINITY];
  // Both players must be within the limits: with 1600 to 2000, a game of 1700 against 2100 is left
  // out.
  const isWanted = ({ elowhite = MASTER, eloblack = MASTER }: ExplorerGame) =>
    Math.min(elowhite, eloblack) >= least && Math.max(elowhite, eloblack) <= most;
  let numSynced = 0;
  let numCleared = 0;
  for (const { key, move } of placedMoves(own)) {
    // This comes before the clearing below, so with `keepExisting` no old figures are deleted.
    if (wishes.keepExisting && move.opex) continue;
    const played = [...index.through(key)].filter(([game, next]) => next === move.lalg && isWanted(game));
    if (played.length > 0) {
      move.opex = sumUp(played.map(([game]) => game));
      numSynced++;
    } else if (wishes.clearUnmatched && move.opex) {
      delete move.opex;
      numCleared++;
    }
  }
  return { numSynced, numCleared };
}

/**
 * Needs at least one game, or the averages would be NaN. Results other than "w" and "b" count only
 * in `c`: results of w, w and b give c 3, w 2, b 1.
 */
function sumUp(games: readonly ExplorerGame[]): ExplorerStats {
  const count = (result: string) => games.filter((game) => game.result === result).length;
  const average = (side: 'elowhite' | 'eloblack') =>
    Math.round(games.reduce((sum, game) => sum + (game[side] ?? MASTER), 0) / games.length);
  return { c: games.length, w: count('w'), b: count('b'), wr: average('elowhite'), br: average('eloblack') };
}
