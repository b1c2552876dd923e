/*
 * Moves records kept as JSON files into the database's rows of part, key and text. The state file
 * is parsed whole and the lists line by line, then both are rearranged into one object per part,
 * which is flattened into rows and handed to the database in a single write. The files are renamed
 * only after that write, and a folder without them is left alone.
 */
import { existsSync, readFileSync, renameSync } from 'node:fs';
import { join } from 'node:path';
import type { Medium, Row } from '../store.ts';
import { UnusableData } from './unusable-data.ts';

/** One file held all records; the other the lists, of which only so many bytes counted. */
const STATE = 'state.json';
const LISTS = 'lists.jsonl';

type Fields = Record<string, unknown>;
/** Whatever the part held: it was written by this service. */
// biome-ignore lint/suspicious/noExplicitAny: the records of all features
type Earlier = Record<string, any>;

/** Fills a new database with what its folder holds from before there was one, and puts that aside. */
export function takeOver(folder: string, database: Medium): void {
  const files = [STATE, LISTS].map((name) => join(folder, name)).filter(existsSync);
  if (files.length === 0) return;
  try {
    database.write(readRows(folder));
  } catch (error) {
    // Only text that JSON.parse rejects counts as damage. A failed read or write passes through
    // unchanged, and in both cases the files keep their names.
    if (!(error instanceof SyntaxError)) throw error;
    throw new UnusableData(`${files.join(' or ')} is damaged. Move them away to begin anew.`);
  }
  for (const file of files) renameSync(file, `${file}.old`);
}

function readRows(folder: string): Row[] {
  const { listBytes = 0, ...parts } = JSON.parse(readFileSync(join(folder, STATE), 'utf8')) as Earlier;
  // Cuts the bytes before decoding them, since listBytes counts bytes and a character may take
  // several.
  const lines = listBytes ? readFileSync(join(folder, LISTS)).subarray(0, listBytes).toString().split('\n') : [];
  const lists: Earlier = {};
  // Each line ends with a newline, so the last piece of the split is no line: '["a",1]\n' gives
  // two pieces, the second empty.
  for (const line of lines.slice(0, -1)) {
    const [name, item] = JSON.parse(line);
    lists[name] ??= [];
    lists[name].push(item);
  }
  // A list is an array, so its items get the keys "0", "1" and so on. A part that is undefined
  // gives no rows. The order matters, because the database reads a part in the order of insertion.
  return Object.entries(arrange(parts, lists)).flatMap(([part, records = {}]) =>
    Object.entries(records).map(([key, value]): Row => [part, key, JSON.stringify(value)]),
  );
}

/** The records of each part by their keys, as they are kept today. */
function arrange(parts: Earlier, lists: Earlier): Record<string, Fields | undefined> {
  const { openings = {}, comments = {}, guessing = {}, games = {}, seeks = {}, tactics = {}, endgames = {} } = parts;
  const { 'personal-tags': personal = {}, 'written-books': written = {} } = parts;
  const single = {
    guests: parts.guests,
    comments: comments.last && { last: comments.last },
    'personal-tags': personal.last && { last: personal.last },
    'written-books': written.count && { count: written.count },
    games: games.next && { next: games.next },
    seeks: seeks.next && { next: seeks.next },
  };
  // A book is spread over several parts. Its steps are numbered so that the last one has the
  // book's version: with version 7 and three steps, the keys are 5, 6 and 7.
  const books: Earlier[] = written.books ?? [];
  const same = ['sessions', 'permits', 'password-guesses', 'mails', 'solvers', 'tags', 'stats-views', 'block-lists'];
  // Later entries replace earlier ones of the same name, so a list gives way to a part named below
  // it.
  return {
    single: Object.fromEntries(Object.entries(single).filter(([, record]) => record)),
    ...Object.fromEntries([...same, 'friends', 'player-ratings', 'vacations'].map((name) => [name, parts[name]])),
    ...lists,
    accounts: byId(parts.accounts?.users),
    'tactics-known': tactics.known,
    'tactics-figures': tactics.figures,
    'endgames-known': endgames.known,
    'endgames-figures': endgames.figures,
    'book-tactics': parts['book-tactics']?.tactics,
    comments: byId(comments.all),
    'personal-tags': byId(personal.all),
    'motifs-known': parts.motifs?.known,
    'masters-known': parts.masters?.known,
    'guess-attempts': byId(guessing.attempts),
    'guess-users': guessing.users,
    'guess-positions': guessing.positions,
    students: byKey(parts.students?.bonds, ({ studentId, coachId }) => `${studentId} ${coachId}`),
    shelves: parts.books?.shelves,
    'book-games': parts['book-games']?.games,
    'book-problems': parts['book-problems']?.imports,
    'written-books': byId(books.map(({ text, version, latest, ...book }) => book)),
    'book-texts': Object.fromEntries(books.map(({ id, text, version }) => [id, { text, version }])),
    ...Object.fromEntries(
      books.map(({ id, version, latest = [] }) => [
        `steps of book ${id}`,
        Object.fromEntries(latest.map((step: unknown, i: number) => [version - latest.length + i + 1, step])),
      ]),
    ),
    openings: Object.fromEntries(Object.entries(openings as Earlier).map(([id, { positions, ...own }]) => [id, own])),
    ...Object.fromEntries(
      Object.entries(openings as Earlier).map(([id, { positions }]) => [`positions of ${id}`, positions]),
    ),
    'running-games': games.running,
    'finished-games': byId(games.finished),
    seeks: byId(seeks.seeks),
    'seek-favourites': parts.seekFavourites,
  };
}

/**
 * Missing records give an empty part. Of two records with the same key, the later one stays.
 */
const byKey = (records: Earlier[] = [], keyOf: (record: Earlier) => string): Fields =>
  Object.fromEntries(records.map((record) => [keyOf(record), record]));
const byId = (records?: Earlier[]) => byKey(records, ({ id }) => id);
