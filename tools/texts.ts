// Collects the texts that the app translates and says what each catalogue lacks. With --write it first brings the
// catalogues up to date: new texts get empty lines to fill in, and those that the app no longer has are dropped.
import { parseArgs } from 'node:util';
import { catalogueNames, faultsOf, readCatalogue, writeCatalogue } from './texts/catalogue-file.ts';
import { collectTexts } from './texts/collect.ts';

const { values } = parseArgs({ options: { write: { type: 'boolean' } } });
for (const name of catalogueNames()) {
  const texts = collectTexts(name);
  if (values.write) writeCatalogue(name, readCatalogue(name), texts);
  const faults = faultsOf(readCatalogue(name), texts);
  for (const fault of faults) console.log(`  ${fault}`);
  console.log(`${name}: ${texts.length} texts, ${faults.length} to mend`);
  if (faults.length > 0) process.exitCode = 1;
}
