import type { Lessons } from '../lesson.ts';
import { DEFENCE_LESSONS } from './defence-lessons.ts';
import { DISCOVERY_LESSONS } from './discovery-lessons.ts';
import { FORK_LESSONS } from './fork-lessons.ts';
import { GUARD_LESSONS } from './guard-lessons.ts';
import { LINE_LESSONS } from './line-lessons.ts';
import { MATE_LESSONS } from './mate-lessons.ts';
import { MOVE_LESSONS } from './move-lessons.ts';
import { PAWN_LESSONS } from './pawn-lessons.ts';
import { PAWN_STRUCTURE_LESSONS } from './pawn-structure-lessons.ts';
import { PIECE_PLAY_LESSONS } from './piece-play-lessons.ts';
import { PIN_LESSONS } from './pin-lessons.ts';
import { SACRIFICE_LESSONS } from './sacrifice-lessons.ts';
import { STRATEGY_LESSONS } from './strategy-lessons.ts';
import { TEMPO_LESSONS } from './tempo-lessons.ts';
import { UNSURE_LESSONS } from './unsure-lessons.ts';

/** A lesson for each motif of both tables. */
export const LESSONS: Lessons = {
  ...PAWN_LESSONS,
  ...LINE_LESSONS,
  ...DEFENCE_LESSONS,
  ...MOVE_LESSONS,
  ...FORK_LESSONS,
  ...PIN_LESSONS,
  ...SACRIFICE_LESSONS,
  ...GUARD_LESSONS,
  ...TEMPO_LESSONS,
  ...DISCOVERY_LESSONS,
  ...MATE_LESSONS,
  ...UNSURE_LESSONS,
  ...PAWN_STRUCTURE_LESSONS,
  ...PIECE_PLAY_LESSONS,
  ...STRATEGY_LESSONS,
};
