import { readdirSync, readFileSync } from 'node:fs';
import { type ESTree, parseSync, Visitor } from 'vite';

/** A text that the app translates. */
export interface Text {
  /** What it stands under in a catalogue: the English text, after its context and U+0004 if it has one. */
  key: string;
  /** The English forms: one, or singular and plural. */
  forms: string[];
  /** The first file that uses it. */
  file: string;
}

/** The functions that take texts, with the meaning of their arguments. */
const SIGNATURES: Record<string, { text: number; plural?: number; context?: number }> = {
  translate: { text: 0 },
  translateSub: { text: 0 },
  translateMarkup: { text: 0 },
  translateContext: { context: 0, text: 1 },
  translateContextSub: { context: 0, text: 1 },
  translatePlural: { text: 0, plural: 1, context: 4 },
  english: { text: 0 },
  englishForms: { text: 0, plural: 1 },
  englishIn: { context: 0, text: 1 },
};

/** The folders whose texts load on demand, from catalogues of their own such as "de_DE.motifs". */
const PARTS: Readonly<Record<string, string>> = { motifs: 'src/problems/motifs/lessons/' };
const partOf = (file: string) => Object.keys(PARTS).find((part) => file.startsWith(PARTS[part] as string));

const NOT_SHIPPED = /\.(test|bench|d)\.ts$|\/test-|-driver\.ts$/;

/** The catalogues that a language needs, by the endings of their names. */
export const CATALOGUE_ENDINGS = ['', ...Object.keys(PARTS).map((part) => `.${part}`)];

/**
 * Every text of a catalogue, once, in the order of the files. What the app has from the start no part repeats. Some texts
 * come from the service, which marks them for the app.
 */
export function collectTexts(catalogue = ''): Text[] {
  const [, part] = catalogue.split('.');
  const known = new Set(part && collectTexts().map(({ key }) => key));
  return textsWhere((file) => partOf(file) === part).filter(({ key }) => !known.has(key));
}

function textsWhere(isWanted: (file: string) => boolean): Text[] {
  const files = ['src', 'service']
    .flatMap((folder) => readdirSync(folder, { recursive: true }).map((name) => `${folder}/${name}`))
    .filter(isWanted);
  const texts = new Map<string, Text>();
  for (const file of files.filter((file) => file.endsWith('.ts') && !NOT_SHIPPED.test(file)).sort()) {
    for (const text of textsOf(file, readFileSync(file, 'utf8'))) {
      const known = texts.get(text.key);
      if (!known || known.forms.length < text.forms.length) texts.set(text.key, { ...text, file: known?.file ?? file });
    }
  }
  return [...texts.values()];
}

/** The texts that are written out in the calls of one file. One that comes in a variable must be marked where it is written. */
export function textsOf(file: string, source: string): Text[] {
  const texts: Text[] = [];
  const CallExpression = ({ callee, arguments: given }: ESTree.CallExpression) => {
    const signature = callee.type === 'Identifier' && Object.hasOwn(SIGNATURES, callee.name) && SIGNATURES[callee.name];
    if (!signature) return;
    const at = (place = -1) => written(given[place]);
    const [context] = at(signature.context);
    const plurals = at(signature.plural);
    at(signature.text).forEach((text, i) => {
      const key = context ? `${context}\u0004${text}` : text;
      if (text) texts.push({ key, forms: [text, ...plurals.slice(i, i + 1)], file });
    });
  };
  new Visitor({ CallExpression }).visit(parseSync(file, source).program);
  return texts;
}

/** The texts that an expression can stand for. */
function written(node: ESTree.Node | null | undefined): string[] {
  switch (node?.type) {
    case 'Literal':
      return typeof node.value === 'string' ? [node.value] : [];
    case 'TemplateLiteral':
      return node.expressions.length === 0 ? [node.quasis[0]?.value.cooked ?? ''] : [];
    case 'ConditionalExpression':
      return [node.consequent, node.alternate].flatMap(written);
    case 'LogicalExpression':
      return [node.left, node.right].flatMap(written);
    case 'ParenthesizedExpression':
      return written(node.expression);
    case 'ArrayExpression':
      return node.elements.flatMap(written);
    case 'ObjectExpression':
      return node.properties.flatMap(written);
    case 'Property':
      return written(node.value);
    default:
      return [];
  }
}
