// An author who writes a book, and a reader with two devices who reads, studies and trains it meanwhile, and guesses the
// moves of its games. Connections are cut, messages get lost, pages reload, and the service starts again.
import { expect, vi } from 'vitest';
import { connect } from '../../service/test-client.ts';
import { requestGame } from '../../src/analysis/masters/messages.ts';
import {
  type AddReply,
  type AddRequest,
  type ListReply,
  TARGET_TYPES,
} from '../../src/board/comments/comment-messages.ts';
import { bookMessages } from '../../src/books/book-messages.ts';
import type { BookJson } from '../../src/books/contracts.ts';
import { bookSchema } from '../../src/books/document/book-schema.ts';
import { jobMessages } from '../../src/books/jobs/job-messages.ts';
import { oneOf, weighted } from '../../src/chess/test-games.ts';
import { ask, exchange } from '../../src/foundation/net/ask.ts';
import type { HistoryRow } from '../../src/problems/history/history-columns.ts';
import { test } from '../../test/e2e/journey.ts';
import { DEVICES, type Device, Keyboard } from '../../test/e2e/keyboards.ts';
import { AuthorPhone } from './author-phone.ts';
import { eachSeed } from './each-seed.ts';
import { speedUp } from './fast-time.ts';
import { Host } from './host.ts';
import { PATIENCE_MS, type Phone } from './phone.ts';
import { ReaderPhone } from './reader-phone.ts';
import { boldOf, CHAPTERS, COVER, gamesOf, movesIn, sampleBook, textsOf } from './sample-book.ts';

/** How often everything is compared, and after how many steps. */
const ROUNDS = 4;
const STEPS = 12;
const PACE = { factor: 8, start: Date.now() };
/** Messages that can get lost, and the connection with them. */
const MESSAGES = [
  'read-book-from-id',
  'edit-book-from-id',
  'collab-steps-to-server',
  'insert-pgn-fragment',
  'import-book-problems',
  'update-problem-set-to-book-current-set',
  'mark-tactic',
  'add-comment',
  'get-gtm-game-to-play',
  'gtm-score-move',
  'set-book-bookmark-index',
  'book-learn-flow-upto-update',
];
/** Unlike those of the app, these comments are sent again until the service has answered. */
const notes = { 'add-comment': exchange<Partial<AddRequest>, AddReply>({ id: 'addId' }) };
/** What ann says about each problem. */
const FOR_ALL = 'For all';
const TURNS = ['Next', 'Next', 'Prev'];

const waitFor = <Result>(run: () => Promise<Result>) => vi.waitFor(run, { timeout: PATIENCE_MS, interval: 500 });

test('all devices of a reader show the book as it is, at the place that they reached last', async ({ newPhone }) => {
  speedUp(PACE);
  const errors: unknown[] = [];
  vi.spyOn(console, 'error').mockImplementation((...parts) => {
    if (parts.at(-1) !== 'ws:ERROR') errors.push(parts); // these are the test's own lines, which end with the service
  });
  await eachSeed(async (dice, log) => {
    errors.length = 0;
    const host = new Host();
    await host.start();
    const [author, reader] = [await connect(host.service, 'ann'), await connect(host.service, 'bob')];
    const book = sampleBook();
    const publish = async (title: string, doc: BookJson) => {
      const { docId: bookId } = await author.sendPromise<{ docId: number }>({ title, doc }, 'create-book');
      await author.sendPromise({ bookId }, 'publish-request');
      await reader.sendPromise({ bookId }, 'add-free-book');
      return bookId;
    };
    const bookId = await publish('Notes', book);
    const otherId = await publish('Other', sampleBook('Other'));

    const goTo = async <Kind extends AuthorPhone | ReaderPhone>(phone: Kind, action: string) => {
      phone.page.on('pageerror', (error) => errors.push(error));
      await phone.page.goto(`${host.service.url}/chess-books/notes/${action}/${bookId}`);
      await phone.ready();
      return phone;
    };
    const openReader = async (name: string) =>
      goTo(await ReaderPhone.open(name, await newPhone(), host.service, PACE), 'read');
    const openAuthor = async (device: Device) => {
      const page = await newPhone(DEVICES[device]);
      const keyboard = await Keyboard.of(page, device);
      const phone = await AuthorPhone.open('ann', page, host.service, PACE);
      phone.keyboard = keyboard;
      phone.written.push(...textsOf(book).flatMap((text) => text.match(/§\w+\.?/) ?? []));
      log.push(`ann has an ${device}`);
      return goTo(phone, 'edit');
    };
    const [ann, bob, tablet] = await Promise.all([
      openAuthor(oneOf(['Android', 'iPhone'] as const, dice)),
      openReader('bob'),
      openReader('bob (tablet)'),
    ]);
    const readers = [bob, tablet];
    const phones = [ann, ...readers];

    /** The place and the page of the study mode that the reader has reached last. */
    const reached = { place: (await bob.look()).place, page: COVER as string | undefined };
    const comments: string[] = [];
    let solved = 0;

    const scroll = async (phone: ReaderPhone, isOffline = false) => {
      reached.place = await (isOffline ? phone.scrollOffline(dice) : phone.scroll(dice));
      expect((await phone.pause()).place, `${phone.name} scrolls`).toBe(reached.place);
      return `scroll to ${reached.place}${isOffline ? ' offline, and reload' : ''}`;
    };
    /** The place that the reader has reached in the other book. */
    let otherPlace: string | undefined;
    /** Reads the other book for a while. */
    const changeBook = async (phone: ReaderPhone) => {
      await phone.open(otherId, 'Other');
      otherPlace = await phone.scroll(dice);
      await phone.pause();
      await phone.open(bookId, 'Notes');
      return `read another book to ${otherPlace}`;
    };
    /** Lets the reader do something that may lead to another place in the book. */
    const read = async (phone: ReaderPhone, act: () => Promise<string>) => {
      const before = await phone.look();
      const event = await act();
      const { place } = await phone.pause();
      if (place !== before.place) reached.place = place;
      return `${event}, at ${reached.place}`;
    };
    const study = async (phone: ReaderPhone, pages: number) => {
      const turns = Array.from({ length: pages }, () => oneOf(TURNS, dice));
      reached.page = await phone.study(turns);
      return `study ${turns} to ${reached.page}`;
    };
    /** The problems that were solved in this round through the book, each by the file of its rook. */
    const round = new Set<string | undefined>();
    const solve = async (phone: ReaderPhone) => {
      solved++;
      const comment = dice(2) ? `Comment ${comments.length}` : undefined;
      if (comment) comments.push(comment);
      const file = await phone.solve(comment);
      if (round.size === CHAPTERS) round.clear();
      expect([...round], 'problems that were solved before').not.toContain(file);
      round.add(file);
      return `solve ${file}8 ${comment ?? ''}`;
    };
    const guess = async (phone: ReaderPhone) => {
      const { id, next, guesses } = await phone.guess();
      const { historyMoves } = await requestGame(reader, { gtmGameId: id, isUuid: false });
      expect(guesses, `guesses that ${phone.name} shows`).toBe(historyMoves.length);
      expect(Math.max(...historyMoves.map(({ score }) => score)), "the score for a master's moves").toBeGreaterThan(0);
      return `guess a move, then comes ${next}`;
    };
    const fail = async () => {
      host.service.fault({ on: 'edit-book-from-id', reply: { errorResult: 'systemDown' } });
      return 'the next request for a text to edit fails';
    };

    const by = async <Kind extends Phone>(phone: Kind, act: (phone: Kind) => Promise<string>) =>
      `${phone.name}: ${await act(phone)}`;
    const byReader = (act: (phone: ReaderPhone) => Promise<string>) => by(oneOf(readers, dice), act);
    const events: [weight: number, event: () => Promise<string>][] = [
      [20, () => by(ann, () => ann.write(dice))],
      [5, () => by(ann, () => ann.mistype(dice))],
      [5, () => by(ann, () => ann.paste(dice))],
      [3, () => by(ann, () => ann.addChapter(dice))],
      [3, () => by(ann, () => ann.work(dice))],
      [20, () => byReader(scroll)],
      [4, () => byReader((phone) => scroll(phone, true))],
      [10, () => byReader((phone) => read(phone, () => study(phone, dice(4))))],
      [10, () => by(bob, () => read(bob, () => solve(bob)))],
      [5, () => byReader((phone) => read(phone, () => guess(phone)))],
      [5, () => byReader((phone) => phone.rest())],
      [5, () => byReader(changeBook)],
      [10, () => by(oneOf<Phone>(phones, dice), (phone) => phone.cut(dice))],
      [5, () => by(oneOf<Phone>(phones, dice), (phone) => phone.reload())],
      [10, () => host.lose(MESSAGES, dice)],
      [3, fail],
      [2, () => host.restart()],
    ];
    const all = weighted(events);

    /** Waits until the service has what the author has written. Returns the texts of the book. */
    const readStored = () =>
      waitFor(async () => {
        const reply = await ask(author, bookMessages, 'read-book-from-id', { bookId });
        expect(await ann.look()).toEqual(bookSchema.nodeFromJSON(reply.bookJson).toJSON());
        const texts = textsOf(reply.bookJson);
        for (const word of ann.written) expect(texts.join().split(word), word).toHaveLength(2);
        return { book: reply.bookJson, texts, bold: boldOf(reply.bookJson) };
      });
    /** Checks the moves that a device shows. White is to move in all problems, and so at the bottom. */
    const compareGames = async (phone: ReaderPhone, book: BookJson) => {
      const games = gamesOf(book);
      for (const { id, pgn, isFlipped } of await phone.readGames()) {
        const shown = { moves: movesIn(pgn), isFlipped };
        expect(shown, `a game on ${phone.name}`).toEqual({ moves: games.get(id), isFlipped: false });
      }
    };
    /** The problems on which ann has a private comment and one for all. */
    const annotated = new Set<number>();
    /** The reader's comments on all problems that they have solved. There must be as many results as solutions. */
    const findComments = async () => {
      const { data: history } = await reader.sendPromise<{ data: HistoryRow[] }>(
        { startIndex: 0, count: 1000 },
        'get-problems-history',
      );
      expect(history, 'solved problems').toHaveLength(solved);
      const target = { subId: -1, targetType: TARGET_TYPES.problem, targetOpts: {}, commentThreshold: -1 };
      const stored: string[] = [];
      for (const targetId of new Set(history.map(({ prob_id }) => prob_id))) {
        if (!annotated.has(targetId)) {
          for (const comment of ['Only for ann', FOR_ALL]) {
            const note = { comment, isPrivate: comment !== FOR_ALL, addId: `${comment} ${targetId}` };
            await ask(author, notes, 'add-comment', { ...target, targetId, ...note });
          }
          annotated.add(targetId);
        }
        const list = await reader.sendPromise<ListReply>({ ...target, targetId }, 'get-comments');
        for (const { comment, username, our_comment: isOwn } of list.comments ?? []) {
          const writer = comment === FOR_ALL ? { username: 'ann', isOwn: false } : { username: 'bob', isOwn: true };
          expect({ username, isOwn }, `the writer of "${comment}"`).toEqual(writer);
          if (isOwn) stored.push(comment);
        }
      }
      return stored.sort();
    };
    const compare = async () => {
      const { book, ...shown } = await readStored();
      for (const phone of readers) await phone.rest();
      for (const phone of readers) {
        await waitFor(async () => expect(await phone.look(), phone.name).toEqual({ place: reached.place, ...shown }));
        await compareGames(phone, book);
      }
      await waitFor(async () => expect(await findComments(), 'comments').toEqual([...comments].sort()));
      for (const phone of readers) {
        const { page } = reached;
        await read(phone, () => study(phone, 0));
        // The author may have written into an empty page.
        if (page !== undefined) expect(reached.page, `${phone.name} studies`).toBe(page);
      }
      if (otherPlace) {
        await tablet.open(otherId, 'Other');
        await waitFor(async () => expect((await tablet.look()).place, 'the place in another book').toBe(otherPlace));
        await tablet.open(bookId, 'Notes');
      }
      expect(errors.map(String)).toEqual([]);
    };

    try {
      for (let round = 0; round < ROUNDS; round++) {
        for (let step = 0; step < STEPS; step++) log.push(await oneOf(all, dice)());
        log.push('Everything is compared');
        await compare();
      }
      const { pgn } = await ask(author, jobMessages, 'export-book-pgn', { bookId, title: 'Notes' });
      log.push(await ann.reimport(pgn));
      await bob.reload();
      // The study mode may lead back to the first game, but a book's first place is never stored.
      log.push(await read(bob, () => study(bob, 1)), await scroll(bob));
      await compare();
    } finally {
      for (const { page } of phones) await page.close();
      author.close();
      reader.close();
      await host.end();
    }
  });
});
