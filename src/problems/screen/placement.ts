import type { ProblemKind } from '../problem-kinds.ts';

/** Which problem screen this is, and where it stands. */
export interface Placement {
  readonly kind: ProblemKind;
  /** The `data-id` of the screen and of its parts. */
  readonly id: string;
  /** The word in the classes of the parts that may stand outside of the screen: "tactics", "tactics-solver". */
  readonly typeName: string;
  /** It is one of the app's own views, and not embedded in another screen. */
  readonly isInApp: boolean;
  /** It solves the problems of a book. */
  readonly isInBook: boolean;
}
