// 200 moves tapped in quick succession on a phone-sized board with move list, arrows and highlights, in a real browser.
import { chromium, type Page } from 'playwright';
import { build, preview } from 'vite';
import type { ChessBoard } from '../../src/board/view/chess-board.ts';
import { INITIAL_FEN } from '../../src/chess/board-state.ts';
import { PHONE, quickGame, spread } from '../bench-app.ts';
import { chromiumArgs, chromiumPath } from '../chromium.ts';

const MOVES = 200;
/**
 * In CSS pixels. Eight squares make 384, which fits the phone's width of 390 and ends above the
 * move list at 400.
 */
const SQUARE = 48;
const GOAL_MS = 4;
const PAGE = `<chess-board data-id="bench" fen="${INITIAL_FEN}" highlight-move-arrow="true" allowdrawing="true"
  style="position: fixed; top: 0; left: 0; width: ${8 * SQUARE}px; height: ${8 * SQUARE}px"></chess-board>
  <move-list data-id="bench" style="position: fixed; inset: 400px 0 auto; height: 200px; overflow: auto"></move-list>`;

/** What the page measures: the ms of each frame and each move's script, and how many moves the next frame showed. */
interface Notes {
  frames: number[];
  scripts: number[];
  shown: number;
}

/**
 * `ts` and `dur` share one unit and are compared just with each other.
 */
interface TraceEvent {
  name: string;
  tid: number;
  ts: number;
  dur?: number;
}

/** Runs in the page: measures frames and moves. */
function takeNotes(board: ChessBoard): Notes {
  // Playwright sends this function to the page as source text, so it can use its argument and the
  // page's globals, but no constant of this module.
  const notes: Notes = { frames: [], scripts: [], shown: 0 };
  const play = board.playMoveWithEventFiring.bind(board);
  board.playMoveWithEventFiring = (move, ...more) => {
    // Looked up before the move, while the piece still stands on its starting square.
    const mover = board.getDisplayPieceAt(move.fromColumn as number, move.fromRow as number);
    const start = performance.now();
    const played = play(move, ...more);
    notes.scripts.push(performance.now() - start);
    // Runs before the next frame is painted. The move counts as shown if the piece's `seen` square
    // is the target by then.
    requestAnimationFrame(() => {
      const seen = mover?.seen;
      if (seen && seen.column === move.toColumn && seen.row === move.toRow) notes.shown++;
    });
    return played;
  };
  let last = 0;
  const frame = (now: number) => {
    // The first callback has no predecessor, so it just sets `last`.
    if (last) notes.frames.push(now - last);
    last = now;
    requestAnimationFrame(frame);
  };
  requestAnimationFrame(frame);
  return notes;
}

async function tapMoves(page: Page): Promise<void> {
  // Row 0 is at the bottom: column 4, row 0 is tapped at x = 216, y = 360.
  const tap = (column = 0, row = 0) => page.touchscreen.tap((column + 0.5) * SQUARE, (7.5 - row) * SQUARE);
  // The dice have a fixed seed, so each run taps the same game. Without promotions, two taps
  // complete a move.
  for (const move of quickGame(MOVES)) {
    await tap(move.fromColumn, move.fromRow);
    await tap(move.toColumn, move.toRow);
  }
}

/** How many layouts the browser had to do in the middle of an event's or a timer's script. */
function forcedLayouts(trace: TraceEvent[]): number {
  const tasks = trace.filter(({ name }) => name === 'EventDispatch' || name === 'TimerFire');
  // A layout counts if it starts on the task's thread and before the task ends: a task at 100 that
  // lasts 50 covers 100 up to, but not including, 150.
  const isWithin = (layout: TraceEvent) =>
    tasks.some(({ tid, ts, dur = 0 }) => tid === layout.tid && ts <= layout.ts && layout.ts < ts + dur);
  return trace.filter((event) => event.name === 'Layout' && isWithin(event)).length;
}

const gallery = { outDir: 'node_modules/.cache/bench-gallery', rolldownOptions: { input: 'gallery.html' } };
await build({ logLevel: 'warn', build: gallery });
const server = await preview({ logLevel: 'warn', build: gallery });
const browser = await chromium.launch({ executablePath: chromiumPath(), args: chromiumArgs });
try {
  const page = await browser.newPage(PHONE);
  await page.goto(`${server.resolvedUrls?.local[0]}gallery.html?page=board#dark`);
  await page.waitForSelector('chess-board .ov-pieceClass');
  // The wait above shows that the board element already works, so the new markup comes to life at
  // once.
  await page.evaluate(`document.querySelector('.gallery').innerHTML = ${JSON.stringify(PAGE)}`);
  // The handle keeps the notes in the page, where they go on filling. It must exist before the
  // first tap, or moves would go unmeasured.
  const notes = await page.locator('chess-board').evaluateHandle(takeNotes);
  await browser.startTracing(page, { categories: ['devtools.timeline'] });
  await tapMoves(page);
  const { traceEvents } = JSON.parse(String(await browser.stopTracing()));
  // Copies the notes out of the page as they are now.
  const { frames, scripts, shown } = await notes.jsonValue();
  // A tap that went astray would leave fewer moves, and the figures would describe a different
  // run.
  if (scripts.length !== MOVES) throw new Error(`only ${scripts.length} of the moves were played`);
  console.log(`${MOVES} tapped moves in ${frames.length} frames
frames:          ${spread(frames)}; ${frames.filter((ms) => ms > 25).length} came late
script a move:   ${spread(scripts)}; the goal is ${GOAL_MS} ms
shown at once:   ${shown} of ${MOVES}
forced layouts:  ${forcedLayouts(traceEvents)}\n`);
} finally {
  await browser.close();
  await server.close();
}
