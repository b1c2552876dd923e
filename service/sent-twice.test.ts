/*
 * Makes the same changes on two fresh services, once undisturbed and once with the reply to each
 * message lost, and expects the same endings and the same stored rows. `CHANGES` is one story
 * whose order matters: a repertoire must exist before it is renamed, a comment before it is voted
 * on. `makeChanges` plays it through, recording what the database is told to write. A change that
 * took effect twice would show up as a different row.
 */
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test, vi } from 'vitest';
import { TARGET_TYPES } from '../src/board/comments/comment-messages.ts';
import { ask } from '../src/foundation/net/ask.ts';
import type { WebSocketClient } from '../src/foundation/net/socket.ts';
import { appMessages } from './app-messages.ts';
import { startService } from './server.ts';
import { Database } from './storage/database.ts';
import { connect } from './test-client.ts';

/**
 * The ids follow from the order in which `makeChanges` connects the two in an empty folder. They
 * also pick the socket, at the id less one.
 */
const [COACH, ANNA] = [1, 2];
const INITIAL = 'rnbqkbnr/pppppppp/8/8/8/8/PPPPPPPP/RNBQKBNR w KQkq -';
const PROBLEM = { targetId: 1, subId: -1, targetType: TARGET_TYPES.problem };
const TAG = { ...PROBLEM, tagType: 0, tagId: 0, modifierIds: [], suggMove: '', fromDescriptionDialog: true };
const OWN_TAG = { tagType: 0, tagId: 1_000_001, tagName: 'Mine', tagDesc: '' };

/** What two users do, one after the other. */
const CHANGES: [user: number, name: keyof typeof appMessages, data: object][] = [
  [ANNA, 'set-preference', { preferenceName: 'coach_names', preferenceValue: 'coach' }],
  [COACH, 'confirm-students', { students: [ANNA] }],
  [COACH, 'give-content-to-students', { students: [ANNA], contentId: '1' }],
  [COACH, 'remove-content-from-students', { students: [ANNA], contentId: '1' }],
  [COACH, 'drop-students', { students: [ANNA] }],
  [COACH, 'take-students-back', { students: [ANNA] }],
  [ANNA, 'set-preferences', { nameValues: [{ name: 'coach_names', value: '' }] }],
  [COACH, 'see-coaching-news', { username: 'anna', from: 'students' }],
  [ANNA, 'update-problem-set', { problemType: 'tactic', problemSetId: 2 }],
  [ANNA, 'set-problem-difficulty', { difficulty: 'hard', problemSetId: 1 }],
  [ANNA, 'vote-quality', { quality: 4, targetId: 1 }],
  [ANNA, 'tag-vote', { ...TAG, forAgainst: 1 }],
  [ANNA, 'tag-vote', { ...TAG, forAgainst: -1 }],
  [ANNA, 'create-custom-tag', OWN_TAG],
  [ANNA, 'edit-custom-tag', { ...OWN_TAG, tagName: 'My own' }],
  [ANNA, 'add-comment', { ...PROBLEM, addId: 'a', comment: 'Nice' }],
  [COACH, 'comment-vote', { commentId: '1', vote: 1 }],
  [COACH, 'comment-vote', { commentId: '1', vote: -1 }],
  [ANNA, 'add-comment', { ...PROBLEM, addId: 'b', comment: 'Very nice' }],
  [ANNA, 'delete-comment', { ...PROBLEM, commentId: '1' }],
  [ANNA, 'set-seek-favourites', { favourites: { favourites: [{ name: 'Fast', params: {} }] } }],
  [ANNA, 'ot-create-repertoire', { name: 'Open', colour: 'w' }],
  [ANNA, 'ot-create-repertoire', { name: 'Left', colour: 'b' }],
  [ANNA, 'ot-add-move', { repertoireId: 1, fen: INITIAL, lalg: 'e2e4' }],
  [ANNA, 'ot-add-move', { repertoireId: 1, fen: INITIAL, lalg: 'd2d4' }],
  [ANNA, 'ot-rename-repertoire', { repertoireId: 1, newName: 'Closed' }],
  [ANNA, 'ot-add-shortcut', { repertoireId: 1, name: 'Start', folderName: null, fen: INITIAL }],
  [ANNA, 'ot-rename-shortcut', { repertoireId: 1, fen: INITIAL, newName: 'Begin', oldName: 'Start' }],
  [ANNA, 'ot-disable-enable-moves', { repertoireId: 1, moveIds: [3], disable: true }],
  [ANNA, 'ot-update-nags', { moveId: 3, nags: [1] }],
  [ANNA, 'ot-remove-moves', { repertoireId: 1, moveIds: [4], removedShortCuts: [{ shortFen: INITIAL }] }],
  [ANNA, 'ot-delete-repertoire', { repertoireId: 2 }],
  [ANNA, 'ot-add-stats-row', { stats: { globalSummary: {} } }],
  [ANNA, 'add-free-book', { bookId: 1 }],
  [ANNA, 'set-book-bookmark-index', { bookId: 1, index: 3, subIndex: 1 }],
  [ANNA, 'get-gtm-game-to-play', { gtmGameId: 1, isUuid: false }],
  [ANNA, 'skip-gtm-opening', { gameId: 100_001 }],
];

/** Makes all changes. If `isLost`, the reply to each is lost. Returns how they ended, and what is stored then. */
async function makeChanges(isLost: boolean) {
  // A new folder for each run lets ids start from the same numbers, without which the rows
  // couldn't be compared.
  const folder = mkdtempSync(join(tmpdir(), 'sent-twice-'));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  // The spy still lets `write` do its work. It is set up before the service starts, so that the
  // first rows are recorded too.
  const written = vi.spyOn(Database.prototype, 'write');
  const service = await startService({ folder });
  const sockets = [await connect(service, 'coach'), await connect(service, 'anna')];
  const endings: string[] = [];
  for (const [user, name, data] of CHANGES) {
    // Set anew before each message, for this message's name only.
    if (isLost) service.fault({ on: name, drop: 'after' });
    // The cast only satisfies the compiler, which can't match a name from the list with its data.
    // At run time the real name is sent.
    const reply = ask(sockets[user - 1] as WebSocketClient, appMessages, name as 'get-tactic', data);
    // A failure becomes text instead of ending the loop, so the comparison shows which message
    // went wrong, and the later ones are still sent.
    const ending = await reply.then(
      () => 'done',
      ({ message }: Error) => message,
    );
    // A message may also end with 'connection-lost' instead of being sent again. That counts as
    // done here; whether the change was really made is seen from the rows.
    endings.push(`${name}: ${ending.replace('connection-lost', 'done')}`);
  }
  for (const socket of sockets) socket.close();
  // Comes before the calls are read, so that rows written while closing are included.
  await service.close();
  const random = ['sessions', 'known-devices', 'last-repertoire-changes', 'single']; // they have ids of devices
  // Flattening twice removes the levels of calls and arguments, and leaves the single rows of
  // part, key and text.
  const rows = written.mock.calls.flat(2).filter(([part]) => !random.includes(part));
  written.mockRestore();
  // If a row was written several times, the last text wins. So the final state is compared, not
  // how often or in what order it was written.
  return { endings, stored: Object.fromEntries(rows.map(([part, key, text]) => [`${part} ${key}`, text])) };
}

test('no change does harm if it is sent again after a lost reply', async () => {
  // Stored times would differ between the runs, so the date stands still. The timers stay real,
  // because the connections may wait on them.
  vi.useFakeTimers({ toFake: ['Date'] });
  onTestFinished(() => void vi.useRealTimers());
  const { endings, stored } = await makeChanges(false);
  // Checked by itself, since two runs that fail in the same way would also be equal.
  expect(endings).toEqual(CHANGES.map(([, name]) => `${name}: done`));
  expect(await makeChanges(true)).toEqual({ endings, stored });
});
