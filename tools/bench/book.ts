// A book of 500 pages with 1,000 diagrams. Measures the time from the tap on its title until the text is at the
// reader's bookmark, how evenly it then scrolls, and how long its author waits for each typed letter.
import type { Browser, Page } from 'playwright';
import { bind, chapter, diagram, moves, p, problem } from '../../service/books/writing.ts';
import { PHONE, spread, withApp } from '../bench-app.ts';

const PAGES = 500;
const BOOKMARK = 1000;
const OPENINGS = 5;
const GOAL_MS = 1000;
const FRAMES = 600;
const LETTERS = 60;
const LETTER_GOAL_MS = 30;
/** How far each frame scrolls: as fast as a thumb does while the reader looks for something. */
const STEP_PX = 30;
/** At 60 frames a second, a frame that takes longer is late. */
const LATE_MS = 25;

const WORDS = `White gives the pawn back at the right moment and keeps the bishop that looks at the king while Black has
  to ask himself where his knight from the edge will ever find a good square again`.split(/\s+/);
const FEN = 'r4rk1/pp3ppp/2p5/8/8/1B6/PPP2PPP/3RR1K1 w - - 0 1';
const MATE = '6k1/5ppp/8/8/8/8/8/3R3K w - - 0 1';

const text = (count: number, from: number) =>
  `${Array.from({ length: count }, (_, i) => WORDS[(from + i * 7) % WORDS.length]).join(' ')}. `;

function longBook(): object {
  const page = (n: number) =>
    chapter(
      `Page ${n + 1}`,
      p(text(80, n), moves('1. e4 e5 2. Nf3 Nc6 3. Bc4 Bc5 4. c3 Nf6')),
      diagram(FEN),
      p(text(90, n + 1)),
      problem(`Problem ${n + 1}`, MATE, '1. Rd8#'),
      p(text(60, n + 2)),
    );
  const pages = Array.from({ length: PAGES }, (_, n) => page(n));
  return bind({ id: 1, pages } as Parameters<typeof bind>[0]).toJSON();
}

/** The methods of the page's own socket that are used here. */
interface Socket {
  sendPromise(data: object, name: string): Promise<{ docId: number }>;
  send(message: object): void;
}

/** Runs in the page: writes the book, and sets the reader's bookmark. Resolves with the book's id. */
async function leaveBook([doc, index]: [object, number]): Promise<number> {
  const socket = Reflect.get(document.querySelector('chess-books') as object, '_socket') as Socket;
  const { docId: bookId } = await socket.sendPromise({ title: 'Long', book_type: 'tactics', doc }, 'create-book');
  await socket.sendPromise({ bookId }, 'read-book-from-id');
  socket.send({ eventName: 'set-book-bookmark-index', data: { bookId, index, subIndex: 0 } });
  return bookId;
}

/** Runs in the page: opens the book as a tap on its title does. Resolves with the ms until the bookmark is painted. */
function openBook([bookId, index]: [number, number]): Promise<number> {
  const start = performance.now();
  const { port1, port2 } = new MessageChannel();
  const isThere = () => {
    const place = document.querySelector(`.ov-book-render [data-memory-index="${index}"]`);
    const { top = -1 } = place?.getBoundingClientRect() ?? {};
    return top > 0 && top < innerHeight / 2;
  };
  const look = () => (isThere() ? port2.postMessage(0) : requestAnimationFrame(look));
  const link = document.createElement('a');
  link.className = 'ov-route-link';
  link.href = `/chess-books/long/read/${bookId}`;
  document.querySelector('chess-books')?.append(link);
  link.click();
  requestAnimationFrame(look);
  return new Promise((resolve) => {
    // A message sent from a frame's callback arrives when that frame has been painted.
    port1.onmessage = () => resolve(performance.now() - start);
  });
}

/** Runs in the page: scrolls on. Resolves with the ms that each frame took. */
function scroll([frames, step]: [number, number]): Promise<number[]> {
  const book = document.querySelector('.ov-book-render') as Element;
  const times: number[] = [];
  return new Promise((resolve) => {
    const next = (time: number) => {
      times.push(time);
      book.scrollTop += step;
      if (times.length <= frames) requestAnimationFrame(next);
      else resolve(times.slice(1).map((each, i) => each - (times[i] as number)));
    };
    requestAnimationFrame(next);
  });
}

/** Runs in the page: measures the ms from each key until its letter is painted. */
function watchTyping(): void {
  const times: number[] = [];
  Reflect.set(window, 'typed', times);
  document.addEventListener(
    'keydown',
    () => {
      const start = performance.now();
      const { port1, port2 } = new MessageChannel();
      port1.onmessage = () => times.push(performance.now() - start);
      requestAnimationFrame(() => port2.postMessage(0));
    },
    true,
  );
}

/** Types into the middle of a book. Resolves with the ms that each letter took. */
async function typeInto(page: Page, address: string): Promise<number[]> {
  await page.goto(address);
  const texts = page.locator('.ov-book-editor .chapter > p');
  await texts.first().waitFor();
  await texts.nth(Math.floor((await texts.count()) / 2)).tap();
  await page.evaluate(watchTyping);
  for (let i = 0; i < LETTERS; i++) await page.keyboard.press('a', { delay: 20 });
  return page.evaluate(() => Reflect.get(window, 'typed') as number[]);
}

async function openBooks(browser: Browser, signIn: string): Promise<{ page: Page; bookId: number }> {
  const page = await browser.newPage(PHONE);
  await page.goto(signIn);
  await page.goto(new URL('/chess-books', signIn).href);
  await page.waitForSelector('.ov-latest-books-list');
  return { page, bookId: await page.evaluate(leaveBook, [longBook(), BOOKMARK] as [object, number]) };
}

await withApp(async (browser, url, signIn) => {
  const { page, bookId } = await openBooks(browser, signIn);
  const openings: number[] = [];
  for (let i = 0; i < OPENINGS; i++) {
    await page.goto(`${url}chess-books`);
    await page.waitForSelector('.ov-latest-books-list');
    openings.push(await page.evaluate(openBook, [bookId, BOOKMARK] as [number, number]));
  }
  await page.waitForTimeout(2000);
  const frames = await page.evaluate(scroll, [FRAMES, STEP_PX] as [number, number]);
  const late = frames.filter((ms) => ms > LATE_MS).length;
  console.log(`A book of ${PAGES} pages with ${2 * PAGES} diagrams
opened at its bookmark:  ${spread(openings)}; the goal is ${GOAL_MS} ms
scrolled:  ${spread(frames)}; late frames: ${late} of ${FRAMES}, the goal is none`);
  const letters = await typeInto(page, `${url}chess-books/long/edit/${bookId}`);
  console.log(`a letter that is typed:  ${spread(letters)}; the goal is ${LETTER_GOAL_MS} ms\n`);
});
