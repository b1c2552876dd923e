import { ENDGAME_PROBLEM_TYPE, type ProblemType, TACTICS_PROBLEM_TYPE } from '../shell/views/screens.ts';

/** The names by which app and service tell the two problem screens apart. */
export interface ProblemKind {
  readonly type: ProblemType;
  /** Used in the fields of messages. */
  readonly singular: 'tactic' | 'endgame';
  /** The messages that request a problem, and that send its result. */
  readonly getMessage: 'get-tactic' | 'get-endgame';
  readonly markMessage: 'mark-tactic' | 'mark-endgame';
  /** Used in most classes: "ov-tactics-next-button". */
  readonly plural: 'tactics' | 'endgames';
}

export const TACTICS: ProblemKind = {
  type: TACTICS_PROBLEM_TYPE,
  singular: 'tactic',
  plural: 'tactics',
  getMessage: 'get-tactic',
  markMessage: 'mark-tactic',
};
export const ENDGAMES: ProblemKind = {
  type: ENDGAME_PROBLEM_TYPE,
  singular: 'endgame',
  plural: 'endgames',
  getMessage: 'get-endgame',
  markMessage: 'mark-endgame',
};

/** The addresses at which problems are solved, or only viewed. */
export const PROBLEM_ADDRESSES = {
  tactics: { solving: '/chess-tactics', viewing: '/chess-problems' },
  endgames: { solving: '/chess-endgames', viewing: '/chess-endgame-problems' },
} as const;
