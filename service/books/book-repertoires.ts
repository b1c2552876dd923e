import { createHash } from 'node:crypto';
import type { Node } from 'prosemirror-model';
import { isBlock } from '../../src/books/document/block-kinds.ts';
import { BLACK, type Colour, WHITE } from '../../src/chess/piece.ts';
import { RepertoireContainer } from '../../src/openings/model/container.ts';
import { ENABLE_ALTERNATIVES, importMoves, KEEP_COMMENTS, planImport } from '../../src/openings/model/game-import.ts';
import type { SentPosition } from '../../src/openings/model/records.ts';
import { Repertoire } from '../../src/openings/model/repertoire.ts';
import { enterPositions } from '../openings/import-records.ts';
import { addRepertoire, leaveMoves, type StoredRepertoire, type UserRepertoires } from '../openings/repertoires.ts';
import { untracked } from '../storage/tracking.ts';
import type { Book } from './book.ts';
import { readBlocks } from './book-blocks.ts';

/** The opening moves that a book teaches one side. */
interface Lesson {
  colour: Colour;
  positions: SentPosition[];
}

const NAME = 'book';
const SIDES: readonly Colour[] = [WHITE, BLACK];

/** Reads the openings that a book teaches, step by step. */
function* readLessons(document: Node): Generator<void, Lesson[]> {
  const lines = (yield* readBlocks(document)).filter(({ kind }) => kind === 'repertoire_moves');
  const lessons: Lesson[] = [];
  for (const colour of SIDES) {
    const games = lines.flatMap(({ game, attributes }) =>
      game && (attributes['data-opening-colour'] === 'black') === (colour === BLACK) ? game : [],
    );
    if (games.length === 0) continue;
    const repertoire = new Repertoire({ container: new RepertoireContainer(), name: NAME, ourColour: colour });
    yield* importMoves(repertoire, yield* planImport(games, colour, KEEP_COMMENTS, ENABLE_ALTERNATIVES), KEEP_COMMENTS);
    repertoire.resetOpeningTreeData();
    const positions: SentPosition[] = [];
    for (const node of repertoire.getPositionsAsArray()) {
      const { position, moves } = node.cloneWithMoveArray(repertoire);
      positions.push({ position, moves: moves.map((move) => move.toJSON()) });
      yield;
    }
    lessons.push({ colour, positions });
  }
  return lessons;
}

/** Makes or updates a user's repertoires from a book, step by step. What the user has learnt of their moves stays. */
export function* importRepertoires(own: UserRepertoires, book: Book): Generator<void, object> {
  const text = book.read();
  const lessons = yield* readLessons(text);
  for (const { colour, positions } of lessons) {
    const { id } = repertoireOf(own, book, colour);
    const kept = new Set((yield* enterPositions(own, { id, name: NAME }, positions)).map(({ moveId }) => moveId));
    const all = Object.values(untracked(own.positions)).flatMap((moves) => moves.map((move) => move.id));
    yield* leaveMoves(own, id, new Set(all.filter((move) => !kept.has(move))));
  }
  if (lessons.length === 0) return { errorResult: 'noGamesFound' };
  const madeFrom = fingerprintOf(text);
  for (const repertoire of own.repertoires) if (repertoire.bookId === book.id) repertoire.madeFrom = madeFrom;
  return { ok: true };
}

/** Whether the openings of a book have changed since a user's repertoires were made from it. */
export function hasNewOpenings({ repertoires }: UserRepertoires, book: Book): boolean {
  const made = repertoires.filter(({ bookId }) => bookId === book.id);
  if (made.length === 0) return false;
  const present = fingerprintOf(book.read());
  return made.some(({ madeFrom }) => madeFrom !== present);
}

/** A hash of the book's openings. It stays the same when they only move to another place in the book. */
function fingerprintOf(document: Node): string {
  const openings: string[] = [];
  document.descendants(({ type, attrs, lastChild }) => {
    if (type.name === 'repertoire_moves') openings.push(`${attrs['data-opening-colour']} ${lastChild?.textContent}`);
    return !isBlock(type.name);
  });
  return createHash('sha256').update(openings.sort().join('\n')).digest('hex');
}

function repertoireOf(own: UserRepertoires, { id, settings }: Book, colour: Colour): StoredRepertoire {
  const known = own.repertoires.find((each) => each.bookId === id && each.colour === colour);
  if (known) return known;
  const { title = '' } = settings;
  // The app tells repertoires apart by their names.
  const taken = new Set(own.repertoires.map((each) => each.name));
  let name = title;
  for (let i = 2; taken.has(name); i++) name = `${title} (${i})`;
  const repertoire = addRepertoire(own, { name, colour });
  repertoire.bookId = id;
  return repertoire;
}
