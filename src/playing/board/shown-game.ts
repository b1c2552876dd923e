import type { Colour } from '../../chess/piece.ts';
import type { RematchOptions } from '../controller/playing-types.ts';
import type { XmppComms } from '../xmpp/xmpp-comms.ts';

/** What the game screen asks of the game on it. */
export interface ShownGame {
  /** The game's id, without the address of its room. */
  getGameId(): string;
  /** The address of the game's room. */
  getCurrentGameId(): string;
  getXMPP(): XmppComms;
  getOurColour(): Colour;
  getOpponentName(): string | undefined;
  isParticipant(): boolean;
  isCurrentlyPlaying(): boolean;
  isCorrespondence(): boolean;
  isGameOver(): boolean;
  isDestroyed(): boolean;
  /** Why a side doesn't move at present. */
  isOnVacation(colour: Colour): string | undefined;
  /** For a game that was over before it was shown. */
  setGameOverState(): void;
  offerDraw(): void;
  getRematchChallengeOptions(): RematchOptions;
  on(event: 'gameOver', listener: () => void): void;
}
