import type { PgnGame } from '../../chess/pgn/pgn-game.ts';
import { WHITE } from '../../chess/piece.ts';
import { translate } from '../../foundation/i18n/translate.ts';
import type { ProblemStart } from '../solution/problem-start.ts';

/** Sets the tags of a problem's game, for users who copy it. The solver's opponent is the problem's number. */
export function nameGame({ game, startFen, solver }: ProblemStart, problemId: number | undefined): PgnGame {
  const opponent = String(problemId ?? '');
  const tags = {
    Event: translate('OV Problem'),
    Site: 'Deriri',
    Date: '????.??.??',
    SetUp: '1',
    FEN: startFen,
    Round: '-',
    White: solver === WHITE ? 'player' : opponent,
    Black: solver === WHITE ? opponent : 'player',
    Result: '*',
  };
  for (const tag of Object.entries(tags)) game.tags.set(...tag);
  return game;
}
