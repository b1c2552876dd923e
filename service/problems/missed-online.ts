import { BoardState } from '../../src/chess/board-state.ts';
import type { PlyAnalysis } from '../../src/chess/engine-lines.ts';
import { MoveList } from '../../src/chess/move-list.ts';
import { findTactics, type TacticThresholds } from '../../src/chess/quality/missed-tactics.ts';
import { escapeNode } from '../../src/playing/xmpp/addresses.ts';
import { judgeLine, type LineVerdict } from '../../src/problems/own-games/line-verdict.ts';
import type { User } from '../accounts/accounts.ts';
import { describeGame, onlineGames } from '../explorer/games.ts';
import { preferencesOf } from '../settings/preferences.ts';
import type { GameRecord } from '../xmpp/games/game.ts';
import { toProblem } from './own-games.ts';
import type { OwnGame, Tactic } from './tactic.ts';

/** In moves of both sides. Problems that are closer together would look alike. */
export const PLIES_BETWEEN = 8;

/** How many moves of a line are kept. */
export const SHOWN = 8;

/** Makes problems from an online game: of the moments when the player had a single good move and missed it. */
export function missedOnline(user: User, record: GameRecord, analysis: readonly PlyAnalysis[]): Tactic[] {
  const [found] = onlineGames([record]);
  if (!found) return [];
  const { white, black, date, event, result, opening, eco, moves } = describeGame(found);
  const game: OwnGame = { player: user.username, white, black, date, event, result, opening, eco, moves, missed: [] };
  const list = new MoveList();
  list.setFromLalgArray(found.moves);
  list.fillEvalsFromAnalysis(analysis);
  const limits = thresholdsOf(user);
  const { whiteTactics, blackTactics } = findTactics(list, [limits, limits]);
  const isWhite = record.white === escapeNode(user.username);
  const rating = Math.round(record.ratings[isWhite ? 'white' : 'black']); // as hard as its player is strong
  const missed: Tactic[] = [];
  let next = 1; // the first move of a game has no opponent's move before it
  for (const tactic of isWhite ? whiteTactics : blackTactics) {
    const ply = new BoardState(tactic.position).plyNumber - 1;
    const [first, second] = analysis[ply]?.evals ?? [];
    if (ply < next || !first || !second || GOOD.has(judgeLine(first, second))) continue;
    next = ply + PLIES_BETWEEN;
    const best = { isMate: tactic.isMate, score: tactic.score, line: shown(tactic.bestLine) };
    const played = { isMate: tactic.playedIsMate, score: tactic.playedScore, line: shown(tactic.playedLine) };
    missed.push(toProblem({ gameId: Number(record.id.slice(1)), game, ply, rating, best, played }));
  }
  return missed;
}

/** The verdicts with which a move would be a right answer, too. */
const GOOD = new Set<LineVerdict>(['correct', 'follow']);

const shown = (line: readonly string[]) => line.slice(0, SHOWN).join(' ');

/** The limits from which on a user is told of missed tactics. Without a user, the defaults. */
export function thresholdsOf(user: User | undefined): TacticThresholds {
  const preferences = preferencesOf(user) as Record<string, number>;
  const limit = (name: string) => preferences[name] as number;
  return {
    longestMissedMate: limit('longest_missed_mate'),
    missedMateMinimumDifference: limit('missed_mate_minimum_difference'),
    missedShortMateForNonMateMaximumMate: limit('missed_short_mate_for_non_mate_maximum_mate'),
    missedShortMateForNonMateMaterialThreshold: limit('missed_short_mate_for_non_mate_material_threshold'),
    avoidVeryWinningMaterialThreshold: limit('avoid_very_winning_material_threshold'),
    veryLosingThreshold: limit('very_losing_threshold'),
    losingThreshold: limit('losing_threshold'),
    minimumBestToPlayedGap: limit('minimum_best_to_played_gap'),
  };
}
