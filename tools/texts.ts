// Collects the texts that the app translates and says which of them the catalogues lack. With --write it first brings the
// catalogues up to date: new texts get empty lines to fill in, and those that the app no longer has are dropped.
import { parseArgs } from 'node:util';
import { allFaults, catalogueNames, readCatalogue, renew, writeCatalogue } from './texts/catalogue-file.ts';
import { collectTexts } from './texts/collect.ts';

const { values } = parseArgs({ options: { write: { type: 'boolean' } } });
if (values.write) {
  const catalogues = catalogueNames().map((name) => ({ name, ...readCatalogue(name) }));
  for (const catalogue of catalogues) {
    const ofLanguage = catalogues.filter(({ header }) => header.lang === catalogue.header.lang);
    writeCatalogue(catalogue.name, renew(catalogue, ofLanguage, collectTexts(catalogue.name)));
  }
}
const faults = allFaults();
for (const [fault, names] of faults) console.log(`${fault}\n  in ${names.join(', ')}`);
console.log(faults.size > 0 ? `${faults.size} to mend in public/translations/` : 'The catalogues lack nothing.');
if (faults.size > 0) process.exitCode = 1;
