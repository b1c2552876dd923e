import { html, type Markup } from '../../foundation/markup.ts';

/** The rows that are shown of a long text at first. */
const FOLDED_ROWS = 24;
/** The rows that are shown of the quotation at the beginning of a reply. */
const QUOTED_ROWS = 8;
/** About what fits on a phone. */
const CHARACTERS_PER_ROW = 45;
/** The rows that a game counts as. Its board is higher, but is drawn separately. */
const GAME_ROWS = 8;
/** The most variations, comments and lines in a game that is drawn. Each becomes a dozen elements or more. */
const MAX_BRANCHES = 400;

const OPENING = String.raw`\[(?:moves|fen|pgn|PGN)`;
/**
 * A game, which can't contain another opening tag of its kind. Otherwise the search would be slow in a text with many
 * unclosed tags.
 */
const GAME = String.raw`\[(moves|fen|pgn|PGN)(?:(?!\[\1)[^])*?\[/\1\]`;
/** The rest of a line, up to the next game. A long line is cut after about 300 characters, at a blank if possible. */
const WORDS = String.raw`[^](?:(?!${OPENING}).){0,300}(?=\s|\[|$)|[^].{0,300}`;

const game = new RegExp(GAME, 'u');
const gameOrWords = new RegExp(`${GAME}|${WORDS}`, 'gu');
const quotation = /^(?:@.+\n)?(?:>.*(?:\n|$))+/;

/**
 * Splits a text into the part that is shown at first and the rest. A long quotation is shortened, so that the reply
 * below it shows.
 */
export function foldText(text: string): [beginning: string, rest: string] {
  const [beginning, rest] = cutOff(text, FOLDED_ROWS);
  const quoted = (rest && quotation.exec(text)?.[0]) || '';
  const [shown, hidden] = cutOff(quoted, QUOTED_ROWS);
  if (!hidden) return [beginning, rest];
  const [answer, more] = cutOff(text.slice(quoted.length), FOLDED_ROWS - QUOTED_ROWS);
  return [`${shown} …\n\n${answer}`, hidden + more];
}

function cutOff(text: string, rows: number): [part: string, rest: string] {
  const part = cutText(text, rows).next().value ?? '';
  return [part, text.slice(part.length)];
}

/**
 * Cuts a text into parts of about so many rows, which can be formatted one by one. Never cuts a game, and rarely a
 * sentence.
 */
export function* cutText(text: string, rows: number): Generator<string, void> {
  let part = '';
  let filled = 0;
  let lastLine = 0;
  for (const piece of piecesOf(text)) {
    const height = game.test(piece) ? GAME_ROWS : Math.ceil(piece.length / CHARACTERS_PER_ROW);
    if (piece.startsWith('\n')) lastLine = part.length;
    if (part && filled + height > rows) {
      const end = lastLine > part.length / 2 ? lastLine : part.length;
      yield part.slice(0, end);
      part = part.slice(end);
      filled = Math.ceil(part.length / CHARACTERS_PER_ROW);
      lastLine = 0;
    }
    part += piece;
    filled += height;
  }
  yield part;
}

/** The unformatted text, with empty room for the boards of its games. */
export function bareText(text: string): Markup {
  const words = text.split(game); // every second item is the kind of a game
  return html`${words.map((part, i) => (i % 2 ? html`<span class="ov-comment-game"></span>` : part))}`;
}

function* piecesOf(text: string): Generator<string, void> {
  for (const [piece] of text.matchAll(gameOrWords)) {
    const isTangled = game.test(piece) && piece.split(/[({\n]/).length > MAX_BRANCHES;
    // Such a game is shown as text. An invisible blank after its bracket keeps it from being read as a game.
    if (isTangled) yield* piecesOf(piece.replace('[', '[\u200B'));
    else yield piece;
  }
}
