import { existsSync, readdirSync, readFileSync, writeFileSync } from 'node:fs';
import { CATALOGUE_ENDINGS, collectTexts, type Text } from './collect.ts';

const FOLDER = 'public/translations';
/** The beginning of each catalogue. The app loads catalogues as scripts, in spite of their names. */
const ASSIGNMENT = 'ovJsonLocaleData = ';

/** The texts of one language. */
export interface CatalogueFile {
  header: { domain: string; plural_forms: string; lang: string };
  translations: Map<string, string[]>;
}

/** The names of the catalogues for all languages, such as "de_DE" and "de_DE.motifs", even if some don't exist yet. */
export function catalogueNames(): string[] {
  const locales = new Set(readdirSync(FOLDER).map((name) => name.split('.')[0]));
  return [...locales].flatMap((locale) => CATALOGUE_ENDINGS.map((ending) => `${locale}${ending}`));
}

/** Reads a catalogue. One that isn't there yet is empty. */
export function readCatalogue(name: string): CatalogueFile {
  const path = `${FOLDER}/${name}.json`;
  if (!existsSync(path)) return { ...readCatalogue(name.split('.')[0] as string), translations: new Map() };
  const script = readFileSync(path, 'utf8');
  const { '': header, ...messages } = JSON.parse(script.slice(ASSIGNMENT.length)).locale_data.messages;
  return { header, translations: new Map(Object.entries(messages)) };
}

/** Writes a catalogue as the app loads it, with a line for each text. */
export function writeCatalogue(name: string, { header, translations }: CatalogueFile): void {
  const lines = Object.entries({ '': header, ...Object.fromEntries(translations) }).map(
    ([key, value]) => `${JSON.stringify(key)}: ${JSON.stringify(value)}`,
  );
  const script = `${ASSIGNMENT}{"domain": "messages", "locale_data": {"messages": {\n${lines.join(',\n')}\n}}}\n`;
  writeFileSync(`${FOLDER}/${name}.json`, script);
}

/**
 * Brings a catalogue up to date. Missing forms are left empty. The lines keep their order, so that a diff shows only
 * real changes. A new line follows its neighbour in the code. If a text has moved here from another catalogue of the
 * language, its translation moves along.
 */
export function renew({ header, translations }: CatalogueFile, others: CatalogueFile[], texts: Text[]): CatalogueFile {
  const byKey = new Map(texts.map((text) => [text.key, text]));
  const placed = [...translations.keys()].flatMap((key) => byKey.get(key) ?? []);
  texts.forEach((text, i) => {
    if (!translations.has(text.key)) placed.splice(placed.indexOf(texts[i - 1] as Text) + 1, 0, text);
  });
  const known = new Map([...others.flatMap((other) => [...other.translations]), ...translations]);
  return {
    header,
    translations: new Map(placed.map((text) => [text.key, formsOf({ header, translations: known }, text)])),
  };
}

/** What is wrong with a catalogue, a line for each fault. */
export function faultsOf(catalogue: CatalogueFile, texts: Text[]): string[] {
  const keys = new Set(texts.map(({ key }) => key));
  const unused = [...catalogue.translations.keys()].filter((key) => !keys.has(key));
  const faults = texts.flatMap((text) => {
    const fault = faultOf(text.forms, formsOf(catalogue, text));
    return fault ? [`${fault}: ${JSON.stringify(text.key)} (${text.file})`] : [];
  });
  return [...faults, ...unused.map((key) => `unused: ${JSON.stringify(key)}`)];
}

/** The faults of all catalogues, each with the names of those that have it. */
export function allFaults(): Map<string, string[]> {
  const faults = new Map<string, string[]>();
  for (const name of catalogueNames()) {
    for (const fault of faultsOf(readCatalogue(name), collectTexts(name))) {
      faults.set(fault, [...(faults.get(fault) ?? []), name]);
    }
  }
  return faults;
}

/** The translations of a text, as many as the language needs. */
function formsOf({ header, translations }: CatalogueFile, { key, forms }: Text): string[] {
  const length = forms.length > 1 ? Number(/nplurals=(\d+)/.exec(header.plural_forms)?.[1]) : 1;
  return Array.from({ length }, (_, i) => translations.get(key)?.[i] ?? '');
}

function faultOf(english: string[], translated: string[]): string | undefined {
  if (translated.includes('')) return 'missing';
  return placeholders(english) === placeholders(translated) ? undefined : 'other placeholders';
}

/** The placeholders of all forms together, because a singular may leave out the count. */
function placeholders(forms: string[]): string {
  return [...new Set(forms.join().match(/\{\w+\}/g))].sort().join();
}
