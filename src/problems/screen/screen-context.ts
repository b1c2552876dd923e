import type { WebSocketClient } from '../../foundation/net/socket.ts';
import type { ProblemKind } from '../problem-kinds.ts';
import type { Attempt } from './attempt.ts';
import type { ProblemSet } from './problem-set.ts';
import type { ProblemScreenConfig } from './screen-config.ts';
import type { ScreenView } from './screen-view.ts';
import type { SolvingSession } from './solving-session.ts';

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

/** What a problem screen shares with those who lead a problem through one of its stages. */
export interface ScreenContext extends Placement {
  readonly conf: ProblemScreenConfig;
  readonly socket: WebSocketClient;
  readonly view: ScreenView;
  readonly set: ProblemSet;
  readonly session: SolvingSession;
  /** The try at the problem on the board. Each problem that arrives brings a new one. */
  attempt: Attempt;
}
