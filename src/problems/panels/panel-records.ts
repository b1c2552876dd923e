/** A wrong move that solvers have made, with the sum and the number of their ratings in each rated set. */
export interface Mistake
  extends Record<`${'blitz' | 'standard' | 'mixed'}_${'total_rating' | 'number_ratings'}`, number> {
  /** Counted from the problem's start. */
  move_num: number;
  to_move: string;
  movepgn: string;
  number_mistakes: number;
}

/** One of the user's own attempts at a problem. */
export interface PastAttempt {
  timestamp: number | string;
  correct: boolean;
  rating_change: number;
  seconds: number;
  problem_type: number;
  /** Long algebraic form, "|" and SAN; empty when there was none. */
  wrong_move?: string | null;
  /** Counted from the problem's start. */
  wrong_move_num?: number | null;
  tomove?: string;
}

/** One result of a session. Its numbers may be undefined if the problem was abandoned. */
export interface SessionResultPoint {
  correct: boolean;
  /** The user's rating after the problem, and its change. */
  rating?: number;
  change?: number;
  seconds?: number;
  /** The average time of all users. */
  av_seconds?: number;
  problem_id?: number;
  problem_rating?: number;
  startPosition?: string;
}

/** The last results in a set, oldest first. */
export interface SessionReply {
  problemSetId?: number;
  sessionData?: SessionResultPoint[];
  errorResult?: string;
}

/** A folder of problem sets or, without children, a set. */
export interface SetTreeNode {
  id: number | string;
  label?: string;
  /** The label is markup, not text. */
  name_escaped?: boolean;
  children?: SetTreeNode[];
  open?: boolean;
}

/** The sets of the type that was asked for. */
export interface SetTreeReply {
  tacticSetsTree?: SetTreeNode;
  endgameSetsTree?: SetTreeNode;
  errorResult?: string;
}
