import type { Achievements } from '../achievements/achievements.ts';
import type { Comments } from '../comments.ts';
import type { Endgames } from '../endgames/endgames.ts';
import type { Tags } from '../tags/tags.ts';
import type { ProblemSets } from './problem-sets.ts';
import type { Solvers } from './solvers.ts';
import type { Tactics } from './tactics.ts';

/** Whether a user may see a problem. Others don't see those of private books and of somebody's own games. */
export type MaySee = (userId: number, problemId: unknown) => boolean;

export interface ProblemContext {
  tactics: Tactics;
  endgames: Endgames;
  solvers: Solvers;
  sets: ProblemSets;
  comments: Comments;
  achievements: Achievements;
  tags: Tags;
  maySee: MaySee;
}
