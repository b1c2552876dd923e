import { type TimeControl, TimeUtil, timesOf } from '../../chess/time-util.ts';
import { MINUTE } from '../../foundation/time/units.ts';
import type { Playing } from '../playing.ts';
import { parseAddress } from '../xmpp/addresses.ts';
import type { SeekParams } from '../xmpp/seek-stanzas.ts';
import { fromTimeFields } from '../xmpp/time-control.ts';

/** A user who comes back to the app after this time isn't waiting for an opponent any more. */
const LONG_ABSENCE_MS = 10 * MINUTE;

/**
 * Creates the user's challenges again after a lost connection. The service drops challenges for live games when the
 * connection breaks, but the user is still waiting for an opponent. Only knows the challenges sent from this device.
 */
export class SentSeeks {
  private readonly _playing: Playing;
  /** The open seeks by their ids. One that the user has withdrawn is undefined, until the service confirms that. */
  private readonly _open = new Map<string, SeekParams | undefined>();
  /** Sent seeks whose ids the service hasn't told yet. */
  private readonly _new = new Set<SeekParams>();
  private _isBack = false;
  /** When the app was hidden; infinity while it is visible. */
  private _leftAt = Number.POSITIVE_INFINITY;

  constructor(playing: Playing) {
    this._playing = playing;
    const xmpp = playing.getXMPP();
    xmpp.on('xmppcomms:seekCreated', ({ seek: { seekId, from, timeControl } }) => {
      const times = (control: TimeControl) => timesOf(control).join();
      const params = [...this._new].find((sent) => times(fromTimeFields(sent)) === times(timeControl));
      if (!params || this._open.has(seekId) || parseAddress(from).node !== playing.getUsername()) return;
      this._new.delete(params);
      this._open.set(seekId, params);
    });
    xmpp.on('xmppcomms:badSeek', () => {
      const [refused] = this._new; // the service handles them in order
      if (refused) this._new.delete(refused);
    });
    xmpp.on('xmppcomms:seekCancelled', ({ seekId }) => {
      this._open.delete(seekId ?? '');
    });
    document.addEventListener('visibilitychange', () => {
      if (this._isGone) this._takeAll();
      this._leftAt = document.hidden ? Date.now() : Number.POSITIVE_INFINITY;
    });
    playing.on('connected', ({ reconnect }) => {
      this._isBack = reconnect;
    });
    // Waits for the list of the user's games: only then is it known whether somebody has accepted a seek meanwhile.
    playing.getOurGames().on('ourGames:numGamesUpdate', () => {
      if (this._isBack) this._renew();
      this._isBack = false;
    });
  }

  /**
   * Remembers a seek that was sent. Skips correspondence games, whose seeks the service keeps, and rematches, which
   * only make sense right after a game.
   */
  add(params: SeekParams): void {
    const isLong = TimeUtil.isCorrespondence(...timesOf(fromTimeFields(params)));
    if (!isLong && !params.extra) this._new.add(params);
  }

  /** Marks a seek as withdrawn. If the connection is dead, the service doesn't know this yet. */
  drop(seekId: string): void {
    if (this._open.has(seekId)) this._open.set(seekId, undefined);
  }

  private get _isGone(): boolean {
    return Date.now() - this._leftAt > LONG_ABSENCE_MS;
  }

  private _renew(): void {
    const playing = this._playing;
    const { ids, lost } = this._takeAll();
    if (this._isGone || playing.isPlayingLive()) return;
    // The service may not have noticed the break, and still have the old seeks.
    for (const id of ids) playing.getXMPP().cancelSeek(playing.getUsername(), id, undefined, 'userSelfCancelled');
    for (const params of lost) playing.sendSeek(params);
  }

  private _takeAll() {
    const ids = [...this._open.keys()];
    const lost = [...this._open.values(), ...this._new].filter((params) => params !== undefined);
    this._open.clear();
    this._new.clear();
    return { ids, lost };
  }
}
