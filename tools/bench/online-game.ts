// Measures a bullet game on a phone against a player who answers at once, with a full chat below the board, while
// challenges come and go.
import type { Browser, Page } from 'playwright';
import { WHITE } from '../../src/chess/piece.ts';
import type { PlayingBoard } from '../../src/playing/board/playing-board.ts';
import type { Player } from '../../src/playing/xmpp/test-player.ts';
import { PHONE, quickGame, spread, withApp } from '../bench-app.ts';
import { BULLET, beginGame, enterAsGuest, enterPlaying } from '../guest-player.ts';

const MOVES = 120;
const GOAL_MS = 4;
const CHAT_LINES = 200;
/** The time between two challenges of others. */
const CHALLENGE_EVERY_MS = 50;

/** The ms of each frame, of the script for each move of ours, and of that for each move from the service. */
interface Notes {
  frames: number[];
  made: number[];
  told: number[];
}

/** Runs in the page, before its own code: measures the script for each move that the service sends. */
function listenAlong(): void {
  const notes: Notes = { frames: [], made: [], told: [] };
  Object.assign(window, { notes });
  const { set } = Object.getOwnPropertyDescriptor(WebSocket.prototype, 'onmessage') as PropertyDescriptor;
  Object.defineProperty(WebSocket.prototype, 'onmessage', {
    set(this: WebSocket, hear: ((message: MessageEvent) => void) | null) {
      const timed = (message: MessageEvent) => {
        const start = performance.now();
        hear?.call(this, message);
        if (/<move [^>]*post_position/.test(message.data)) notes.told.push(performance.now() - start);
      };
      set?.call(this, hear && timed);
    },
  });
}

/** Runs in the page once the game is on the board: fills the chat, and measures frames and moves. */
function takeNotes(lines: number): void {
  const notes: Notes = Reflect.get(window, 'notes');
  const screen = document.querySelector<PlayingBoard>('playing-board');
  const chat = screen?.getChat();
  for (let i = 0; i < lines; i++) chat?.chatReceived('eve', `This is the line ${i} of what an onlooker says`, i);
  const board = screen?.getBoardComponent();
  if (!board) throw new Error('no board');
  const play = board.playMoveWithEventFiring.bind(board);
  board.playMoveWithEventFiring = (move, ...more) => {
    const start = performance.now();
    const played = play(move, ...more);
    notes.made.push(performance.now() - start);
    return played;
  };
  let last = 0;
  const frame = (now: number) => {
    if (last) notes.frames.push(now - last);
    last = now;
    requestAnimationFrame(frame);
  };
  requestAnimationFrame(frame);
}

async function openGame(page: Page, url: string, opponent: Player): Promise<void> {
  await page.addInitScript(listenAlong);
  await page.goto(url);
  await enterPlaying(page);
  await beginGame(page, opponent);
  await page.waitForSelector('playing-board .ov-pieceClass');
  await page.evaluate(takeNotes, CHAT_LINES);
}

async function play(page: Page, opponent: Player): Promise<void> {
  for (const move of quickGame(MOVES)) {
    if (move.toMove() === WHITE) {
      for (const [column, row] of [
        [move.fromColumn, move.fromRow],
        [move.toColumn, move.toRow],
      ] as [number, number][]) {
        await page.tap(`playing-board [data-square-id=${'abcdefgh'[column]}${row + 1}]`, { force: true });
      }
    } else opponent.comms.sendUserMove(opponent.room, move.toLALG());
    await opponent.hear('xmppcomms:gameMoves');
  }
}

async function measure(browser: Browser, url: string): Promise<void> {
  const [opponent, other] = [await enterAsGuest(url), await enterAsGuest(url)];
  const page = await browser.newPage(PHONE);
  await openGame(page, url, opponent);
  other.comms.on('xmppcomms:seekCreated', ({ seek }) => other.comms.cancelSeek(seek.from, seek.seekId));
  const challenges = setInterval(() => other.comms.sendSeek({ ...BULLET }), CHALLENGE_EVERY_MS);
  await play(page, opponent);
  clearInterval(challenges);
  await page.waitForFunction((moves) => Reflect.get(window, 'notes').told.length === moves, MOVES);
  const { frames, made, told } = await page.evaluate<Notes>('notes');
  for (const player of [opponent, other]) player.leave();
  console.log(`${MOVES} moves of a bullet game in ${frames.length} frames; the goal is ${GOAL_MS} ms of script for each
frames:              ${spread(frames)}; ${frames.filter((ms) => ms > 25).length} came late
a move of ours:      ${spread(made)}
the service's news:  ${spread(told)}\n`);
}

await withApp(measure);
