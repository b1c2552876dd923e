/*
 * Sends book requests to a service started for the test, and loses the connection after each kind
 * of request has been carried out. The requests must still resolve as if the answer had come.
 */
import { expect, onTestFinished, test } from 'vitest';
import { startService } from '../../service/server.ts';
import { connect } from '../../service/test-client.ts';
import { requestBookSet, requestDeleteBook, requestFreeBook } from './book-messages.ts';

test('what the service has done counts, also when its answer is lost with the connection', async () => {
  const service = await startService();
  const socket = await connect(service, 'anna');
  onTestFinished(async () => {
    socket.close();
    await service.close();
  });
  const { docId } = await socket.sendPromise<{ docId: number }>({ title: 'Mine', pgn: '1. e4 *' }, 'create-book');
  for (const on of ['add-free-book', 'update-problem-set-to-book-current-set', 'delete-book'])
    service.fault({ on, drop: 'after' });
  expect(await requestFreeBook(socket, 1)).toEqual({ book_id: 1 });
  expect(await requestBookSet(socket, 1)).toHaveProperty('currentSetId');
  expect(await requestDeleteBook(socket, docId)).toEqual({});
  // Asked again later, the same requests are refused. This proves that the first ones took effect,
  // and that such refusals still reach the caller.
  await expect(requestFreeBook(socket, 1)).rejects.toThrow('allreadyOwned');
  await expect(requestDeleteBook(socket, docId)).rejects.toThrow('noSuchBook');
});
