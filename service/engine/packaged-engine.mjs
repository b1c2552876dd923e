// Runs the engine of the package "stockfish" as a program that speaks UCI, and stops within milliseconds. By itself,
// the engine reads its input only between two depths of a search, which soon take seconds. But it looks at the clock a
// thousand times a second. So a second thread reads the input. While a "stop" is pending, `Date.now` runs far ahead,
// and the engine finds its time used up.
import { createReadStream } from 'node:fs';
import { createRequire } from 'node:module';
import { createInterface } from 'node:readline';
import { isMainThread, parentPort, Worker, workerData } from 'node:worker_threads';

/** Longer than any search, in ms. */
const LEAP = 1e7;

if (isMainThread) {
  const stops = new Int32Array(new SharedArrayBuffer(4));
  const now = Date.now;
  let ahead = 0;
  Date.now = () => {
    ahead = Atomics.load(stops, 0) > 0 ? ahead + LEAP : 0;
    return now() + ahead;
  };
  delete globalThis.fetch; // otherwise the engine thinks that this is a browser, and doesn't find its files
  const engine = createRequire(import.meta.url)('stockfish')();
  engine.onmessage = (line) => console.log(line);
  process.stdout.on('error', () => process.exit()); // the service was killed, and Node would print the engine's code
  new Worker(new URL(import.meta.url), { workerData: stops }).on('message', (line) => {
    if (line === 'stop') Atomics.sub(stops, 0, 1);
    if (line === 'quit') process.exit();
    engine.postMessage(line, true);
  });
} else {
  const hear = (line) => {
    if (line === 'stop') Atomics.add(workerData, 0, 1);
    parentPort.postMessage(line);
  };
  const input = createInterface({ input: createReadStream('', { fd: 0 }) });
  input.on('line', hear).on('close', () => ['stop', 'quit'].forEach(hear));
}
