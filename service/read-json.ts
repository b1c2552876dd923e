/** No message of the app comes near, and the store can still write it. */
const MOST_LEVELS = 500;

/** The largest import of openings has two thirds of it. Millions would take seconds, however short each is. */
const MOST_VALUES = 600_000;

const [QUOTE, BACKSLASH, COMMA] = [34, 92, 44];
const OPENING = [91, 123]; // "[" and "{"
const CLOSING = [93, 125];

/** The text holds more than the service could bear. */
export class TooMuchJson extends Error {}

/** Reads what somebody has sent. Fails for text that is no JSON, or is too much. */
export function readJson(text: string): ReturnType<typeof JSON.parse> {
  if (isTooMuch(text)) throw new TooMuchJson('nested too deeply, or too many values');
  return JSON.parse(text);
}

/** Finds out without making anything of the text. */
function isTooMuch(text: string): boolean {
  let [levels, values] = [0, 0];
  for (let at = 0; at < text.length; at++) {
    const char = text.charCodeAt(at);
    if (char === QUOTE) at = endOfString(text, at);
    else if (char === COMMA) values++;
    else if (OPENING.includes(char)) {
      values++;
      levels++;
    } else if (CLOSING.includes(char)) levels--;
    if (levels > MOST_LEVELS || values > MOST_VALUES) return true;
  }
  return false;
}

function endOfString(text: string, start: number): number {
  let at = start + 1;
  while (at < text.length && text.charCodeAt(at) !== QUOTE) at += text.charCodeAt(at) === BACKSLASH ? 2 : 1;
  return at;
}
