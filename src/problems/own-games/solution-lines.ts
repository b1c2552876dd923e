import type { AnalysedLine } from '../../chess/engine-lines.ts';
import { evalToString } from '../../chess/evaluation.ts';
import { Move } from '../../chess/move.ts';
import { MoveList } from '../../chess/move-list.ts';
import { translate, translateContext } from '../../foundation/i18n/translate.ts';
import type { ProblemRecord } from '../records.ts';
import type { ScreenContext } from '../screen/screen-context.ts';
import { judgeLine, type SlowerMates } from './line-verdict.ts';

type Lines = readonly AnalysedLine[];

/** Shows the solution from the problem's record: the best line, and beside it the one that was played in the game. */
export function showRecordedLines({ view, attempt, conf }: ScreenContext): void {
  const { record } = attempt;
  const tree = view.moveList.moveList;
  // If the user gave up early, the opponent's opening move hasn't been played yet.
  const opening = attempt.lastPlayed ?? playOn(tree, undefined, words(String(record.prevmove ?? '')));
  const first = playOn(tree, opening, words(record.moves));
  if (first) addLines(tree, first, withGameMove([], record), { slowerMates: conf.mateAltFollowing });
  view.board.doWithSoundsAndAnimsOff(() => {
    view.moveList.setFromMoveList(tree);
    view.moveList.jumpToStart();
  });
}

/**
 * Shows beside each of the user's moves the lines by which it was judged. `next` holds the lines for the position in
 * which the user gave up. The best of them takes the place of the missing move.
 */
export function showJudgedLines(context: ScreenContext, judged: ReadonlyMap<Move, Lines>, next: Lines = []): void {
  const { view, attempt, conf } = context;
  const { record, terms, lastPlayed } = attempt;
  const tree = view.moveList.moveList;
  // Removes what the user has tried since the end.
  if (lastPlayed?.next) tree.deleteLineToEnd(lastPlayed.next);
  const made = tree.getPathToMove(lastPlayed).filter((move) => move.toMove() === terms.solver);
  const linesOf = (lines: Lines, turn: number) => (turn === 0 ? withGameMove(lines, record) : lines);
  const slowerMates = conf.mateAltFollowing;
  for (const [turn, move] of made.entries()) {
    addLines(tree, move, linesOf(judged.get(move) ?? next, turn), { made: move.toLALG(), slowerMates });
  }
  if (made.at(-1) !== lastPlayed) {
    const lines = linesOf(next, made.length);
    const best = playOn(tree, lastPlayed, lines[0]?.pv.slice(0, 1) ?? []);
    if (best) addLines(tree, best, lines, { slowerMates });
  }
  view.board.doWithSoundsAndAnimsOff(() => {
    view.moveList.setFromMoveList(tree);
    view.moveList.jumpToEnd();
  });
}

interface ShownLine extends AnalysedLine {
  /** Whether the line begins with the move that was made in the game. */
  isFromGame?: boolean;
}

/** Adds the game's line to the lines for the first position. If there are none, takes the best line from the record. */
function withGameMove(lines: Lines, record: ProblemRecord): ShownLine[] {
  const best = {
    pv: words(record.moves),
    isMate: Boolean(record.from_user_game_best_mate),
    score: record.from_user_game_best_score ?? 0,
  };
  const played = {
    pv: words(record.from_user_game_played_line),
    isMate: Boolean(record.from_user_game_played_mate),
    score: record.from_user_game_played_score ?? 0,
  };
  const known = lines.length > 0 ? lines : [best];
  const isKnown = known.some(({ pv }) => pv[0] === played.pv[0]);
  return (isKnown ? known : [...known, played]).map((line) => ({ ...line, isFromGame: line.pv[0] === played.pv[0] }));
}

interface LineOptions {
  /** The solver's own move. */
  made?: string;
  slowerMates?: SlowerMates;
}

/** Adds an engine's lines as variations of a move, each with its evaluation. */
function addLines(tree: MoveList, move: Move, lines: readonly ShownLine[], { made, slowerMates }: LineOptions): void {
  for (const line of lines) {
    const moves = new MoveList();
    moves.setFromLalgArray(line.pv, move.toFen());
    if (moves.isEmpty()) continue;
    tree.setCurrentMove(move);
    const head = tree.insertMoveSequence(moves.getFirstMove()) as Move;
    const [label, className] = describe(lines[0] as AnalysedLine, line, slowerMates);
    const comment = [line.isFromGame && translate('GAME MOVE'), label, evalToString(line)];
    head.preCommentArray = [comment.filter(Boolean).join(' ')];
    head.addClass(className);
    if (line.pv[0] === made) head.addClass('ov-move-problem-ours');
  }
}

function describe(best: AnalysedLine, line: AnalysedLine, slowerMates?: SlowerMates): [label: string, name: string] {
  const verdict = judgeLine(best, line, slowerMates);
  if (verdict === 'correct') return ['', 'ov-mainline-tactic-move'];
  if (verdict === 'fail') return ['', 'ov-failing-move'];
  const label =
    verdict === 'retry'
      ? translateContext('label for ALT lines that request a try again', 'TRY AGAIN')
      : translateContext('label for ALT lines that can be followed', 'FOLLOW');
  return [label, 'ov-alt-move'];
}

/** Plays moves after `last`, or from the start, and returns the first of them. */
function playOn(tree: MoveList, last: Move | undefined, lalgs: readonly string[]): Move | undefined {
  tree.setCurrentMove(last?.next ?? tree.getFirstMove());
  const [first] = lalgs.map((lalg) => tree.playMove(Move.createFromLalg(lalg)));
  return first;
}

const words = (text = '') => text.split(' ').filter(Boolean);
