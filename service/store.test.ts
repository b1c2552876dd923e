/*
 * Checks what a store keeps when a write is cut off or fails, and when its folder belongs to
 * another process. The tests begin with one saved name, put broken or blocking files beside it,
 * and open another store on the same folder to compare the names with their count.
 */
import { spawnSync } from 'node:child_process';
import { appendFileSync, mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test, vi } from 'vitest';
import { Store } from './store.ts';

/** A folder whose store holds one name and has counted it. */
function start() {
  const folder = mkdtempSync(join(tmpdir(), 'store-'));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  const open = () => {
    const store = new Store(folder);
    const [names, counter] = [store.list<string>('names'), store.part('counter', { count: 0 })];
    const add = (name: string) => {
      // push returns the new length, so the count matches the list only if both were saved: "Réti"
      // and "Euwe" must give 2.
      counter.count = names.push(name);
      store.save();
    };
    return { names, counter, add };
  };
  open().add('Réti');
  return { folder, open };
}

test('a write that was cut off counts for nothing, and does not spoil the next', () => {
  const { folder, open } = start();
  appendFileSync(join(folder, 'lists.jsonl'), '["names","Tal"]\n["names","Las');
  writeFileSync(join(folder, 'state.json.new'), '{"counter":{"cou');
  open().add('Euwe');
  expect(open()).toMatchObject({ names: ['Réti', 'Euwe'], counter: { count: 2 } });
});

test('what a failed write held is saved with the next, once', () => {
  const logged = vi.spyOn(console, 'error').mockReturnValue();
  onTestFinished(() => logged.mockRestore());
  const { folder, open } = start();
  const { add } = open();
  // A folder under the name of the file to be written makes the write fail.
  mkdirSync(join(folder, 'state.json.new'));
  add('Tal');
  expect(logged).toHaveBeenCalledOnce();
  rmSync(join(folder, 'state.json.new'), { recursive: true });
  add('Euwe');
  expect(open()).toMatchObject({ names: ['Réti', 'Tal', 'Euwe'], counter: { count: 3 } });
});

test('a folder is refused while another process has it, but not once that one is dead', () => {
  const { folder, open } = start();
  // The parent process surely runs during the test.
  writeFileSync(join(folder, 'service.pid'), String(process.ppid));
  expect(open).toThrow('uses these data');
  // spawnSync returns once its child has ended, so this id names a dead process.
  writeFileSync(join(folder, 'service.pid'), String(spawnSync(process.execPath, ['--version']).pid));
  expect(open().names).toEqual(['Réti']);
});
