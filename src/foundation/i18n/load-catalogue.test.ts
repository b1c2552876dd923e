import { expect, test, vi } from 'vitest';
import { ENGLISH, type LocaleData } from './catalogue.ts';
import { loadCatalogue, loadTextsOf } from './load-catalogue.ts';
import { translate } from './translate.ts';

const german = (messages: Record<string, string[]>): LocaleData => ({
  ...ENGLISH,
  locale_data: { messages: { '': { lang: 'de_DE' }, ...messages } },
});

test('texts that were lost are missed, although those of another part came at the same time', async () => {
  const files: Record<string, LocaleData> = {
    '/translations/de_DE.json': german({}),
    '/translations/de_DE.openings.json': german({ Moves: ['Züge'] }),
  };
  const run = ({ src, onload }: { src: string; onload(): void }) => {
    if (files[src]) globalThis.ovJsonLocaleData = files[src];
    onload();
  };
  const append = (script: Parameters<typeof run>[0]) => setTimeout(run, 0, script);
  vi.stubGlobal('document', { createElement: () => ({}), documentElement: {}, head: { append } });
  await loadCatalogue('de_DE');

  await expect(loadTextsOf('openings', 'stats')).rejects.toThrow('no catalogue');

  files['/translations/de_DE.stats.json'] = german({ Totals: ['Insgesamt'] });
  await loadTextsOf('openings', 'stats');
  expect([translate('Moves'), translate('Totals')]).toEqual(['Züge', 'Insgesamt']);
});
