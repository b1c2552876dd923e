/*
 * Runs a fresh service for each test and lets two users, Ana and Ben, act on it through the
 * messages that clients send, to check what get-waiting then lists. Most situations are rows of
 * one table: a row makes something wait for Ana and hands back the step that settles it, and a
 * single test runs each row through the same checks. The helpers before the table build the
 * situations from smaller steps. The tests after it cover what one row can't show: counting,
 * order, expiry and the start data.
 */
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { INITIAL_FEN } from '../src/chess/board-state.ts';
import type { WebSocketClient } from '../src/foundation/net/socket.ts';
import { DAY, MINUTE } from '../src/foundation/time/units.ts';
import type { WaitingKind } from '../src/shell/views/waiting-messages.ts';
import { type Service, startService } from './server.ts';
import { connect, post } from './test-client.ts';
import { logIn } from './xmpp/test-login.ts';

/**
 * Replaced before each test, so numbering starts over. That is why tests can name the game g1, the
 * comment '1' or the book 1001 without asking for their ids.
 */
let service: Service;
let ana: WebSocketClient;
let ben: WebSocketClient;

beforeEach(async () => {
  service = await startService();
  // Ana is connected before Ben begins, in the order of their ids in ANA and BEN. Connecting both
  // at once would leave that order to chance.
  [ana, ben] = [await connect(service, 'ana'), await connect(service, 'ben')];
});
afterEach(async () => {
  // Some tests move the date forward. The real clock comes back here even if such a test has
  // failed halfway.
  vi.useRealTimers();
  for (const socket of [ana, ben]) socket.close();
  await service.close();
});

const [ANA, BEN] = [1, 2];
const ask = (socket: WebSocketClient, name: string, data: object = {}) =>
  socket.sendPromise<Record<string, unknown>>(data, name);
const waitingFor = async (socket: WebSocketClient) =>
  (await socket.sendPromise<{ waiting: WaitingKind[] }>({}, 'get-waiting')).waiting;

/**
 * This is only the student's half of the bond. The coach answers it with confirm-students or
 * reject-students.
 */
const nameCoach = (socket: WebSocketClient, preferenceValue: string) =>
  socket.sendPromise({ preferenceName: 'coach_names', preferenceValue }, 'set-preference', 'preference-changed');

/** Ana looks at what Ben has decided. */
const seeNews = () => ask(ana, 'see-coaching-news', { username: 'ben', from: 'coaches' });

/**
 * Type 0 has to be the one that answersFor takes for a problem, or answers about it would never be
 * listed. The targetId comes back as the id of the entry, '7'.
 */
const ABOUT_PROBLEM = { targetId: 7, subId: -1, targetType: 0 };

/**
 * A replyId of 0 answers nobody, and a string is the id of the answered comment. What is in `more`
 * comes last and so replaces the defaults, as { targetId: 8 } does with problem 7.
 */
const comment = (socket: WebSocketClient, replyId: string | 0, more: object = {}) =>
  ask(socket, 'add-comment', { ...ABOUT_PROBLEM, comment: 'Nice', replyId, ...more });

async function writeBook(): Promise<number> {
  const book = { title: 'Endgames', book_type: 'other', pgn: '[White "A"]\n\n1. e4 *' };
  return Number((await ask(ben, 'create-book', book)).docId);
}

/** Ben writes a book for Ana, his student. */
async function giveBook(): Promise<number> {
  const bookId = await writeBook();
  await nameCoach(ana, 'ben');
  await ask(ben, 'confirm-students', { students: [ANA] });
  // Uses up the word that Ben has accepted her. Otherwise it would wait beside the book, and the
  // table's test wants exactly one entry.
  await seeNews();
  await ask(ben, 'give-content-to-students', { students: [ANA], contentId: bookId });
  return bookId;
}

async function writeProblem(author: WebSocketClient): Promise<number> {
  // White mates in one move, so the book holds a single problem. The result is the id of the book;
  // problemOf finds that of the problem.
  const pgn = '[SetUp "1"]\n[FEN "6k1/5ppp/8/8/8/8/8/R6K w - - 0 1"]\n\n1. Ra8# *';
  return Number((await ask(author, 'create-book', { title: 'Mates', book_type: 'tactics', pgn })).docId);
}

/** What a comment on the problem of a book is about, once a reader has begun to train it. */
async function problemOf(reader: WebSocketClient, bookId: number) {
  // Has to come first: get-tactic isn't told the book, and takes its problem from the set chosen
  // here.
  await ask(reader, 'update-problem-set-to-book-current-set', { bookId });
  const { problemInfo } = await ask(reader, 'get-tactic', { problemId: -1, vo: true });
  return { ...ABOUT_PROBLEM, targetId: (problemInfo as { problem_id: number }).problem_id };
}

/** Ben challenges Ana to a game, in which each has three days for a move unless told otherwise. */
async function challenge(time = 'init_time="0" per_move_time="259200" max_time="259200"') {
  const [anaPlays, benPlays] = [await logIn(service, 'ana'), await logIn(service, 'ben')];
  const toSeeker = (content: string) => `<iq type="set" to="seeker.play.localhost">${content}</iq>`;
  // Ben takes Black, which makes Ana White. So it is her turn as soon as she accepts, and e2e4 is
  // a legal first move.
  const terms = `${time} rated="False" colour="Black" direct="ana"`;
  // The service chooses the id of the challenge, and Ana can accept it only with the one from this
  // answer.
  const [, id] = /seek_id="([^"]+)"/.exec(await benPlays(toSeeker(`<create ${terms}/>`))) ?? [];
  return {
    accept: () => anaPlays(toSeeker(`<accept seek_id="${id}"/>`)),
    block: () =>
      anaPlays('<iq type="set" to="blocklist.play.localhost"><block><item jid="ben@localhost"/></block></iq>'),
    move: () => anaPlays('<iq type="set" to="g1@gameroom.play.localhost"><move ts="1">e2e4</move></iq>'),
    resign: () => anaPlays('<iq type="set" to="g1@gameroom.play.localhost"><resign ts="1"/></iq>'),
    /** Ben resigns while Ana is away. Resolves with a function that takes her to the game. */
    async benResigns() {
      await benPlays('<iq type="set" to="g1@gameroom.play.localhost"><resign ts="1"/></iq>');
      // Entering the room of the game is what counts as looking at it.
      return () => anaPlays('<presence to="g1@gameroom.play.localhost/ana"/>');
    },
  };
}

/** Ana learns the only move of a new repertoire, due again after a minute. Resolves with a way to repeat it. */
async function learnMove(name: string) {
  const { repertoireId } = await ask(ana, 'ot-create-repertoire', { name, colour: 'w', createFen: null });
  const { move_id } = await ask(ana, 'ot-add-move', { repertoireId, fen: INITIAL_FEN, lalg: 'e2e4' });
  // The move is already due when it is sent: trained at 11:30 and reported at 12:00, it was due at
  // 11:31. As training also settles the cases below, a due move alone doesn't make a repertoire
  // wait; the last training must be some time ago as well.
  const train = (rid = repertoireId, age = 30 * MINUTE) => {
    const t = Date.now() - age; // her phone's clock is slow, or the answer comes late
    const ld = { history: [{ c: true, t }], firstAdded: t, totalSeen: 1, scheduledTime: t + MINUTE };
    return ask(ana, 'ot-update-learning-data', { moves: [{ move_id, ld }], rid, correct: true });
  };
  await train();
  return train;
}

/** `arise` makes something wait for Ana, which `waits` describes. It resolves with what she does about it. */
const CASES: [what: string, arise: () => Promise<() => Promise<unknown>>, waits: Omit<WaitingKind, 'count'>][] = [
  ['a challenge, until she takes it', async () => (await challenge()).accept, { kind: 'challenge', username: 'ben' }],
  [
    'a challenge, until she blocks its maker',
    async () => (await challenge()).block,
    { kind: 'challenge', username: 'ben' },
  ],
  [
    'a game, until she has moved',
    async () => {
      const { accept, move } = await challenge();
      await accept();
      return move;
    },
    { kind: 'move', id: 'g1' },
  ],
  [
    'a game whose clock runs, until it ends',
    async () => {
      // Five minutes for the whole game and nothing per move. It is her turn here too, but the
      // entry is running-game and no second one of kind move comes with it.
      const { accept, resign } = await challenge('init_time="300" per_move_time="0"');
      await accept();
      return resign;
    },
    { kind: 'running-game', id: 'g1', username: 'ben' },
  ],
  [
    'a game that ended while she was away, until she looks at it',
    async () => {
      const { accept, benResigns } = await challenge();
      await accept();
      return benResigns();
    },
    { kind: 'ended-game', id: 'g1', username: 'ben' },
  ],
  [
    'a repertoire on the day after its training, until she trains again',
    async () => {
      const train = await learnMove('Spanish');
      // Only the date is faked. The timers stay real, because expect.poll needs them to go on.
      // Thirty minutes before this new date lies the training that settles the case.
      vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + DAY });
      return () => train();
    },
    { kind: 'repertoire', title: 'Spanish' },
  ],
  [
    'a repertoire half a day after a training that has just arrived from an offline phone, until she trains again',
    async () => {
      const train = await learnMove('Spanish');
      vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + DAY });
      // Reported now, but done twelve hours ago. The repertoire still waits afterwards, so the
      // time of the training counts and not that of its arrival. Passing undefined selects the
      // default repertoire.
      await train(undefined, DAY / 2);
      return () => train();
    },
    { kind: 'repertoire', title: 'Spanish' },
  ],
  [
    'a repertoire on the day after its training, until she trains all those of White',
    async () => {
      const train = await learnMove('Spanish');
      vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + DAY });
      // Unlike undefined, null doesn't select the default, so the message names no single
      // repertoire. The training must still count for the one that has the move.
      return () => train(null);
    },
    { kind: 'repertoire', title: 'Spanish' },
  ],
  [
    'a repertoire on the day after its training, until she deletes it',
    async () => {
      await learnMove('Spanish');
      vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + DAY });
      return () => ask(ana, 'ot-delete-repertoire', { repertoireId: 1 });
    },
    { kind: 'repertoire', title: 'Spanish' },
  ],
  [
    'a student, until she has answered him',
    async () => {
      await nameCoach(ben, 'ana');
      return () => ask(ana, 'confirm-students', { students: [BEN] });
    },
    { kind: 'student', username: 'ben' },
  ],
  [
    'word that she has a coach, until she has seen it',
    async () => {
      await nameCoach(ana, 'ben');
      await ask(ben, 'confirm-students', { students: [ANA] });
      return () => ask(ana, 'get-coaches');
    },
    { kind: 'coach-accepted', username: 'ben' },
  ],
  [
    'word that he refuses to be her coach, until she asks again',
    async () => {
      await nameCoach(ana, 'ben');
      await ask(ben, 'reject-students', { students: [ANA] });
      return () => nameCoach(ana, 'ben');
    },
    { kind: 'coach-refused', username: 'ben' },
  ],
  [
    'word that she has lost her coach, until she has seen it',
    async () => {
      await nameCoach(ana, 'ben');
      await ask(ben, 'confirm-students', { students: [ANA] });
      // Ana hasn't seen yet that Ben had accepted her. As just one entry may be left, the news of
      // the loss has to replace the earlier news.
      await ask(ben, 'drop-students', { students: [ANA] });
      return seeNews;
    },
    { kind: 'coach-left', username: 'ben' },
  ],
  [
    'word that a student has left, until she comes back',
    async () => {
      await nameCoach(ben, 'ana');
      await ask(ana, 'confirm-students', { students: [BEN] });
      await nameCoach(ben, '');
      // Ben may now wait as a student again. The test allows that, since it only wants the kind
      // student-left to be gone.
      return () => nameCoach(ben, 'ana');
    },
    { kind: 'student-left', username: 'ben' },
  ],
  [
    'a book to write, until she opens it as its author',
    async () => {
      const bookId = await writeBook();
      await ask(ben, 'invite-to-book', { bookId, username: 'ana' });
      // Opening the book as a reader must not settle the invitation; only edit-book-from-id does.
      await ask(ana, 'read-book-from-id', { bookId });
      return () => ask(ana, 'edit-book-from-id', { bookId });
    },
    { kind: 'book-to-write', id: 1001, title: 'Endgames', username: 'ben' },
  ],
  [
    'a comment on a problem of her book, until she reads it',
    async () => {
      const bookId = await writeProblem(ana);
      await ask(ana, 'publish-request', { bookId });
      await ask(ben, 'add-free-book', { bookId });
      const about = await problemOf(ben, bookId);
      // This answers no comment, so Ana hears of it only as an author of the book. That also makes
      // it a book-comment rather than a tactics-comment.
      await comment(ben, 0, about);
      return () => ask(ana, 'get-comments', about);
    },
    { kind: 'book-comment', id: expect.any(String), username: 'ben' },
  ],
  [
    'an answer about a problem of a book, until the book is taken from her',
    async () => {
      // One object serves for accepting the student, giving her the book and taking it away again.
      const content = { students: [ANA], contentId: await writeProblem(ben) };
      await nameCoach(ana, 'ben');
      await ask(ben, 'confirm-students', content);
      await seeNews();
      await ask(ben, 'give-content-to-students', content);
      // Settles the book-to-read entry that the gift has caused, so that only the answer is left
      // to wait.
      await ask(ana, 'read-book-from-id', { bookId: content.contentId });
      const about = await problemOf(ana, content.contentId);
      await comment(ana, 0, about);
      // Ben wrote the book, so for Ana this is a tactics-comment. Her own comment before it is
      // news for him, not for her.
      await comment(ben, '1', about);
      return () => ask(ben, 'remove-content-from-students', content);
    },
    { kind: 'tactics-comment', id: expect.any(String), username: 'ben' },
  ],
  [
    'a book from her coach, until she reads it',
    async () => {
      const bookId = await giveBook();
      return () => ask(ana, 'read-book-from-id', { bookId });
    },
    { kind: 'book-to-read', id: 1001, title: 'Endgames', username: 'ben' },
  ],
  [
    'a book from her coach, until he deletes it',
    async () => {
      const bookId = await giveBook();
      // Ben acts here, but the notice must still reach Ana's socket, as her list is the one that
      // changes.
      return () => ask(ben, 'delete-book', { bookId });
    },
    { kind: 'book-to-read', id: 1001, title: 'Endgames', username: 'ben' },
  ],
  [
    'an answer to her comment, until she sees it',
    async () => {
      await comment(ana, 0);
      await comment(ben, '1');
      return () => ask(ana, 'get-comments', ABOUT_PROBLEM);
    },
    { kind: 'tactics-comment', id: '7', username: 'ben' },
  ],
  [
    'an answer to her comment, until its author deletes it',
    async () => {
      await comment(ana, 0);
      await comment(ben, '1');
      // Ana's comment was the first and has the id 1, so Ben's answer is 2.
      return () => ask(ben, 'delete-comment', { ...ABOUT_PROBLEM, commentId: '2' });
    },
    { kind: 'tactics-comment', id: '7', username: 'ben' },
  ],
];

test.each(CASES)('there waits %s', async (_, arise, waits) => {
  const changed = vi.fn();
  // Registered before anything happens, so that no notice is missed. Notices come apart from the
  // answers to requests, which is why the test polls for them.
  ana.registerHandler('waiting-changed', changed);
  const settle = await arise();
  await expect.poll(() => changed.mock.calls.length).toBeGreaterThan(0);
  // Some cases open a book on the way, which leaves a book-in-reading or book-in-writing entry.
  // Those are not what the case is about.
  const news = (await waitingFor(ana)).filter(({ kind }) => !kind.startsWith('book-in-'));
  expect(news).toEqual([{ ...waits, count: 1 }]);
  // Forgets the notices so far. Without this, the next poll would succeed at once, even if
  // settling sent none.
  changed.mockClear();
  await settle();
  await expect.poll(() => changed.mock.calls.length).toBeGreaterThan(0);
  expect((await waitingFor(ana)).map(({ kind }) => kind)).not.toContain(waits.kind);
});

test('an imported repertoire does not wait before she has learnt anything of it', async () => {
  const { repertoireId } = await ask(ana, 'ot-create-repertoire', { name: 'New', colour: 'w', createFen: null });
  // A scheduled time of 0 is 1970, so the move is long overdue. The empty history is what keeps
  // the repertoire from waiting.
  const ld = { history: [], firstAdded: 0, totalSeen: 0, scheduledTime: 0 };
  const positions = [{ position: INITIAL_FEN, moves: [{ lalg: 'e2e4', ld, repertoires: [] }] }];
  await ask(ana, 'ot-add-positions', { repertoireId, positions, comments: [], isPrivate: true });
  expect(await waitingFor(ana)).toEqual([]);
});

test('the book that a user had open last is at hand for some time, as long as he may read it', async () => {
  const bookId = await writeBook();
  await ask(ben, 'edit-book-from-id', { bookId });
  expect(await waitingFor(ben)).toMatchObject([{ kind: 'book-in-writing', id: bookId, title: 'Endgames' }]);
  await ask(ben, 'add-free-book', { bookId: 1 });
  await ask(ben, 'read-book-from-id', { bookId: 1 });
  expect(await waitingFor(ben)).toMatchObject([{ kind: 'book-in-reading', id: 1 }]);
  // Makes Ben's own book the last one again. Once it is deleted, the list is empty and doesn't
  // fall back to book 1, which he read before.
  await ask(ben, 'edit-book-from-id', { bookId });
  // Listens before the deletion is sent, since the notice could otherwise arrive unheard and the
  // test would wait forever.
  const deleted = new Promise((resolve) => ben.registerHandler('waiting-changed', resolve));
  await ask(ben, 'delete-book', { bookId });
  await deleted;
  expect(await waitingFor(ben)).toEqual([]);
  await ask(ben, 'read-book-from-id', { bookId: 1 });
  // The inner Date.now() still gives the real time, because the spy passes calls on until it has a
  // return value. useRealTimers doesn't undo a spy, hence the restoring below.
  const now = vi.spyOn(Date, 'now').mockReturnValue(Date.now() + 15 * DAY);
  onTestFinished(() => now.mockRestore());
  expect(await waitingFor(ben)).toEqual([]);
});

test('several of a kind are counted, but no answer that she can’t see or has given herself', async () => {
  await comment(ana, 0);
  // Only the first and the last count. The private one is kept from everybody, and the one on
  // problem 8 isn't about the same problem as comment 1, so Ana isn't told of it.
  for (const more of [{}, { isPrivate: true }, { targetId: 8 }, {}]) await comment(ben, '1', more);
  await comment(ana, '1');
  expect(await waitingFor(ana)).toMatchObject([{ kind: 'tactics-comment', count: 2 }]);
});

// Things arise here in the reverse of the expected order, so a list sorted by time of arrival
// would fail.
test('the most urgent comes first, whatever arose first', async () => {
  await ask(ana, 'add-free-book', { bookId: 1 });
  await ask(ana, 'read-book-from-id', { bookId: 1 });
  await comment(ana, 0);
  await comment(ben, '1');
  await nameCoach(ben, 'ana');
  expect((await waitingFor(ana)).map(({ kind }) => kind)).toEqual(['student', 'tactics-comment', 'book-in-reading']);
});

test('the start data hold what waits, and nothing for a guest', async () => {
  await nameCoach(ben, 'ana');
  // Without a cookie the request comes from a guest, who has no user id to look anything up by.
  const start = async (cookie?: string) => (await post(service, '/api/get_mobile_load_data', {}, cookie)).data.waiting;
  expect(await start((await service.signIn('ana')).cookie)).toMatchObject([{ kind: 'student' }]);
  expect(await start()).toEqual([]);
});
