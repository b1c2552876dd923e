import type { WebSocketClient } from '../../foundation/net/socket.ts';
import type { GuessTheMove } from './guess-the-move.ts';
import type { GuessView } from './guess-view.ts';
import type { OpenRequests } from './open-requests.ts';
import type { GuessStatistics } from './statistics.ts';

/** What the screen shares with the classes that lead through a game. */
export interface GuessContext {
  readonly socket: WebSocketClient;
  readonly view: GuessView;
  readonly statistics: GuessStatistics;
  readonly requests: OpenRequests;
  /** The screen, whose properties are the settings. */
  readonly conf: GuessTheMove;
  /** How often the window has lost the focus since the last guess that was scored. */
  readonly focus: { losses: number };
}
