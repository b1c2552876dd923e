import { expect, test } from 'vitest';
import { cdp } from 'vitest/browser';
import { Database } from './database.ts';

const { origin } = location;
const LARGE = { text: 'x'.repeat(1_000_000) };

test('a full device says that it has no room, and a database that the platform has closed opens again', async () => {
  await cdp().send('Storage.overrideQuotaForOrigin', { origin, quotaSize: 100_000 });
  const database = new Database('test');
  await database.set('small', { text: 'kept' });
  // The browser may take a moment to go by the new quota.
  const setLarge = () => database.set('large', LARGE).then(String, () => 'refused');
  await expect.poll(setLarge).toBe('refused');
  expect(await database.get('small')).toEqual({ text: 'kept' });

  await cdp().send('Storage.overrideQuotaForOrigin', { origin });
  await cdp().send('Storage.clearDataForOrigin', { origin, storageTypes: 'indexeddb' });
  await expect.poll(setLarge).toBe('large');
});
