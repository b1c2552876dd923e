import { WHITE } from '../../chess/piece.ts';
import type { GtmHistoryMove, SolutionEval } from './records.ts';
import { Solution } from './solution.ts';
import type { EvalLimits } from './statistics.ts';
import type { EvalView } from './verdict-text.ts';

/** White is to guess e4, Nf3 and Bb5. */
export const SPANISH_GAME = `e2e4 ( { EVAL:31 DEPTH:12 } e2e4 e7e5 g1f3 ) ( { EVAL:28 DEPTH:12 } d2d4 d7d5 ) ( { EVAL:-95 DEPTH:12 } g2g4 )
e7e5 g1f3 ( { EVAL:35 DEPTH:12 } b1c3 b8c6 ) ( { EVAL:30 DEPTH:12 } g1f3 b8c6 ) ( { EVAL:-60 DEPTH:12 } f2f3 ) b8c6
f1b5 ( { EVAL:40 DEPTH:12 } f1b5 a7a6 ) ( { EVAL:40 DEPTH:12 } f1c4 ) a7a6 *`;

export const spanishGame = (): Solution => Solution.read(SPANISH_GAME);

export const verdict = (score: number, isMate = false): SolutionEval => ({
  isMate,
  score,
  depth: 12,
  markedAsAlt: false,
});

/** A guess for which 1.e4 was played and was best, but for what is given. */
export const guess = (fields: Partial<GtmHistoryMove> = {}): GtmHistoryMove => ({
  score: 1,
  unrated: false,
  new_user_rating: 1523.7,
  rating_change: 3.2,
  theoretical_rating_change: 3.2,
  new_game_move_rating: 1498.1,
  game_move_rating_change: -1.9,
  usedOpening: false,
  best_eval: verdict(31),
  gm_eval: verdict(31),
  played_eval: verdict(31),
  move_pgn: '1.e4',
  gm_move_pgn: '1.e4',
  move_lalg: 'e2e4',
  gm_move_lalg: 'e2e4',
  seconds: 9,
  ...fields,
});

/** The bounds between won, even and lost positions. */
export const LIMITS: EvalLimits = {
  minWinningMaterialEval: 180,
  minLosingMaterialEval: -180,
  minEvenMaterialEval: -180,
  maxEvenMaterialEval: 180,
};

/** White guesses, and sees verdicts from his side. */
export const VIEW: EvalView = { colour: WHITE, whiteView: false };
