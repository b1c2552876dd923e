import { PgnError, tagErrors } from './pgn-errors.ts';

const BLANK = 32;
const ESCAPES: Record<string, string> = { '\\': '\\\\', '"': '\\"', '\n': '\\n' };

/** A tag with the quotes of phones' keyboards and web pages: [White “Anna”]. */
const PRINTED_TAG = /\[\s*[^\s\]"]+\s+[“”„«»]([^\]\n]*)[“”„«»]\s*\]/y;

/** A tag as PGN. Characters that would end its name are replaced. */
export function writeTag(name: string, value: string): string {
  return `[${name.replace(/[\s\p{Cc}"\]]/gu, '_')} "${value.replace(/[\\"\n]/g, (sign) => ESCAPES[sign] ?? sign)}"]`;
}

/**
 * Reads the tag whose "[" stands at `start`. `end` is the place after it. Throws a `PgnError` if it is invalid. With
 * `isForgiving`, blanks may stand before the "]".
 */
export function readTag(
  text: string,
  start: number,
  isForgiving = false,
): { name: string; value: string; end: number } {
  const nameStart = afterBlanks(text, start + 1);
  let at = nameStart;
  while (text.charCodeAt(at) > BLANK && text[at] !== '"' && text[at] !== ']') at++;
  if (!(text.charCodeAt(at) <= BLANK)) throw new PgnError(tagErrors.name());
  const name = text.slice(nameStart, at);
  at = afterBlanks(text, at);
  if (text[at] !== '"') {
    PRINTED_TAG.lastIndex = start;
    const [printed = '', value] = PRINTED_TAG.exec(text) ?? [];
    if (value === undefined) throw new PgnError(tagErrors.valueStart(text, start));
    return { name, value, end: start + printed.length };
  }
  const valueStart = ++at;
  // Some programs don't escape quotes inside a value, so only a quote before a "]" ends it. Such values have one line.
  let hasQuotes = false;
  let hasLines = false;
  for (; at < text.length && !(hasQuotes && hasLines); at += text[at] === '\\' ? 2 : 1) {
    if (text[at] === '"') {
      const bracket = afterBlanks(text, at + 1);
      hasQuotes = true;
      if (text[bracket] !== ']') continue;
      if (bracket > at + 1 && !isForgiving) break;
      return { name, value: unescapeValue(text.slice(valueStart, at)), end: bracket + 1 };
    }
    if (text[at] === '\n' || text[at] === '\r') hasLines = true;
  }
  throw new PgnError(hasQuotes ? tagErrors.bracket(text, start) : tagErrors.valueEnd(text, start));
}

function afterBlanks(text: string, start: number): number {
  let at = start;
  while (text.charCodeAt(at) <= BLANK) at++;
  return at;
}

/** Undoes the escapes of `writeTag`. Any other backslash is the author's own, as in "C:\games". */
function unescapeValue(text: string): string {
  if (!text.includes('\\')) return text;
  return text.replace(/\\([\\"n])/g, (_escape, sign: string) => (sign === 'n' ? '\n' : sign));
}

function replacer(from: string, to: string) {
  return <T>(value: T): T | string => (value ? String(value).replaceAll(from, to) : value);
}

/** Puts a backslash before every double quote. Like the next three, returns an empty value unchanged. */
export const quoteString = replacer('"', '\\"');
/** Undoes `quoteString`. */
export const unquoteString = replacer('\\"', '"');
/** Writes every line break as a backslash and "n". */
export const quoteTagValue = replacer('\n', '\\n');
/** Undoes `quoteTagValue`. */
export const unquoteTagValue = replacer('\\n', '\n');
