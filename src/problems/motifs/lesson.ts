import { quotePgnCommentText, translate } from '../../foundation/i18n/translate.ts';

/** What the app teaches about a motif. */
interface Lesson {
  /** The description, in English. */
  readonly about: string;
  readonly examples?: readonly Example[];
}

/** A position, and the moves that show the motif there. */
export interface Example {
  readonly fen: string;
  readonly moves: Moves;
  /** PGN tags of a game that was really played. */
  readonly game?: Readonly<Record<string, string>>;
}

/** Writes the moves with their comments in the reader's language. */
type Moves = () => string;

/** Lessons by the English names of their motifs. */
export type Lessons = Readonly<Record<string, Lesson>>;

/**
 * A tag for templates with PGN moves. The texts in the template are translated when the returned function is called.
 */
export function moves(parts: TemplateStringsArray, ...texts: string[]): Moves {
  return () => String.raw({ raw: parts }, ...texts.map((text) => quotePgnCommentText(translate(text))));
}

/** Stands for an example that nobody has written yet. */
export const NO_EXAMPLE: Example = { fen: '', moves: () => '' };
