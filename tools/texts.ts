// Collects the texts that the app translates and says what each catalogue lacks. With --write it first brings the
// catalogues up to date: new texts get empty lines to fill in, and those that the app no longer has are dropped.
import { parseArgs } from 'node:util';
import { catalogueLocales, faultsOf, readCatalogue, writeCatalogue } from './texts/catalogue-file.ts';
import { collectTexts } from './texts/collect.ts';

const { values } = parseArgs({ options: { write: { type: 'boolean' } } });
const texts = collectTexts();
for (const locale of catalogueLocales()) {
  if (values.write) writeCatalogue(readCatalogue(locale), texts);
  const faults = faultsOf(readCatalogue(locale), texts);
  for (const fault of faults) console.log(`  ${fault}`);
  console.log(`${locale}: ${texts.length} texts, ${faults.length} to mend`);
  if (faults.length > 0) process.exitCode = 1;
}
