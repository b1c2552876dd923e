import type { WebSocketClient } from '../../foundation/net/socket.ts';
import type { Attempt } from './attempt.ts';
import type { Placement } from './placement.ts';
import type { ProblemSet } from './problem-set.ts';
import type { ProblemScreenConfig } from './screen-config.ts';
import type { ScreenView } from './screen-view.ts';
import type { SolvingSession } from './solving-session.ts';

/** What a problem screen shares with the classes that handle one stage of a problem. */
export interface ScreenContext extends Placement {
  readonly conf: ProblemScreenConfig;
  readonly socket: WebSocketClient;
  readonly view: ScreenView;
  readonly set: ProblemSet;
  readonly session: SolvingSession;
  /** The attempt at the problem on the board. Each new problem replaces it. */
  attempt: Attempt;
}
