import { Logger } from '../foundation/logger.ts';
import { commandArguments } from './notation/comments.ts';
import { type MoveSquares, writeLalg } from './notation/lalg.ts';

const log = new Logger('move');

/** The squares of a mark, as a move. */
export interface MarkMove extends MoveSquares {
  toLALG(): string;
  clone(): MarkMove;
}

/** An arrow on the board, from a move's first square to its second. Neither squares nor colour are validated. */
export interface ArrowAnnotation {
  arrowMove: MarkMove;
  arrowColour: string;
  /** The text that the arrow was read from, as it came from outside. */
  code?: string;
}

/** A square to mark on the board, as a move that stays on it. */
export interface SquareAnnotation {
  squareMove: MarkMove;
  squareColour: string;
  code?: string;
}

type Stored<T, K extends keyof T> = Omit<T, K> & Record<K, unknown>;
type StoredArrow = Stored<ArrowAnnotation, 'arrowMove'>;
type StoredSquare = Stored<SquareAnnotation, 'squareMove'>;

/** Arrows and marked squares as they are stored, with their squares as long algebraic text. */
export interface BoardAnnotationsJson {
  preArrows?: StoredArrow[];
  preSquares?: StoredSquare[];
  postArrows?: StoredArrow[];
  postSquares?: StoredSquare[];
}

/** What is drawn before a move and after it. */
export interface Marks {
  preArrows?: ArrowAnnotation[] | undefined;
  preSquares?: SquareAnnotation[] | undefined;
  postArrows?: ArrowAnnotation[] | undefined;
  postSquares?: SquareAnnotation[] | undefined;
}

/** Makes the move of a mark from its long algebraic text. */
export type MoveMaker = (lalg: string) => MarkMove;

/** The letter by which comments name a colour. */
export const arrowSquareColours: ReadonlyMap<string, string> = new Map([
  ['red', 'R'],
  ['#f00', 'R'],
  ['green', 'G'],
  ['#0f0', 'G'],
  ['blue', 'B'],
  ['#00f', 'B'],
  ['yellow', 'Y'],
  ['#ff0', 'Y'],
]);

const COLOURS: Record<string, string> = { B: '#00f', G: '#0f0', Y: '#ff0' };
const SIDES = ['pre', 'post'] as const;

/** The arrows of all "cal" commands in a text. */
export function readArrows(text: string, makeMove: MoveMaker): ArrowAnnotation[] {
  return readItems(text, 'cal', 4).map(({ squares, colour, code }) => ({
    arrowMove: makeMove(squares),
    arrowColour: colour,
    code,
  }));
}

/** The marked squares of all "csl" commands in a text. */
export function readSquares(text: string, makeMove: MoveMaker): SquareAnnotation[] {
  return readItems(text, 'csl', 2).map(({ squares, colour, code }) => ({
    squareMove: makeMove(squares + squares),
    squareColour: colour,
    code,
  }));
}

/** Items such as "Ge2e4" or "#00ff00e2e4": a colour, then `length` characters of squares. */
function readItems(text: string, command: string, length: number) {
  if (!text.includes(`[%${command}`)) return [];
  return commandArguments(text, command)
    .flatMap((argument) => argument.split(','))
    .flatMap((item) => {
      const code = item.trim().replace(/^\\/, '');
      const [colour = ''] = /^(?:#[\da-f]{6}|[^#])/i.exec(code) ?? [];
      if (!colour || code.length !== colour.length + length) return [];
      return { squares: code.slice(-length), colour: colour.length > 1 ? colour : (COLOURS[colour] ?? '#f00'), code };
    });
}

/** An arrow as an item of a command: "Ge2e4". */
export function outputArrowComment({ arrowMove, arrowColour }: ArrowAnnotation): string {
  return (arrowSquareColours.get(arrowColour) ?? arrowColour) + arrowMove.toLALG().slice(0, 4);
}

/** A marked square as an item of a command: "Rd4". */
export function outputSquareComment({ squareMove, squareColour }: SquareAnnotation): string {
  return (arrowSquareColours.get(squareColour) ?? squareColour) + squareMove.toLALG().slice(0, 2);
}

const command = (name: string, items: string[] = []) => (items.length ? `[%${name} ${items.join(',')}]` : '');

/** Arrows and marked squares as commands; the empty text when there are none. */
export function marksCommands(arrows?: ArrowAnnotation[], squares?: SquareAnnotation[]): string {
  return command('cal', arrows?.map(outputArrowComment)) + command('csl', squares?.map(outputSquareComment));
}

/** Marked squares and then arrows as commands, each item as it was read. */
export function marksCodes(marks: Marks, onlyPre: boolean): string {
  const sides = onlyPre ? SIDES.slice(0, 1) : SIDES;
  const codes = (kind: 'Arrows' | 'Squares') =>
    sides.flatMap((side) => marks[`${side}${kind}`]?.map(({ code = '' }) => code) ?? []);
  return command('csl', codes('Squares')) + command('cal', codes('Arrows'));
}

type MarksWith<M> = {
  [Key in `${(typeof SIDES)[number]}Arrows`]?: (StoredArrow & { arrowMove: M })[] | undefined;
} & { [Key in `${(typeof SIDES)[number]}Squares`]?: (StoredSquare & { squareMove: M })[] | undefined };

/** Copies the lists that are not empty, with each mark's move passed through `convert`. Changes `target`. */
export function copyMarks<From, To>(source: MarksWith<From>, target: MarksWith<To>, convert: (move: From) => To): void {
  const arrows = (list: (StoredArrow & { arrowMove: From })[]) =>
    list.map((arrow) => ({ ...arrow, arrowMove: convert(arrow.arrowMove) }));
  const squares = (list: (StoredSquare & { squareMove: From })[]) =>
    list.map((square) => ({ ...square, squareMove: convert(square.squareMove) }));
  if (source.preArrows?.length) target.preArrows = arrows(source.preArrows);
  if (source.preSquares?.length) target.preSquares = squares(source.preSquares);
  if (source.postArrows?.length) target.postArrows = arrows(source.postArrows);
  if (source.postSquares?.length) target.postSquares = squares(source.postSquares);
}

/** The squares of a stored mark, which holds a text, or a whole move as older versions stored it. */
export function storedLalg(stored: unknown): string {
  if (typeof stored === 'string') return stored;
  const move = (stored ?? {}) as MoveSquares & { lalg?: string };
  if (typeof move.lalg === 'string') return move.lalg;
  if (typeof move.fromColumn !== 'number') log.error(stored, 'a stored mark names no squares');
  return writeLalg(move);
}
