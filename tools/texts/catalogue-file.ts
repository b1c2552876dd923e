import { existsSync, readdirSync, readFileSync, writeFileSync } from 'node:fs';
import { CATALOGUE_ENDINGS, type Text } from './collect.ts';

const FOLDER = 'public/translations';
/** The app loads a catalogue as a script, in spite of its name. */
const ASSIGNMENT = 'ovJsonLocaleData = ';

/** The texts of one language. */
export interface CatalogueFile {
  header: { domain: string; plural_forms: string; lang: string };
  translations: Map<string, string[]>;
}

/** The catalogues of all languages, such as "de_DE" and "de_DE.motifs", there or not. */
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

/** Writes a catalogue anew: a line for each of the app's texts, in their order, with empty forms where one is missing. */
export function writeCatalogue(name: string, catalogue: CatalogueFile, texts: Text[]): void {
  const line = (key: string, value: unknown) => `${JSON.stringify(key)}: ${JSON.stringify(value)}`;
  const lines = texts.map((text) => line(text.key, formsOf(catalogue, text)));
  const messages = [line('', catalogue.header), ...lines].join(',\n');
  const script = `${ASSIGNMENT}{"domain": "messages", "locale_data": {"messages": {\n${messages}\n}}}\n`;
  writeFileSync(`${FOLDER}/${name}.json`, script);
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

/** The translations of a text, as many as the language needs. */
function formsOf({ header, translations }: CatalogueFile, { key, forms }: Text): string[] {
  const length = forms.length > 1 ? Number(/nplurals=(\d+)/.exec(header.plural_forms)?.[1]) : 1;
  return Array.from({ length }, (_, i) => translations.get(key)?.[i] ?? '');
}

function faultOf(english: string[], translated: string[]): string | undefined {
  if (translated.includes('')) return 'missing';
  return placeholders(english) === placeholders(translated) ? undefined : 'other placeholders';
}

/** Of all forms together: a singular may do without its count. */
function placeholders(forms: string[]): string {
  return [...new Set(forms.join().match(/\{\w+\}/g))].sort().join();
}
