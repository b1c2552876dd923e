import type { PgnGame } from '../../chess/pgn/pgn-game.ts';
import type { Colour } from '../../chess/piece.ts';
import { type Asker, tell } from '../../foundation/net/ask.ts';
import { problemMessages } from '../../problems/problem-messages.ts';
import type { Playing } from '../playing.ts';

/** Recommends a book that suits a game that the user has played online. */
export class PlayingRepertoire {
  private readonly _playing: Pick<Playing, 'getConfig'>;
  private readonly _socket: Asker;
  private readonly _isMobile: boolean;

  constructor(playing: Pick<Playing, 'getConfig'>, socket: Asker, isMobile: boolean) {
    this._playing = playing;
    this._socket = socket;
    this._isMobile = isMobile;
  }

  /** Call it at the end of a game. Does nothing on a phone, which has no room for the recommendation. */
  checkAgainstGame(game: PgnGame, ourColour: Colour): void {
    if (!this._isMobile && this._playing.getConfig().usePlayingRecos) this.getBookReco(game, ourColour);
  }

  /** Requests a book that suits the game. `PlayingUI` shows the answer. */
  getBookReco({ moveList }: PgnGame, ourColour: Colour): void {
    const moves = moveList.getLalgArray();
    const data = { recoType: 'playing', moves, startPosition: moveList.fen, ourColour };
    tell(this._socket, problemMessages, 'get-book-recos', data);
  }

  /** Does nothing: there is nothing to release. */
  destroy(): void {}
}
