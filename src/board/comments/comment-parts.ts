import { html, type Markup } from '../../foundation/markup.ts';

/** So much of a longer text is shown at first. */
const FOLDED_ROWS = 24;
/** And so much of it is the quotation that a reply begins with. */
const QUOTED_ROWS = 8;
/** About so many characters fill a line on a phone. */
const ROW = 45;
/** What a game counts for. Its board takes more room, but is drawn for itself. */
const GAME_ROWS = 8;
/** Each variation, comment and line of a game becomes a dozen elements and more. */
const MOST_BRANCHES = 400;

const OPENING = String.raw`\[(?:moves|fen|pgn|PGN)`;
/** It ends before the next one of its kind: so a flood of them without an end is read only once. */
const GAME = String.raw`\[(moves|fen|pgn|PGN)(?:(?!\[\1)[^])*?\[/\1\]`;
/** The rest of a line, up to the next game; of a long line a few rows, up to a blank if there is one. */
const WORDS = String.raw`[^](?:(?!${OPENING}).){0,300}(?=\s|\[|$)|[^].{0,300}`;

const game = new RegExp(GAME, 'u');
const gameOrWords = new RegExp(`${GAME}|${WORDS}`, 'gu');
const quotation = /^(?:@.+\n)?(?:>.*(?:\n|$))+/;

/** What is shown of a text until the reader asks for the rest, and that. A long quotation doesn't hide the answer to it. */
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

/** Cuts a text into parts of about so many rows, each to be formatted for itself. No game is cut, and hardly a sentence. */
export function* cutText(text: string, rows: number): Generator<string, void> {
  let part = '';
  let filled = 0;
  let lastLine = 0;
  for (const piece of piecesOf(text)) {
    const height = game.test(piece) ? GAME_ROWS : Math.ceil(piece.length / ROW);
    if (piece.startsWith('\n')) lastLine = part.length;
    if (part && filled + height > rows) {
      const end = lastLine > part.length / 2 ? lastLine : part.length;
      yield part.slice(0, end);
      part = part.slice(end);
      filled = Math.ceil(part.length / ROW);
      lastLine = 0;
    }
    part += piece;
    filled += height;
  }
  yield part;
}

/** The words of a text as they stand, and room for the boards between them. */
export function bareText(text: string): Markup {
  const words = text.split(game); // and after each the kind of the game that follows
  return html`${words.map((part, i) => (i % 2 ? html`<span class="ov-comment-game"></span>` : part))}`;
}

function* piecesOf(text: string): Generator<string, void> {
  for (const [piece] of text.matchAll(gameOrWords)) {
    const isTangled = game.test(piece) && piece.split(/[({\n]/).length > MOST_BRANCHES;
    // Nobody plays through such a game. With an invisible blank in its first word it is text.
    if (isTangled) yield* piecesOf(piece.replace('[', '[\u200B'));
    else yield piece;
  }
}
