import type { WebSocketClient } from '../../foundation/net/socket.ts';
import type { ProblemKind } from '../problem-kinds.ts';
import type { Attempt } from './attempt.ts';
import type { ProblemSet } from './problem-set.ts';
import type { ProblemScreenConfig } from './screen-config.ts';
import type { ScreenView } from './screen-view.ts';

/** What a problem screen shares with those who lead a problem through one of its stages. */
export interface ScreenContext {
  readonly kind: ProblemKind;
  readonly conf: ProblemScreenConfig;
  readonly socket: WebSocketClient;
  readonly view: ScreenView;
  readonly set: ProblemSet;
  /** The try at the problem on the board. Each problem that arrives brings a new one. */
  attempt: Attempt;
}
