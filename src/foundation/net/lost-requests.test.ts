/*
 * Checks that `changeOnce` reports success if a change was made but its answer got lost, yet
 * passes on the same refusal if the change had been made before.
 */
import { expect, onTestFinished, test } from 'vitest';
import { startService } from '../../../service/server.ts';
import { connect } from '../../../service/test-client.ts';
import { changeOnce } from './lost-requests.ts';

test('a change that was made counts, also when its answer is lost with the connection', async () => {
  const service = await startService();
  const socket = await connect(service, 'anna');
  onTestFinished(async () => {
    socket.close();
    await service.close();
  });
  const add = () => changeOnce(socket, () => socket.sendPromise({ bookId: 1 }, 'add-free-book'), 'allreadyOwned');
  service.fault({ on: 'add-free-book', drop: 'after' });
  expect(await add()).toEqual({});
  // No connection is lost this time, so the code is a real refusal.
  await expect(add()).rejects.toThrow('allreadyOwned');
});
