import { BoardState, INITIAL_FEN } from '../../src/chess/board-state.ts';
import { play } from '../input/positions.ts';
import type { List } from '../storage/list.ts';
import type { Store } from '../storage/store.ts';
import { type MasterGame, readMasterGames } from './master-games.ts';
import { countOpeningMoves } from './opening-book.ts';
import { estimateRating, type JudgedMove, readJudged } from './verdicts.ts';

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

/** A master's game, prepared for guessing. */
export interface GuessedGame extends MasterGame {
  id: number;
  /** The game's id among all games that the service can show, including those that problems come from. */
  sourceId: number;
  moments: Moment[];
  /** How many moves of both sides are known from openings. At least one guess comes after them. */
  openingLength: number;
}

/** Above the ids of the games that problems come from. */
const FIRST_SOURCE = 100_000;

/** The masters' games whose moves can be guessed. */
export class GuessedGames {
  /** All games so far, in the order of their ids. So a game keeps its id when the data file changes. */
  private readonly _known: List<string>;
  private readonly _read: () => readonly MasterGame[];
  private _all: GuessedGame[] | undefined;

  constructor(store: Store, games?: readonly MasterGame[]) {
    this._known = store.list('masters-known');
    this._read = games ? () => games : readMasterGames;
  }

  /** Read at the first request, because there is much to read. */
  get all(): readonly GuessedGame[] {
    this._all ??= this._read().map((game) => prepare(game, this._idOf(game)));
    return this._all;
  }

  find(id: unknown): GuessedGame | undefined {
    return this.all.find((game) => game.id === Number(id));
  }

  /** Finds a game by its `sourceId`. */
  findSource(id: unknown): GuessedGame | undefined {
    return this.find(Number(id) - FIRST_SOURCE);
  }

  private _idOf({ colour, moves }: MasterGame): number {
    const key = `${colour} ${moves}`;
    const place = this._known.indexOf(key);
    return place < 0 ? this._known.push(key) : place + 1;
  }
}

function prepare(game: MasterGame, id: number): GuessedGame {
  const state = new BoardState(INITIAL_FEN);
  const first = game.colour === 'w' ? 0 : 1;
  const moments = game.moves.split(' ').flatMap((move, ply): Moment[] => {
    const fen = state.toFen();
    play(state, move);
    const text = ply % 2 === first ? game.judged[(ply - first) / 2] : undefined;
    if (!text) return [];
    const judged = readJudged(text, game.depth);
    const master = judged.find((each) => each.move === move);
    if (!master) throw new Error(`${game.white} - ${game.black}: no verdict on ${move}`);
    return [{ ply, fen, master, judged, firstRating: estimateRating(judged, master) }];
  });
  const openingLength = Math.min(countOpeningMoves(game.moves.split(' ')), moments.at(-1)?.ply ?? 0);
  return { ...game, id, sourceId: FIRST_SOURCE + id, moments, openingLength };
}

/** The moves of a game for the app. After each move to guess, variations hold all legal moves with their verdicts. */
export function writeSolution({ moves, moments }: GuessedGame): string {
  const variations = new Map(moments.map(({ ply, judged }) => [ply, judged.map(writeVariation)]));
  return [...moves.split(' ').flatMap((move, ply) => [move, ...(variations.get(ply) ?? [])]), '*'].join(' ');
}

function writeVariation({ line, verdict: { isMate, score, depth, markedAsAlt } }: JudgedMove): string {
  return `( { EVAL:${isMate ? 'mate_' : ''}${score} DEPTH:${depth}${markedAsAlt ? ' ALT' : ''} } ${line} )`;
}
