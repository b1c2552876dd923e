import { Move } from '../../chess/move.ts';
import { MoveList } from '../../chess/move-list.ts';
import { Logger } from '../../foundation/logger.ts';
import type { GtmHistoryMove, ScoredGuess } from './records.ts';
import { type LabelledLine, reviewLines } from './review-lines.ts';
import type { Solution } from './solution.ts';
import { type EvalView, verdictComment } from './verdict-text.ts';

const log = new Logger('guess-the-move');

interface RebuildOptions {
  /** How many moves of both sides were passed over as opening. */
  skippedOpening: number;
  /** Shows the lines of master, user and engine beside each guessed move; else only the moves with their verdicts. */
  forReview: boolean;
  view: EvalView;
}

interface RebuiltGame {
  /** Its cursor stands at the beginning. */
  moveList: MoveList;
  /** Each guess at the ply number of the position after the master's move. */
  shown: (ScoredGuess | undefined)[];
}

/** The game as far as it was guessed. The solution then stands at the next guess. */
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

/** Plays the solution's next move at the end of the game; at its end nothing happens. */
function playNext(solution: Solution, moveList: MoveList): Move {
  const move = solution.advance();
  return move.atEnd ? move : moveList.insertNewMove(move.clone());
}

/** The user's move alone, unless it is the master's. */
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
    if (first?.next?.atEnd) first.disableFolding = true; // there is nothing more to show
  } catch (error) {
    log.error(error, `a line beside ${master} was left out`);
  }
  moveList.setCurrentMove(moveList.getMainEnd());
}
