import type { ProblemKind } from '../problem-kinds.ts';

/** Which problem screen this is, and where it is used. */
export interface Placement {
  readonly kind: ProblemKind;
  /** The `data-id` of the screen and of its parts. */
  readonly id: string;
  /** Used in the classes of parts that may be outside of the screen: "tactics", "tactics-solver". */
  readonly typeName: string;
  /** Whether the screen is one of the app's own views, and not embedded in another screen. */
  readonly isInApp: boolean;
  /** Whether the screen is for the problems of a book. */
  readonly isInBook: boolean;
}
