import type { PgnGame } from '../../chess/pgn/pgn-game.ts';
import { WHITE } from '../../chess/piece.ts';
import { translate } from '../../foundation/i18n/translate.ts';
import type { ProblemStart } from '../solution/problem-start.ts';

/** Names a problem's game, for who copies it: the solver plays against the problem's number. Changes the game's tags. */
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
