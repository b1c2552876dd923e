import type { CloudEngine } from '../../analysis/engine/cloud-engine.ts';
import type { Colour } from '../../chess/piece.ts';
import type { EventAggregator } from '../../foundation/events.ts';
import type { WebSocketClient } from '../../foundation/net/socket.ts';
import type { OurGames } from '../model/our-games.ts';
import type { Seek } from '../xmpp/events.ts';
import type { SeekParams } from '../xmpp/seek-stanzas.ts';
import type { XmppComms } from '../xmpp/xmpp-comms.ts';
import type { ChallengeOptions, OpeningNames, PlayingConfig, PlayingEvents, PlayingScreen } from './playing-types.ts';

/** The game on the board, as far as the player's challenges and messages depend on it. */
interface PresentGame {
  isCurrentlyPlaying(): boolean;
  isCorrespondence(): boolean;
  isLowOnTime(seconds?: number): boolean;
  isUndisturbed(): boolean;
  getOurColour(): Colour;
  getOpponentName(): string | undefined;
}

/** What the parts of online play ask of `Playing`, by which they reach each other. */
export interface PlayingHub extends EventAggregator<PlayingEvents> {
  getPlayingUI(): PlayingScreen;
  getWebsocket(): WebSocketClient;
  getXMPP(): XmppComms;
  getOurGames(): OurGames;
  getConfig(): PlayingConfig;
  getOpeningLookup(): OpeningNames | undefined;
  getCloudEngine(): CloudEngine;
  /** As addresses write it. */
  getUsername(): string;
  isGuest(): boolean;
  /** Whether something can be sent now. If not, the player is told so. */
  checkConnected(): boolean;
  /** Asks for the player's vacation and sleep; the answer opens their dialog. */
  processVacationSleepClick(): void;
  getActiveGame(): PresentGame | undefined;
  gotoGame(gameId: string): void;
  gotoNextGame(onlyIfToMove?: boolean): void;
  showChallengeDialog(options?: ChallengeOptions): void;
  sendSeek(params: SeekParams): void;
  acceptSeek(seek: Seek): void;
  /** Withdraws or declines a seek. */
  cancelSeek(seek: Seek, reason?: string): void;
  getSeekFormula(): string | null;
  makeSeekFormulaVars(seek: Seek): Record<string, unknown>;
  /** Whether a challenge passes. */
  evalSeekFormula(text: string | null, vars: Record<string, unknown>): boolean;
  /** Gives the message to show when the formula can't be used. */
  saveSeekFormula(text: string): string | null;
  playSeekSound(): void;
  isAutoJumping(): boolean;
  toggleAutoJump(): void;
  setAutoJumpIcon(): void;
}
