/*
 * Builds the messages for PGN that can't be read, and defines the errors that carry them. A
 * template is translated while its placeholders are still in it, so the lookup key stays the same
 * whatever the values are; only then are the values filled in. Quotes from the user's text are
 * appended after that. A text from `moveErrors` is no full message: the reader passes it to
 * `gameErrors.move` as the reason.
 */
import { translate } from '../../foundation/i18n/translate.ts';
import { fillPlaceholders } from './placeholders.ts';

/** Ends the reading of a text. The message quotes that text: show it as plain text, never as markup. */
export class PgnError extends Error {}

/** The text exceeds the reader's `limits`. */
export class TooMuchPgn extends PgnError {}

/**
 * Keys are placeholder names without braces. The compiler accepts any key, so a misspelt one shows
 * up only in the message.
 */
type Values = Readonly<Record<string, string | number>>;

const filled = (text: string, values: Values) => fillPlaceholders(text, (name) => values[name]);
/**
 * Quotes the text from `at` on. Near the end of the text the quote is just shorter: `[Event x]`
 * gives ` upto:[Event x]`.
 */
const upto = (text: string, at: number, length = 100) => ` upto:${text.slice(at, at + length)}`;

/** The texts of the errors in a move. */
export const moveErrors = {
  castling: (values: Values) => filled(translate('Illegal castling move for:{MOVE} with position:{FEN}'), values),
  target: (values: Values) => filled(translate('Error processing to Square:{TO_SQUARE} on move:{MOVE}'), values),
  // `FROM_CHARS` is what stands before the target square, such as `Nggg1` in `Nggg1xf3`.
  source: (values: Values) => filled(translate('Error: unhandled fromChars:{FROM_CHARS}'), values),
  noMover: (values: Values) => filled(translate('no candidate pieces for:{MOVE} with position:{FEN}'), values),
  // A disambiguation value of -1 means that the move names no row or column, as both are for
  // `Nd7`.
  ambiguous: (values: Values) =>
    filled(
      translate(
        'Ambiguous:{MOVE} with fromChars:{FROM_CHARS} disambigRow:{DISAMBIG_ROW} disambigCol:{DISAMBIG_COL}, with position:{FEN}',
      ),
      values,
    ),
};

/** The texts of the errors in a tag. `at` is where the tag begins. */
export const tagErrors = {
  // A function even without values, so that the translation is looked up when the error occurs and
  // not when the module loads.
  name: () => translate('Error parsing PGN Tag, could not find tag name'),
  valueStart: (text: string, at: number) =>
    translate('Error parsing PGN Tag, could not find tag " at start of tag value') + upto(text, at),
  valueEnd: (text: string, at: number) =>
    translate('Error parsing PGN Tag, could not find tag " at end of tag value') + upto(text, at),
  bracket: (text: string, at: number) =>
    translate('Error parsing PGN Tag, could not find closing ]') + upto(text, at, 200),
};

/** The texts of the errors after which a game can't be read on. */
export const gameErrors = {
  fen: (FEN: string) => filled(translate('PgnViewer: Error parsing PGN. Invalid start position:{FEN}'), { FEN }),
  // Takes the place of the reason for a refused position or move if the game's Variant tag names
  // other rules.
  variant: (VARIANT: string) => filled(translate('The app only knows standard chess, not {VARIANT}.'), { VARIANT }),
  unclosedFirstComment: () => translate('PgnViewer: Error parsing PGN. Found unclosed {'),
  unclosedLastComment: () => translate('PgnViewer: Error: Unclosed {'),
  // The reader passes the end of the move as `at`, so the quote begins with what follows the move.
  move: (MOVE: string, ERROR_REASON: string, text: string, at: number) =>
    filled(translate('PgnViewer: Error parsing:{MOVE}, {ERROR_REASON}'), { MOVE, ERROR_REASON }) + upto(text, at),
  floatingBeforeOpen: (values: Values) =>
    filled(
      translate(
        'PgnViewer: Error parsing PGN. Found floating comment(s) between close then open variations that is not attached to a move , comment(s): {COMMENT}, variation level:{VAR_LEVEL}, upto:{UPTO} pgn:{PGN}',
      ),
      values,
    ),
  floatingBeforeClose: (values: Values) =>
    filled(
      translate(
        'PgnViewer: Error parsing PGN. Found floating comment(s) between double close of variations that is not attached to a move , comment(s): {COMMENT}, variation level:{VAR_LEVEL}, upto:{UPTO} pgn:{PGN}',
      ),
      values,
    ),
  // Raised for `({x})`, where the comment has no move to go to. A forgiving reader doesn't raise
  // it.
  commentsWithoutMove: (values: Values) =>
    filled(
      translate(
        'PgnViewer: Error parsing PGN. Found variation close with comments to attach, but no last move (probably a variation with no moves in it?), variation level:{VAR_LEVEL}, upto:{UPTO} pgn:{PGN}',
      ),
      values,
    ),
  // The reader fills `PGN` with the whole text, here and in the three messages above, so these can
  // be as long as the input.
  closeWithoutOpen: (values: Values) =>
    filled(
      translate(
        'PgnViewer: Error parsing PGN. Found variation close, but no last move, variation level:{VAR_LEVEL}, upto:{UPTO} pgn:{PGN}',
      ),
      values,
    ),
};
