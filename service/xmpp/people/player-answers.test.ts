/*
 * Checks how the service merges favourite challenges when two devices of one player save them
 * without knowing of each other's changes. Each device sends its new list together with the one it
 * started from, so that only the difference is applied.
 */
import { expect, onTestFinished, test } from 'vitest';
import type { Favourite } from '../../../src/playing/playing-messages.ts';
import { connect, startWithoutProblems } from '../../test-client.ts';

test('favourite challenges that two devices add or delete side by side don’t replace each other', async () => {
  const service = await startWithoutProblems();
  const [phone, desk] = [await connect(service, 'ann'), await connect(service, 'ann')];
  onTestFinished(async () => {
    for (const device of [phone, desk]) device.close();
    await service.close();
  });
  const [old, one, two] = ['old', 'one', 'two'].map((name) => ({ name, params: {} }) as unknown as Favourite);
  const names = async () => {
    const { favourites } = await phone.sendPromise<{ favourites: { favourites: Favourite[] } }>(
      {},
      'get-seek-favourites',
    );
    return favourites.favourites.map(({ name }) => name);
  };
  const save = (device: typeof phone, favourites: unknown[], before: unknown[]) =>
    device.sendPromise({ favourites: { version: 2, favourites }, before }, 'set-seek-favourites');
  await save(phone, [old], []);
  await save(phone, [old, one], [old]);
  await save(desk, [old, two], [old]);
  // The desk started from [old] and knew nothing of 'one'. Its change only adds 'two', so 'one'
  // stays.
  expect(await names()).toEqual(['old', 'two', 'one']);
  await save(phone, [one], [old, one]);
  // The desk still has 'old' and merely moves it behind 'two'. As the phone has deleted it
  // meanwhile, it must not come back.
  await save(desk, [two, old], [old, two]);
  expect(await names()).toEqual(['two', 'one']);
});
