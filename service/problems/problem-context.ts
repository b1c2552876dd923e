/*
 * Gathers what the answers about problems draw on, so that a function such as `sourceAnswers`
 * takes one object and picks the members it needs. The imports are types only, so this module
 * loads none of the others at run time.
 */
import type { Achievements } from '../achievements/achievements.ts';
import type { ActiveDays } from '../achievements/active-days.ts';
import type { Comments } from '../comments/comments.ts';
import type { Endgames } from '../endgames/endgames.ts';
import type { Tags } from '../tags/tags.ts';
import type { MaySee } from './may-see.ts';
import type { ProblemSets } from './problem-sets.ts';
import type { Solvers } from './solvers.ts';
import type { Tactics } from './tactics.ts';

export interface ProblemContext {
  tactics: Tactics;
  endgames: Endgames;
  solvers: Solvers;
  sets: ProblemSets;
  comments: Comments;
  achievements: Achievements;
  activeDays: ActiveDays;
  tags: Tags;
  maySee: MaySee;
  /** Whether a problem's book has been deleted. */
  isDeleted(problemId: number): boolean;
}
