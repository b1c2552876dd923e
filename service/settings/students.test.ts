/*
 * Lets a coach and two students talk to a running service, and follows their bonds from naming to
 * confirming, ending and restoring. Students act by changing their "coach_names" preference, the
 * coach by messages that list student ids. A decision on one side shows on the other, so the tests
 * read both the coach's list and the students' preferences. Each test starts with both students
 * having named the coach, and neither confirmed.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { WebSocketClient } from '../../src/foundation/net/socket.ts';
import type { Service } from '../server.ts';
import { connect, startWithoutProblems } from '../test-client.ts';

/**
 * These ids follow from the order in which `beforeEach` connects the users: the coach first, then
 * anna, then berta.
 */
const [ANNA, BERTA] = [2, 3];
let service: Service;
let coach: WebSocketClient;
let anna: WebSocketClient;
let berta: WebSocketClient;

const set = (socket: WebSocketClient, preferenceName: string, preferenceValue: unknown, username?: string) =>
  socket.sendPromise({ preferenceName, preferenceValue, username }, 'set-preference', 'preference-changed');
const read = async (socket: WebSocketClient, username?: string) =>
  (await socket.sendPromise<{ preferences: object }>({ username }, 'get-preferences')).preferences;
/**
 * The message names no sort order, so the rows come by student name: anna before berta, although
 * berta names the coach first.
 */
const list = async (filterData: object = { includeExpired: true }) =>
  (await coach.sendPromise<{ data: object[] }>({ filterData, startIndex: 0, count: 50 }, 'get-student-list')).data;

beforeEach(async () => {
  service = await startWithoutProblems();
  [coach, anna, berta] = [
    await connect(service, 'coach'),
    await connect(service, 'anna'),
    await connect(service, 'berta'),
  ];
  await set(berta, 'coach_names', 'coach');
  // Makes a single request to the coach: "nobody" has no account, and the other two names are the
  // same user despite the space and the capital letter.
  await set(anna, 'coach_names', 'nobody, Coach ,coach');
});

afterEach(async () => {
  for (const socket of [coach, anna, berta]) socket.close();
  await service.close();
});

test('a coach confirms, rejects and drops those who have named him, and nobody else can', async () => {
  // Berta has no students, so her message succeeds without touching the coach's bonds, not even
  // her own with him.
  await berta.sendPromise({ students: [ANNA, BERTA] }, 'drop-students');
  await coach.sendPromise({ students: [ANNA] }, 'confirm-students');
  expect(await list()).toEqual([
    { student_id: ANNA, student_name: 'anna', student_active_membership: true, confirm_state: 1 },
    { student_id: BERTA, student_name: 'berta', student_active_membership: true, confirm_state: 0 },
  ]);
  // Rejecting ends only requests that are still open. Anna is confirmed and stays, while berta
  // goes.
  await coach.sendPromise({ students: [ANNA, BERTA] }, 'reject-students');
  expect(await list()).toMatchObject([{ student_name: 'anna' }]);
  await coach.sendPromise({ students: [ANNA] }, 'drop-students');
  expect(await list()).toEqual([]);
  // Dropping her has removed both spellings of the coach's name. Otherwise her next change to the
  // list would ask him again.
  expect(await read(anna)).toMatchObject({ coach_names: 'nobody' });
});

test('a confirmed coach changes a student’s settings, for as long as the student names him', async () => {
  const heard = vi.fn();
  anna.registerHandler('preference-changed', heard);
  await expect(read(coach, 'anna')).rejects.toThrow('noAccess');
  await coach.sendPromise({ students: [ANNA] }, 'confirm-students');
  // The push may arrive after the coach's reply. Without waiting for it here, it could come after
  // `mockClear` and be counted with the next change.
  await expect.poll(() => heard.mock.calls).toMatchObject([[{ preferenceName: 'coach_names' }]]); // now he is her coach
  heard.mockClear();
  await set(coach, 'hide_solving_clock', 1, 'anna');
  await expect(set(coach, 'coach_names', 'berta', 'anna')).rejects.toThrow('noAccess');
  expect(await read(coach, 'anna')).toMatchObject({ hide_solving_clock: 1, user_email: '' });
  // The coach's own setting is unchanged, as the username directed the change to anna.
  expect(await read(coach)).toMatchObject({ hide_solving_clock: 0 });
  await expect.poll(() => heard.mock.calls).toMatchObject([[{ preferenceName: 'hide_solving_clock' }]]);
  await set(anna, 'coach_names', '');
  await expect(read(coach, 'anna')).rejects.toThrow('noAccess');
});

test('a student is told which of the names among his coaches are nobody else’s', async () => {
  // "Berta" is found despite the capital letter. Anna's own name counts as unknown because nobody
  // can be their own coach.
  const reply = await set(anna, 'coach_names', 'coahc, Berta, anna');
  expect(reply).toMatchObject({ preferenceValue: 'coahc, Berta, anna', unknownNames: 'coahc, anna' });
  expect(await read(anna)).toMatchObject({ unknown_coaches: 'coahc, anna' });
});

test('content is given and taken away', async () => {
  await coach.sendPromise({ students: [BERTA] }, 'confirm-students');
  await coach.sendPromise({ students: [ANNA, BERTA], contentId: '7' }, 'give-content-to-students');
  // The id was given as text and is taken away as a number, so both forms must mean the same
  // content.
  await coach.sendPromise({ students: [ANNA], contentId: 7 }, 'remove-content-from-students');
  expect(await list({ contentId: 7 })).toMatchObject([{ has_content: false }, { has_content: true }]);
});

test('a student who comes back before the coach has heard of it is still his, with all that he had; later he has to ask', async () => {
  await coach.sendPromise({ students: [ANNA] }, 'confirm-students');
  await coach.sendPromise({ students: [ANNA], contentId: 7 }, 'give-content-to-students');
  // A space doesn't separate names. This is one name that nobody has, so anna's bond with the
  // coach ends.
  await set(anna, 'coach_names', 'coach berta');
  expect(await list()).toMatchObject([{ student_name: 'berta' }]);
  // The full-width semicolon does separate names. The coach hasn't seen the news of the ending
  // yet, so his confirmation and the content come back.
  await set(anna, 'coach_names', 'berta；coach');
  expect(await list({ contentId: 7 })).toMatchObject([{ confirm_state: 1, has_content: true }, {}]);
  expect(await anna.sendPromise({}, 'get-coaches')).toMatchObject({
    coaches: [
      { username: 'berta', confirmed: false },
      { username: 'coach', confirmed: true },
    ],
  });
  await set(anna, 'coach_names', '');
  // Once the coach has seen the news, the ended bond can't be restored. Naming him again starts an
  // unconfirmed one without content.
  await coach.sendPromise({ username: 'anna', from: 'students' }, 'see-coaching-news');
  await set(anna, 'coach_names', 'coach');
  expect(await list({ contentId: 7 })).toMatchObject([{ confirm_state: 0, has_content: false }, {}]);
});

test('a coach takes back students whom he has dropped by a slip, until they know of it', async () => {
  const students = { students: [ANNA, BERTA] };
  // Leaves out id, name and membership, so each row shrinks to its confirm state and whether it
  // has the content: [1, true] for anna and [0, false] for berta.
  const states = async () => (await list({ contentId: 7 })).map((row) => Object.values(row).slice(3));
  await coach.sendPromise({ students: [ANNA] }, 'confirm-students');
  await coach.sendPromise({ students: [ANNA], contentId: 7 }, 'give-content-to-students');
  const before = await states();
  await coach.sendPromise(students, 'drop-students');
  // Whether this is refused or ignored doesn't matter here, only that the coach's list stays empty
  // afterwards.
  await berta.sendPromise(students, 'take-students-back').catch(() => {}); // she isn't their coach
  expect(await states()).toEqual([]);
  const heard = vi.fn();
  coach.registerHandler('waiting-changed', heard);
  await coach.sendPromise(students, 'take-students-back');
  expect(await states()).toEqual(before);
  expect(heard).toHaveBeenCalled(); // berta's request is pending again
  // The name returns at the end of the list, once and in the account's spelling, not as anna had
  // typed it.
  expect(await read(anna)).toMatchObject({ coach_names: 'nobody, coach' });
  await coach.sendPromise(students, 'drop-students');
  for (const student of [anna, berta])
    await student.sendPromise({ username: 'coach', from: 'coaches' }, 'see-coaching-news');
  await expect(coach.sendPromise(students, 'take-students-back')).rejects.toThrow('alreadySeen');
});

test('whoever asks his own student to be his coach gets nothing back that has ended between them', async () => {
  await coach.sendPromise({ students: [ANNA] }, 'confirm-students');
  await coach.sendPromise({ students: [ANNA] }, 'drop-students');
  // The roles are now reversed, but news is kept by who is told and who decided, which is anna and
  // the coach in both directions. The bond that ended had him as the coach, so it must neither
  // confirm this request nor make anna his student again.
  await set(coach, 'coach_names', 'anna');
  expect(await coach.sendPromise({}, 'get-coaches')).toMatchObject({
    coaches: [{ username: 'anna', confirmed: false }],
  });
  expect(await list()).toMatchObject([{ student_name: 'berta' }]);
});
