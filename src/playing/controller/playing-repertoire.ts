import type { PgnGame } from '../../chess/pgn/pgn-game.ts';
import type { Colour } from '../../chess/piece.ts';
import type { WebSocketClient } from '../../foundation/net/socket.ts';
import type { Playing } from '../playing.ts';

/** What training has to say of a game that the user has played online. */
export class PlayingRepertoire {
  private readonly _playing: Pick<Playing, 'getConfig'>;
  private readonly _socket: Pick<WebSocketClient, 'send'>;
  private readonly _isMobile: boolean;

  constructor(playing: Pick<Playing, 'getConfig'>, socket: Pick<WebSocketClient, 'send'>, isMobile: boolean) {
    this._playing = playing;
    this._socket = socket;
    this._isMobile = isMobile;
  }

  /** Call it at the end of a game. A phone has no room beside the game: there it does nothing. */
  checkAgainstGame(game: PgnGame, ourColour: Colour): void {
    if (!this._isMobile && this._playing.getConfig().usePlayingRecos) this.getBookReco(game, ourColour);
  }

  /** Asks for a book that suits the game. The answer goes to the screen for online play. */
  getBookReco({ moveList }: PgnGame, ourColour: Colour): void {
    const moves = moveList.getLalgArray();
    const data = { recoType: 'playing', moves, startPosition: moveList.fen, ourColour };
    this._socket.send({ eventName: 'get-book-recos', data });
  }
}
