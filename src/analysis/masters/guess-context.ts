import type { WebSocketClient } from '../../foundation/net/socket.ts';
import type { GuessView } from './guess-view.ts';
import type { OpenRequests } from './open-requests.ts';
import type { GuessStatistics } from './statistics.ts';

/** The settings that concern a game. */
export interface GuessSettings {
  /** The opponent's reply waits for a tap on "Next". */
  useNextMoveButton: boolean;
  /** Verdicts are shown from White's side, and not from the user's. */
  useWhiteBasedEval: boolean;
  /** The side whose moves are guessed. */
  ourColour: number;
}

/** What the screen shares with those who lead a game on it. */
export interface GuessContext {
  readonly socket: WebSocketClient;
  readonly view: GuessView;
  readonly statistics: GuessStatistics;
  readonly requests: OpenRequests;
  readonly conf: GuessSettings;
  /** How often the window has lost the focus since the last guess that was scored. */
  readonly focus: { losses: number };
}
