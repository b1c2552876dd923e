/*
 * Checks that `Database` reports a write that is lost at the end of its transaction, and connects
 * anew after a forced close.
 */
import { expect, test, vi } from 'vitest';
import { Database } from './database.ts';

test('what a full device takes and then drops is refused, and a database that the platform has closed opens again', async () => {
  const database = new Database('test');
  const { put } = IDBObjectStore.prototype;
  // Without the early commit, the transaction is still open when the write succeeds, so `abort`
  // can undo it.
  vi.spyOn(IDBTransaction.prototype, 'commit').mockReturnValueOnce();
  vi.spyOn(IDBObjectStore.prototype, 'put').mockImplementationOnce(function (this: IDBObjectStore, ...record) {
    const request = put.apply(this, record);
    request.onsuccess = () => this.transaction.abort();
    return request;
  });
  expect(await database.set('text', {}).then(String, () => 'refused')).toBe('refused');

  const opened = await database.open();
  opened.close();
  // A call of `close` fires no such event, so the test sends it.
  opened.dispatchEvent(new Event('close'));
  expect(await database.set('text', {})).toBe('text');
});
