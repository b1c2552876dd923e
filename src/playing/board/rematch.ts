/*
 * Keeps the state of a rematch for one ended game and turns a tap into the right message. Direct
 * seeks that arrive are kept if they carry the rematch mark and come from this game's opponent. A
 * tap accepts the kept seek, or else sends a new challenge built from the game's options. A flag
 * swallows taps while our own challenge is open, and events of the connection lift it again. The
 * listeners share one abort signal, which `destroy` fires.
 */
import { BLACK, WHITE } from '../../chess/piece.ts';
import { listen } from '../../foundation/lifetime.ts';
import { unescapeJidNode } from '../../foundation/util/text.ts';
import { refuseChallenge, toSeekParams } from '../challenge/challenge-data.ts';
import { showRefusal } from '../challenge/challenge-panel.ts';
import type { PlayingGame } from '../game/playing-game.ts';
import type { Playing } from '../playing.ts';
import { parseAddress } from '../xmpp/addresses.ts';
import type { Seek } from '../xmpp/events.ts';

/** A rematch with swapped colours. One tap offers it, or accepts the opponent's offer. */
export class Rematch {
  private readonly _game: PlayingGame;
  private readonly _playing: Playing;
  private readonly _life = new AbortController();
  /**
   * The opponent's rematch seek, kept until that same seek is cancelled.
   */
  private _offer: Seek | undefined;
  /**
   * True from sending our challenge until it is refused or cancelled, the line breaks, or the
   * opponent makes an offer himself.
   */
  private _isAsked = false;

  /** For a game that has ended. The owner calls `destroy`. */
  constructor(game: PlayingGame, playing: Playing) {
    this._game = game;
    this._playing = playing;
    const { signal } = this._life;
    const xmpp = game.getXMPP();
    const asksNoMore = () => {
      this._isAsked = false;
    };
    listen(xmpp, 'xmppcomms:directSeekCreated', ({ seek }) => this._offered(seek), signal);
    listen(xmpp, 'xmppcomms:badSeek', asksNoMore, signal);
    listen(xmpp, 'xmppcomms:disconnected', asksNoMore, signal);
    listen(
      xmpp,
      'xmppcomms:seekCancelled',
      ({ seekId }) => {
        // An id begins with the address of its maker, as in `ann@localhost/3`, so its node tells
        // whether the cancelled seek was ours.
        if (seekId === this._offer?.seekId) this._offer = undefined;
        else if (parseAddress(seekId).node === xmpp.getUsername()) asksNoMore();
      },
      signal,
    );
  }

  destroy(): void {
    this._life.abort();
  }

  /** Offers or accepts the rematch. Further taps do nothing until the opponent has answered. */
  ask(): void {
    const playing = this._playing;
    // The flag comes first, so that a repeated tap doesn't bring up the notice about a missing
    // connection.
    if (this._isAsked || !playing.checkConnected()) return;
    if (this._offer) playing.acceptSeek(this._offer);
    else this._send();
  }

  private _offered(seek: Seek): void {
    // The mark alone proves nothing, since any sender can set it; the sender must also be this
    // opponent.
    if (!seek.extra.rematch || parseAddress(seek.from).node !== this._game.getOpponentName()) return;
    this._offer = seek;
    this._isAsked = false; // both players may have offered it at the same time
  }

  private _send(): void {
    const playing = this._playing;
    const options = this._game.getRematchChallengeOptions();
    const { opponentName, ourColour, startPosition, timeControl } = options;
    const values = {
      rated: String(options.rated),
      direct: unescapeJidNode(opponentName),
      colour: ourColour === WHITE ? 'White' : ourColour === BLACK ? 'Black' : 'random',
      ...(startPosition && { start_pos: startPosition }),
    };
    const who = { username: playing.getUsername(), isGuest: playing.isGuest() };
    const refusal = refuseChallenge(values, timeControl, who);
    if (refusal) {
      if (who.isGuest) showRefusal(refusal);
      else playing.showChallengeDialog({ ...options, rematch: true }); // lets the user change the terms
      return;
    }
    // Set only after the check for a refusal, so that a refused attempt doesn't block the next
    // tap.
    this._isAsked = true;
    globalThis._ova?.reportAction('game-challenge-created');
    playing.sendSeek({ ...toSeekParams(values, timeControl, who), extra: JSON.stringify({ rematch: true }) });
  }
}
