import { BLACK, WHITE } from '../../chess/piece.ts';
import { TimeUtil, timesOf } from '../../chess/time-util.ts';
import { MINUTE } from '../../foundation/time/units.ts';
import { unescapeJidNode } from '../../foundation/util/text.ts';
import { toSeekParams } from '../challenge/challenge-data.ts';
import type { Playing } from '../playing.ts';
import { parseAddress } from '../xmpp/addresses.ts';
import type { Seek } from '../xmpp/events.ts';
import type { SeekParams } from '../xmpp/seek-stanzas.ts';

/** Whoever comes back to the app after so long doesn't wait for an opponent any more. */
const LONG_ABSENCE = 10 * MINUTE;

/**
 * The service forgets a player's challenges to games with a clock when his line breaks. He still waits for an opponent,
 * so they are made anew when it is back.
 */
export function renewSeeks(playing: Playing): void {
  const xmpp = playing.getXMPP();
  const open = new Map<string, Seek>();
  let isBack = false;
  let leftAt = 0;
  xmpp.on('xmppcomms:seekCreated', ({ seek }) => {
    const isOurs = parseAddress(seek.from).node === playing.getUsername();
    const isLong = TimeUtil.isCorrespondence(...timesOf(seek.timeControl));
    if (isOurs && !isLong && !seek.extra.rematch) open.set(seek.seekId, seek);
  });
  xmpp.on('xmppcomms:seekCancelled', ({ seekId }) => {
    open.delete(seekId ?? '');
  });
  document.addEventListener('visibilitychange', () => {
    if (document.hidden) leftAt = Date.now();
    else if (Date.now() - leftAt > LONG_ABSENCE) open.clear();
  });
  playing.on('connected', ({ reconnect }) => {
    isBack = reconnect;
  });
  // Only now it is known whether somebody has accepted one meanwhile.
  playing.getOurGames().on('ourGames:numGamesUpdate', () => {
    if (!isBack) return;
    isBack = false;
    const lost = [...open.values()];
    open.clear();
    if (playing.isPlayingLive()) return;
    for (const seek of lost) {
      playing.cancelSeek(seek, 'userSelfCancelled'); // the service may not have noticed the break
      playing.sendSeek(paramsOf(seek, playing));
    }
  });
}

function paramsOf(seek: Seek, playing: Playing): SeekParams {
  const { rated, colour, seek_pos, direct, min_rating, max_rating, timeControl } = seek;
  const values = {
    rated: rated ? 'True' : 'False',
    colour: colour === WHITE ? 'White' : colour === BLACK ? 'Black' : 'random',
    start_pos: seek_pos ?? '',
    direct: unescapeJidNode(direct ?? ''),
    rating_min: min_rating,
    rating_max: max_rating,
  };
  return toSeekParams(values, timeControl, { username: playing.getUsername(), isGuest: playing.isGuest() });
}
