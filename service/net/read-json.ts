/** How deep JSON may be nested. No message of the app comes near, and the store can still write it. */
const MAX_LEVELS = 500;

/** The largest import of openings has two thirds as many values. Millions would take seconds. */
const MAX_VALUES = 600_000;

const [QUOTE, BACKSLASH, COMMA] = [34, 92, 44];
const [OPEN_LIST, CLOSE_LIST, OPEN_RECORD, CLOSE_RECORD] = [91, 93, 123, 125];

/** Thrown for a text that holds more than the service can handle. */
export class TooMuchJson extends Error {}

/** Reads JSON from outside. Throws if it is broken, and a `TooMuchJson` if it holds too much. */
export function readJson(text: Buffer): ReturnType<typeof JSON.parse> {
  if (isTooMuch(text)) throw new TooMuchJson('nested too deeply, or too many values');
  return JSON.parse(text.toString());
}

/** Checks the text without parsing it. It looks at bytes, which takes a third of the time of characters. */
function isTooMuch(text: Buffer): boolean {
  let [levels, values] = [0, 0];
  for (let at = 0; at < text.length; at++) {
    const char = text[at];
    if (char === QUOTE) at = endOfString(text, at);
    else if (char === COMMA) values++;
    else if (char === OPEN_LIST || char === OPEN_RECORD) {
      values++;
      levels++;
    } else if (char === CLOSE_LIST || char === CLOSE_RECORD) levels--;
    if (levels > MAX_LEVELS || values > MAX_VALUES) return true;
  }
  return false;
}

function endOfString(text: Buffer, start: number): number {
  // A string without escaped quotes ends at the next quote. Even in a picture of many megabytes, this finds it at once.
  const quote = text.indexOf(QUOTE, start + 1);
  if (quote > 0 && text[quote - 1] !== BACKSLASH) return quote;
  let at = start + 1;
  while (at < text.length && text[at] !== QUOTE) at += text[at] === BACKSLASH ? 2 : 1;
  return at;
}
