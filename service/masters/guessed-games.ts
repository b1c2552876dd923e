import { BoardState, INITIAL_FEN } from '../../src/chess/board-state.ts';
import { BLACK, WHITE } from '../../src/chess/piece.ts';
import type { Engines } from '../engine/engine.ts';
import { MAX_LEGAL_MOVES, play } from '../input/positions.ts';
import type { List } from '../storage/list.ts';
import type { Store } from '../storage/store.ts';
import { untracked } from '../storage/tracking.ts';
import type { Attempts } from './attempts.ts';
import { type MasterGame, readMasterGames } from './master-games.ts';
import { countOpeningMoves } from './opening-book.ts';
import { estimateRating, type JudgedMove, readJudged, writeJudged } from './verdicts.ts';

/** A position in a game where the player guesses. */
export interface Moment {
  /** How many moves of both sides come before it. */
  ply: number;
  fen: string;
  /** The master's move. */
  master: JudgedMove;
  /** All legal moves, the best first. */
  judged: JudgedMove[];
  /** The position's rating before anybody has tried it. */
  firstRating: number;
}

/** A game, prepared for guessing. */
export interface GuessedGame extends MasterGame {
  id: number;
  /** The game's id among all games that the service can show, including those that problems come from. */
  sourceId: number;
  /** Empty until an engine has judged the game. */
  moments: Moment[];
  /** How many moves of both sides are known from openings. At least one guess comes after them. */
  openingLength: number;
}

/** Above the ids of the games that problems come from. */
const FIRST_SOURCE = 100_000;
/** The ids of the games in books are higher. */
const LAST_OF_MASTERS = 1_000_000;

/** How deep an engine looks at the games in books. */
const JUDGED_PLIES = 12;
/** How many moves of a game are judged at a time. This takes about two seconds. */
const MOVES_AT_A_TIME = 6;

/** The games whose moves can be guessed: the masters', and those in the books that users write. */
export class GuessedGames {
  /** All masters' games so far, in the order of their ids. So a game keeps its id when the data file changes. */
  private readonly _known: List<string>;
  private readonly _read: () => readonly MasterGame[];
  private _all: GuessedGame[] | undefined;
  /** By id. The verdicts on each game are in a list of its own, because they are long. */
  private readonly _ofAuthors: Record<string, MasterGame>;
  private readonly _ids: { last: number };
  private readonly _store: Store;
  private readonly _attempts: Attempts;

  constructor(store: Store, attempts: Attempts, games?: readonly MasterGame[]) {
    this._attempts = attempts;
    this._store = store;
    this._known = store.list('masters-known');
    this._read = games ? () => games : readMasterGames;
    this._ofAuthors = store.records('authors-games');
    this._ids = store.record('authors-games', { last: LAST_OF_MASTERS });
  }

  /** The masters' games. Read at the first request, because there is much to read. */
  get all(): readonly GuessedGame[] {
    this._all ??= this._read().map((game) => prepare(game, this._idOf(game)));
    return this._all;
  }

  find(id: unknown): GuessedGame | undefined {
    const game = untracked(this._ofAuthors)[Number(id)];
    if (!game) return this.all.find((each) => each.id === Number(id));
    const judged = game.depth === 0 ? [] : [...this._store.list<string>(verdictsOn(Number(id)))];
    return prepare({ ...game, judged }, Number(id));
  }

  /** Finds a game by its `sourceId`. */
  findSource(id: unknown): GuessedGame | undefined {
    return this.find(Number(id) - FIRST_SOURCE);
  }

  /** Adds a game from a book, unless it is a master's, or one of those with the ids `known`. Returns its id. */
  add(game: MasterGame, known: readonly (number | undefined)[]): number {
    const isSame = (other?: Pick<MasterGame, 'moves' | 'colour' | 'fen'>) =>
      other?.moves === game.moves && other.colour === game.colour && other.fen === game.fen;
    const master = this.all.find(isSame);
    if (master) return master.id;
    const stored = untracked(this._ofAuthors);
    const id = known.find((each = 0) => isSame(stored[each])) ?? ++this._ids.last;
    this._ofAuthors[id] = { ...game, depth: stored[id]?.depth ?? 0 };
    return id;
  }

  isUnjudged(id: number): boolean {
    return untracked(this._ofAuthors)[id]?.depth === 0;
  }

  /**
   * Has an engine judge the next moves of a game from a book, unless all are judged. Rejects if it didn't get to a move
   * that was played. Don't call it again before that.
   */
  async judge(id: number, engines: Engines): Promise<void> {
    const game = untracked(this._ofAuthors)[id];
    if (game?.depth !== 0) return;
    const all = placesToGuess(game);
    const { length: done } = this._store.list(verdictsOn(id));
    const places = all.slice(done, done + MOVES_AT_A_TIME);
    const positions = places.map(({ fen }) => new BoardState(fen));
    const how = { depth: JUDGED_PLIES, lines: MAX_LEGAL_MOVES };
    const { analysis, difficulty } = await engines.judge(positions, game, new AbortController().signal, how);
    const isComplete = places.every(({ move }, i) => difficulty[i]?.[move]);
    if (!isComplete) throw new Error('The engine needs more time for this game.');
    this._store.change(() => {
      const judged = this._ofAuthors[id];
      if (!judged) return; // its book was deleted meanwhile
      const verdicts = this._store.list<string>(verdictsOn(id));
      for (const [i, opinions] of difficulty.entries()) verdicts.push(writeJudged(opinions, analysis[i]?.evals ?? []));
      if (verdicts.length === all.length) judged.depth = JUDGED_PLIES;
    });
  }

  /** Deletes the games of a book. With `current`, only those that it no longer has, and that nobody is guessing now. */
  remove(bookId: number, current?: readonly number[]): void {
    const kept = new Set(current && [...current, ...this._attempts.latestGames()]);
    for (const [id, game] of Object.entries(untracked(this._ofAuthors))) {
      if (game.bookId !== bookId || kept.has(Number(id))) continue;
      delete this._ofAuthors[id];
      this._store.deleteList(verdictsOn(id));
    }
  }

  private _idOf({ colour, moves }: MasterGame): number {
    const key = `${colour} ${moves}`;
    const place = this._known.indexOf(key);
    return place < 0 ? this._known.push(key) : place + 1;
  }
}

/** The name of the list with an engine's verdicts on a game from a book. */
const verdictsOn = (id: number | string) => `verdicts on ${id}`;

/** The positions in which the player guesses, with the moves that were played there. */
function placesToGuess({ moves, colour, fen = INITIAL_FEN }: Pick<MasterGame, 'moves' | 'colour' | 'fen'>) {
  const state = new BoardState(fen);
  const side = colour === 'w' ? WHITE : BLACK;
  return moves.split(' ').flatMap((move, ply) => {
    const place = state.toMove === side ? [{ ply, fen: state.toFen(), move }] : [];
    play(state, move);
    return place;
  });
}

function prepare(game: MasterGame, id: number): GuessedGame {
  const moments = placesToGuess(game).flatMap(({ ply, fen, move }, i): Moment[] => {
    const text = game.judged[i];
    if (!text) return [];
    const judged = readJudged(text, game.depth);
    const master = judged.find((each) => each.move === move);
    if (!master) throw new Error(`${game.white} - ${game.black}: no verdict on ${move}`);
    return [{ ply, fen, master, judged, firstRating: estimateRating(judged, master) }];
  });
  const known = game.fen ? 0 : countOpeningMoves(game.moves.split(' '));
  const openingLength = Math.min(known, moments.at(-1)?.ply ?? 0);
  return { ...game, id, sourceId: FIRST_SOURCE + id, moments, openingLength };
}

/** The moves of a game for the app. After each move to guess, variations hold all legal moves with their verdicts. */
export function writeSolution({ moves, moments, fen }: GuessedGame): string {
  const start = fen ? `[SetUp "1"]\n[FEN "${fen}"]\n\n` : '';
  const variations = new Map(moments.map(({ ply, judged }) => [ply, judged.map(writeVariation)]));
  return start + [...moves.split(' ').flatMap((move, ply) => [move, ...(variations.get(ply) ?? [])]), '*'].join(' ');
}

function writeVariation({ line, verdict: { isMate, score, depth, markedAsAlt } }: JudgedMove): string {
  return `( { EVAL:${isMate ? 'mate_' : ''}${score} DEPTH:${depth}${markedAsAlt ? ' ALT' : ''} } ${line} )`;
}
