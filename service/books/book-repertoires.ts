import { createHash } from 'node:crypto';
import { isDeepStrictEqual } from 'node:util';
import type { Node } from 'prosemirror-model';
import { Move } from '../../src/chess/move.ts';
import { BLACK, type Colour, WHITE } from '../../src/chess/piece.ts';
import { RepertoireContainer } from '../../src/openings/model/container.ts';
import { ENABLE_ALTERNATIVES, importMoves, KEEP_COMMENTS, planImport } from '../../src/openings/model/game-import.ts';
import type { SentPosition } from '../../src/openings/model/records.ts';
import { Repertoire } from '../../src/openings/model/repertoire.ts';
import { detailsOf } from '../openings/import-records.ts';
import {
  addRepertoire,
  type BookMarks,
  enterMove,
  leaveMoves,
  type PlacedMove,
  type StoredRepertoire,
  type UserRepertoires,
} from '../openings/repertoires.ts';
import { groupBy } from '../stats/figures.ts';
import { untracked } from '../storage/tracking.ts';
import type { Book } from './book.ts';
import { blocksIn, readBlocks } from './book-blocks.ts';

/** The opening moves that a book teaches one side. */
interface Lesson {
  colour: Colour;
  positions: SentPosition[];
}

const NAME = 'book';
const SIDES: readonly Colour[] = [WHITE, BLACK];
const MARKS = ['nags', 'eval', 'banno'] as const;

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

/** Makes or updates a user's repertoires from a book, step by step. What the user has added and learnt stays. */
export function* importRepertoires(own: UserRepertoires, book: Book): Generator<void, object> {
  const text = book.read();
  const lessons = yield* readLessons(text);
  for (const { colour, positions } of lessons) {
    const repertoire = repertoireOf(own, book, colour);
    const taught = yield* enterLesson(own, repertoire, positions);
    yield* leaveMoves(own, repertoire.id, yield* findWithdrawn(own, repertoire, taught));
  }
  if (lessons.length === 0) return { errorResult: 'noGamesFound' };
  const madeFrom = fingerprintOf(text);
  for (const repertoire of own.repertoires) if (repertoire.bookId === book.id) repertoire.madeFrom = madeFrom;
  return { ok: true };
}

/** Enters the moves that a book teaches, step by step, and returns them. Marks that the user has changed stay. */
function* enterLesson(
  own: UserRepertoires,
  { id: repertoireId }: StoredRepertoire,
  positions: readonly SentPosition[],
): Generator<void, PlacedMove[]> {
  const taught: PlacedMove[] = [];
  const hasNotes = knowsBookMoves(own, repertoireId);
  for (const { position: key, moves } of positions) {
    for (const sent of moves) {
      const stored = own.positions[key]?.find(({ lalg }) => lalg === sent.lalg);
      const known = stored?.entries.find((entry) => entry.repertoireId === repertoireId);
      const { ld, ...marks } = detailsOf(sent);
      const [place] = sent.repertoires;
      const entry = {
        repertoireId,
        disabled: known?.disabled ?? place?.disabled ?? false,
        order: known?.order ?? place?.orderNum ?? 0,
        ...((!known || known.fromBook || !hasNotes) && { fromBook: marks }),
      };
      const isFree = (name: keyof BookMarks) => isDeepStrictEqual(stored?.[name], known?.fromBook?.[name]);
      const news = MARKS.filter(isFree).map((name) => [name, marks[name]]);
      const move = enterMove(own, key, sent.lalg, entry, Object.fromEntries(news));
      if (move) taught.push({ key, move });
    }
    yield;
  }
  return taught;
}

/**
 * Whether the service has noted which moves of a repertoire came from its book. Otherwise, as in data of older versions,
 * all that the book still teaches count as its own.
 */
const knowsBookMoves = ({ positions }: UserRepertoires, repertoireId: number) =>
  Object.values(untracked(positions)).some((moves) =>
    moves.some(({ entries }) => entries.some((entry) => entry.repertoireId === repertoireId && entry.fromBook)),
  );

/**
 * Finds the moves of a repertoire that came from its book and have left it, step by step. Omits those that lead to moves
 * or shortcuts of the user.
 */
function* findWithdrawn(
  own: UserRepertoires,
  { id: repertoireId, shortcuts }: StoredRepertoire,
  taught: readonly PlacedMove[],
): Generator<void, Set<number>> {
  const ids = new Set(taught.map(({ move }) => move.id));
  const needed = new Set(Object.keys(shortcuts));
  const withdrawn: { id: number; from: string; to: string }[] = [];
  for (const [from, moves] of Object.entries(untracked(own.positions))) {
    for (const { id, lalg, entries } of moves) {
      const entry = entries.find((each) => each.repertoireId === repertoireId);
      if (!entry || ids.has(id)) continue;
      if (!entry.fromBook) needed.add(from);
      else withdrawn.push({ id, from, to: keyAfter(lalg, from) });
    }
    yield;
  }
  const reached = new Set(taught.map(({ key }) => key));
  const byEnd = groupBy(withdrawn, ({ to }) => to);
  const leaving = new Set(withdrawn.map(({ id }) => id));
  // Goes back from all that the user needs, move by move. The set grows meanwhile.
  for (const key of needed) {
    if (reached.has(key)) continue;
    for (const { id, from } of byEnd.get(key) ?? []) {
      leaving.delete(id);
      needed.add(from);
    }
  }
  return leaving;
}

/** The position key after a move. At the end of a line, none. */
const keyAfter = (lalg: string, key: string) =>
  lalg === Move.END_LALG ? '' : Move.createFromLalg(lalg, key).toAfterMoveKey();

/** Whether the openings of a book have changed since a user's repertoires were made from it. */
export function hasNewOpenings({ repertoires }: UserRepertoires, book: Book): boolean {
  const made = repertoires.filter(({ bookId }) => bookId === book.id);
  if (made.length === 0) return false;
  const present = fingerprintOf(book.read());
  return made.some(({ madeFrom }) => madeFrom !== present);
}

/** A hash of the book's openings. It stays the same when they only move to another place in the book. */
function fingerprintOf(document: Node): string {
  const blocks = blocksIn(document).filter(({ type }) => type.name === 'repertoire_moves');
  const openings = blocks.map(({ attrs, lastChild }) => `${attrs['data-opening-colour']} ${lastChild?.textContent}`);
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
