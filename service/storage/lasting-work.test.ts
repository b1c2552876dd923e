/*
 * Tests `LastingWork` against a store whose disk is full at first. Timers are fake, so a minute of
 * growing pauses passes at once. Each test changes the `disk` and `connection` objects that
 * `start` returns, which the store and the work look at on each try.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import { LastingWork } from './lasting-work.ts';
import { Store } from './store.ts';

/** The work of a connection. `disk` says whether the disk is full, and `connection` whether the app is still there. */
function start() {
  vi.useFakeTimers();
  const logged = vi.spyOn(console, 'error').mockReturnValue();
  onTestFinished(() => {
    vi.useRealTimers();
    logged.mockRestore();
  });
  const [disk, connection, tellOfWait] = [{ isFull: true, attempts: 0 }, { isOpen: true }, vi.fn()];
  const write = () => {
    disk.attempts++;
    if (disk.isFull) throw new Error('full');
  };
  const store = new Store({ read: () => [], write });
  const work = new LastingWork(store, () => connection.isOpen, tellOfWait);
  const done = store.list<string>('done');
  const add = (item: string) =>
    work.perform(() => {
      done.push(item);
      return { count: done.length };
    });
  return { disk, connection, work, done, add, tellOfWait };
}

test('changes that a full disk refuses are made once, in their order, when it has room again', async () => {
  const { disk, work, done, add, tellOfWait } = start();
  const first = add('first');
  await vi.advanceTimersByTimeAsync(60_000);
  // After the first try at 0 ms, others come at 500, 1500, 3500 and 7500 ms, then every 5000 ms
  // until 57,500: 15 in all. A fixed pause of 500 ms would make about 120.
  expect(disk.attempts).toBeLessThan(20); // the pauses grow
  expect(tellOfWait).toHaveBeenCalledTimes(1);
  disk.isFull = false;
  const second = add('second'); // would now fit, but may build on the first
  expect(await work.perform(() => ({ count: done.length }))).toEqual({ count: 0 });
  // The next try for `first` is due at 62,500 ms, which these five seconds reach. `second` waits
  // for `first` and not for a pause of its own, so it follows at once.
  await vi.advanceTimersByTimeAsync(5000);
  expect(await Promise.all([first, second])).toEqual([{ count: 1 }, { count: 2 }]);
  expect(await add('third')).toEqual({ count: 3 });
  expect(Array.from(done)).toEqual(['first', 'second', 'third']);
});

test('changes that wait are given up with their connection, because the app sends them again', async () => {
  const { disk, connection, done, add, tellOfWait } = start();
  const refused = expect(add('first')).rejects.toThrow('The connection ended');
  connection.isOpen = false;
  disk.isFull = false;
  // After 500 ms, the loop finds the connection closed and gives up without another try, though
  // the disk has room. That also clears the notice, which was due at 5000 ms.
  await vi.advanceTimersByTimeAsync(5000);
  await refused;
  expect([done.length, tellOfWait.mock.calls.length]).toEqual([0, 0]);
});
