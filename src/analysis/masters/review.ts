import { Move } from '../../chess/move.ts';
import { MoveList } from '../../chess/move-list.ts';
import { Logger } from '../../foundation/logger.ts';
import type { GtmHistoryMove, ScoredGuess } from './records.ts';
import { type LabelledLine, reviewLines } from './review-lines.ts';
import type { Solution } from './solution.ts';
import { type EvalView, verdictComment } from './verdict-text.ts';

const log = new Logger('guess-the-move');

interface RebuildOptions {
  /** The number of half-moves that were skipped as the opening. */
  skippedOpening: number;
  /**
   * Whether to show the lines of master, user and engine beside each guessed move. Otherwise there are only moves with
   * evaluations.
   */
  forReview: boolean;
  view: EvalView;
}

interface RebuiltGame {
  /** The cursor is at the beginning. */
  moveList: MoveList;
  /** The guesses, by the ply number of the position after the master's move. */
  shown: (ScoredGuess | undefined)[];
}

/** Returns the game up to the last guess, and moves `solution` on to the next one. */
export function rebuildMoveList(
  solution: Solution,
  history: readonly GtmHistoryMove[],
  { skippedOpening, forReview, view }: RebuildOptions,
): RebuiltGame {
  const moveList = new MoveList(solution.game.moveList.fen);
  const shown: (ScoredGuess | undefined)[] = [];
  solution.toStart();
  for (let ply = 0; ply < skippedOpening; ply++) playNext(solution, moveList);
  if (solution.next.toMove() !== view.colour) playNext(solution, moveList);
  for (const guess of history) {
    if (solution.next.atEnd) break;
    const lines = forReview ? reviewLines(solution, guess, view) : guessedMove(solution, guess, view);
    const { verdict } = solution.judge(solution.next);
    const master = playNext(solution, moveList);
    if (!forReview) master.addPreComment(verdictComment(verdict, view));
    for (const line of lines) insertBeside(master, line, moveList);
    shown[solution.next.getPlyNumber()] = guess;
    playNext(solution, moveList);
  }
  moveList.setCurrentMove(moveList.getFirstMove());
  return { moveList, shown };
}

/** Adds the solution's next move to the game. At the end of the solution, does nothing. */
function playNext(solution: Solution, moveList: MoveList): Move {
  const move = solution.advance();
  return move.atEnd ? move : moveList.insertNewMove(move.clone());
}

/** The user's move as a variation, unless it is the master's. */
function guessedMove(solution: Solution, { move_lalg }: GtmHistoryMove, view: EvalView): LabelledLine[] {
  const { move, verdict } = solution.judge(Move.createFromLalg(move_lalg));
  return move.equals(solution.next)
    ? []
    : [{ head: move.clone(), comment: verdictComment(verdict, view), classes: [] }];
}

function insertBeside(master: Move, { head, comment, classes }: LabelledLine, moveList: MoveList): void {
  moveList.setCurrentMove(master);
  try {
    const first = moveList.insertMoveSequence(head);
    first?.setPreCommentArray([comment]);
    for (const name of classes) first?.addClass(name);
    if (first?.next?.atEnd) first.disableFolding = true; // a single move needs no folding
  } catch (error) {
    log.error(error, `a line beside ${master} was left out`);
  }
  moveList.setCurrentMove(moveList.getMainEnd());
}
