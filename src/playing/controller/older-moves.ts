import { BoardState } from '../../chess/board-state.ts';
import { UnsentRecords } from '../../foundation/storage/unsent-records.ts';
import type { XmppComms } from '../xmpp/xmpp-comms.ts';

/** Sends the moves that an older version of the app has kept on the device, by the addresses of their rooms. */
export function sendOlderMoves(xmpp: XmppComms, username: string): void {
  const kept = new UnsentRecords<{ lalg: string; claimDraw: boolean; date: string; after: string }>(
    'unsent-moves',
    username,
  );
  for (const [room, { lalg, claimDraw, date, after }] of kept.all) {
    const ply = BoardState.parseFen(after).state?.plyNumber;
    xmpp.sendUserMove(room, lalg, claimDraw, 0, new Date(date), undefined, undefined, undefined, undefined, ply);
    kept.remove(room);
  }
}
