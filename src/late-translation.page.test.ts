import { expect, test } from 'vitest';
import { setLocaleData, translate } from './foundation/i18n/translate.ts';

/**
 * Every file of the app, except for tests, their helpers and declarations. `knip`, which finds unused code, ignores this
 * test: here, all of them are used.
 */
const files = import.meta.glob(['./**/*.ts', '!./**/*.{test,bench,d}.ts', '!./**/test-*.ts']);

test('no file translates while it loads, for the catalogue comes later', async () => {
  const lookedUp: (string | symbol)[] = [];
  const messages = new Proxy({}, { getOwnPropertyDescriptor: (_, text) => void lookedUp.push(text) });
  setLocaleData({ domain: 'messages', locale_data: { messages } });
  await Promise.all(Object.values(files).map((load) => load()));
  translate('All are loaded');
  expect(lookedUp).toEqual(['All are loaded']);
});
