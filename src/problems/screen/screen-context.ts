import type { WebSocketClient } from '../../foundation/net/socket.ts';
import type { Attempt } from './attempt.ts';
import type { Placement } from './placement.ts';
import type { ProblemSet } from './problem-set.ts';
import type { ProblemScreenConfig } from './screen-config.ts';
import type { ScreenView } from './screen-view.ts';
import type { SolvingSession } from './solving-session.ts';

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
