import { evalToString, type MoveEval } from '../../chess/evaluation.ts';
import type { Move } from '../../chess/move.ts';
import { movesOf } from '../../chess/move-list-search.ts';
import { NagTable } from '../../chess/nags.ts';
import type { PgnParser } from '../../chess/pgn/pgn-parser.ts';
import type { EvalNag } from '../../chess/quality/eval-nags.ts';
import { translate } from '../../foundation/i18n/translate.ts';
import type { MoveListEditing } from './move-list-editing.ts';

/**
 * Writes an analysis into the main line, without firing events: for each marked move a glyph, a comment and the
 * engine's line.
 */
export function importAnalysis(list: MoveListEditing, parser: PgnParser, marks: readonly EvalNag[]): void {
  const addLine = (move: Move, { pv }: MoveEval, label: string): boolean => {
    parser.setOption('startFen', move.toFen());
    const first = pv && parser.parsePGN(pv.join(' ')).pgnGames[0]?.moveList.getFirstMove();
    if (!first || first.atEnd) return false;
    first.addPreComment(label);
    list.insertMoveSequenceAtMove(first, move, -1, true);
    return true;
  };
  movesOf(list.moveList.getFirstMove()).forEach((move, index) => {
    const { nag, text, betterText, lineLabel, noLine } = marks[index] ?? {};
    const played = move.eval;
    let hasLine = false;
    if (nag && text) {
      const best = noLine ? undefined : played?.bestEval;
      if (best) hasLine = addLine(move, best, betterText ?? lineLabel ?? translate('Better is'));
      replaceNags(move, nag);
      move.addPostComment(text + (best && played ? evalChange(move, best, played) : ''));
      list.refreshMoveNode(move, false, true);
    }
    if (!hasLine && move.next?.atEnd && played && !endsGame(played)) {
      addLine(move, played, translate('Game could have continued'));
    }
  });
}

/** Replaces a move's NAGs, and removes the classes that colour the move for the old ones. */
function replaceNags(move: Move, nag: number): void {
  for (const old of move.nags ?? []) move.removeClass(NagTable.nags[old]?.moveClass ?? '');
  move.setNags([nag]);
}

/** " +0.35 → -1.20", from White's side; an empty text if both are the same. */
function evalChange(move: Move, best: MoveEval, played: MoveEval): string {
  const [from, to] = [best, played].map((verdict) => evalToString(verdict, move.toMove(), true));
  return from === to ? '' : ` ${from} → ${to}`;
}

function endsGame({ isMate, score, isStaleMate }: MoveEval): boolean {
  return Boolean(isStaleMate) || (isMate && score === 1);
}
