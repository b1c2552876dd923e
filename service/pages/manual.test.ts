/*
 * Fetches both chapters of the guide from a running service as a German reader would, and compares
 * them with the app's own translations and formula code.
 */
import { expect, test } from 'vitest';
import { SeekFormula } from '../../src/playing/formula/seek-formula.ts';
import { FORMULA_DUMMY_VARIABLES } from '../../src/playing/formula/variables.ts';
import { startService } from '../server.ts';

test('the guide names the buttons as the app does in the language of the reader, and formulas that can be used', async () => {
  const service = await startService();
  const read = async (address: string) =>
    (await fetch(service.url + address, { headers: { 'accept-language': 'de-AT' } })).text();
  const [openings, seeks] = await Promise.all(
    ['/manual/en/manual.html', '/user-guide/en/playOnlineSeekFormula.html'].map(read),
  );
  await service.close();
  // The labels must appear in this order. The `s` flag lets the dots cross line breaks.
  expect(openings).toMatch(/lang="de-DE".*„Partien“.*„PGN importieren“.*„Üben“.*„Repertoires verwalten“/s);
  expect(seeks).toMatch(/Filterformel<.*„Filterformel anwenden“/s);
  // Fails when the guide's copy of the variable names differs from the app's, even just in order.
  expect(seeks).toContain(`<code>${Object.keys(FORMULA_DUMMY_VARIABLES).join(', ')}</code>`);
  const formulas = [...(seeks ?? '').matchAll(/<dt><code>([^<]*)/g)].map(([, formula = '']) => formula);
  // The page holds the formulas escaped, so the signs are restored before they are evaluated.
  const results = formulas.map((formula) =>
    SeekFormula.evaluateExpression(formula.replace('&lt;', '<').replace('&gt;', '>'), FORMULA_DUMMY_VARIABLES),
  );
  expect(results.map(({ ok }) => ok)).toEqual([true, true, true, true]);
});
