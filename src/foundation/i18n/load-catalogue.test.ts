/*
 * Runs the loader against a stubbed document, where appending a script sets a timer that puts the
 * file's texts, if there are any, into the shared global and then calls `onload`.
 */
import { expect, test, vi } from 'vitest';
import { ENGLISH, type LocaleData } from './catalogue.ts';
import { loadCatalogue, loadTextsOf } from './load-catalogue.ts';
import { translate } from './translate.ts';

const german = (messages: Record<string, string[]>): LocaleData => ({
  ...ENGLISH,
  locale_data: { messages: { '': { lang: 'de_DE' }, ...messages } },
});

test('a lost file is missed, although another came at the same time; the main one is requested again', async () => {
  const files: Record<string, LocaleData> = {
    '/translations/de_DE.openings.json': german({ Moves: ['Züge'] }),
  };
  const run = ({ src, onload }: { src: string; onload(): void }) => {
    if (files[src]) globalThis.ovJsonLocaleData = files[src];
    onload();
    // Added after `onload`, so the first request of this file finds nothing and the second one
    // succeeds.
    files['/translations/de_DE.json'] = german({ Yes: ['Ja'] });
  };
  const append = (script: Parameters<typeof run>[0]) => setTimeout(run, 0, script);
  vi.stubGlobal('document', { createElement: () => ({}), documentElement: {}, head: { append } });
  await loadCatalogue('de_DE');
  expect(translate('Yes')).toBe('Ja');

  // If the loader didn't clear the global, "stats" would resolve with the texts of "openings"
  // here.
  await expect(loadTextsOf('openings', 'stats')).rejects.toThrow('no catalogue');

  files['/translations/de_DE.stats.json'] = german({ Totals: ['Insgesamt'] });
  await loadTextsOf('openings', 'stats');
  expect([translate('Moves'), translate('Totals')]).toEqual(['Züge', 'Insgesamt']);
});
