import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { createInterface } from 'node:readline';
import type { Readable } from 'node:stream';
import { type Browser, chromium } from 'playwright';
import { build } from 'vite';
import { BoardState, INITIAL_FEN } from '../src/chess/board-state.ts';
import type { Move } from '../src/chess/move.ts';
import { oneOf, seeded } from '../src/chess/test-games.ts';
import { chromiumArgs, chromiumPath } from './chromium.ts';

/** The phone of the benchmarks. */
export const PHONE = { viewport: { width: 390, height: 844 }, hasTouch: true, isMobile: true };

/**
 * Builds the app, and runs it and a browser for as long as `measure` takes. For `folder` and `signIn` see
 * `withService`.
 */
export async function withApp(
  measure: (browser: Browser, url: string, signIn: string) => Promise<void>,
  folder?: string,
): Promise<void> {
  await build({ logLevel: 'warn' });
  await withService(async (url, signIn) => {
    const browser = await chromium.launch({ executablePath: chromiumPath(), args: chromiumArgs });
    await measure(browser, url, signIn).finally(() => browser.close());
  }, folder);
}

/**
 * Runs only the service, like `npm start`, for as long as `measure` takes. `signIn` is a link that signs in as "demo"
 * once, and `pid` is the service's process. With a `folder`, the service begins with the data there. Its error messages
 * go to `errors`.
 */
export async function withService(
  measure: (url: string, signIn: string, pid: number) => Promise<void>,
  folder?: string,
  errors: 'inherit' | number = 'inherit',
): Promise<void> {
  // In a process of its own: inside a benchmark's bundle the service would not find its files.
  const env = { ...process.env, PORT: '0' };
  const data = folder ? ['--data', folder] : ['--test'];
  const service = spawn(process.execPath, ['--import', 'tsx', 'service/main.ts', ...data], {
    env,
    stdio: ['ignore', 'pipe', errors],
  });
  const ended = once(service, 'exit');
  try {
    const stdout = service.stdout as Readable;
    const lines = createInterface(stdout);
    const output = lines[Symbol.asyncIterator]();
    const nextAddress = async () => /http\S+/.exec((await output.next()).value)?.[0];
    const [url, signIn] = [await nextAddress(), await nextAddress()];
    lines.close();
    stdout.resume(); // a full pipe would stop the service
    if (!url || !signIn) throw new Error('the service did not start');
    await measure(url, signIn, Number(service.pid));
  } finally {
    service.kill();
    const stuck = setTimeout(() => service.kill('SIGKILL'), 5000);
    await ended; // the service saves its data first
    clearTimeout(stuck);
  }
}

/** A random game of `length` half-moves. It has no promotions, because the app would ask for the piece. */
export function quickGame(length: number): Move[] {
  const dice = seeded(1);
  const state = new BoardState(INITIAL_FEN);
  const goesOn = (move: Move) => {
    const after = state.clone();
    after.playMove(move);
    return after.getCandidateMoves().some((reply) => !reply.promotionPiece);
  };
  return Array.from({ length }, () => {
    const move = oneOf(
      state.getCandidateMoves().filter((move) => !move.promotionPiece && goesOn(move)),
      dice,
    );
    state.playMove(move);
    return move;
  });
}

/** Describes times in ms: their median and their slow end. */
export function spread(times: number[]): string {
  const sorted = times.toSorted((a, b) => a - b);
  const at = (share: number) => sorted[Math.ceil(share * sorted.length) - 1]?.toFixed(1);
  return `median ${at(0.5)} ms, 95 in 100 within ${at(0.95)} ms, longest ${at(1)} ms`;
}
