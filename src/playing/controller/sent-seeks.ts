import { type TimeControl, TimeUtil, timesOf } from '../../chess/time-util.ts';
import { MINUTE } from '../../foundation/time/units.ts';
import type { Playing } from '../playing.ts';
import { parseAddress } from '../xmpp/addresses.ts';
import type { SeekParams } from '../xmpp/seek-stanzas.ts';
import { fromTimeFields } from '../xmpp/time-control.ts';

/** Whoever comes back to the app after so long doesn't wait for an opponent any more. */
const LONG_ABSENCE = 10 * MINUTE;

/**
 * The service forgets a player's challenges to games with a clock when his line breaks. He still waits for an opponent,
 * so those that he has made on this device are made anew when it is back.
 */
export class SentSeeks {
  private readonly _playing: Playing;
  /** By their ids; nothing for one that is withdrawn, until the service has said so. */
  private readonly _open = new Map<string, SeekParams | undefined>();
  /** Those whose ids the service hasn't told yet. */
  private readonly _new = new Set<SeekParams>();
  private _isBack = false;
  /** When the app went out of sight. */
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
      const [refused] = this._new; // the service takes them in their order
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
    // Only now it is known whether somebody has accepted one meanwhile.
    playing.getOurGames().on('ourGames:numGamesUpdate', () => {
      if (this._isBack) this._renew();
      this._isBack = false;
    });
  }

  /** A rematch is only for the moment. */
  add(params: SeekParams): void {
    const isLong = TimeUtil.isCorrespondence(...timesOf(fromTimeFields(params)));
    if (!isLong && !params.extra) this._new.add(params);
  }

  /** The player has withdrawn it, perhaps on a dead line. */
  drop(seekId: string): void {
    if (this._open.has(seekId)) this._open.set(seekId, undefined);
  }

  private get _isGone(): boolean {
    return Date.now() - this._leftAt > LONG_ABSENCE;
  }

  private _renew(): void {
    const playing = this._playing;
    const { ids, lost } = this._takeAll();
    if (this._isGone || playing.isPlayingLive()) return;
    // The service may not have noticed the break.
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
