import { BoardState } from '../../chess/board-state.ts';
import { Move } from '../../chess/move.ts';
import type { MoveList } from '../../chess/move-list.ts';
import { PgnParser } from '../../chess/pgn/pgn-parser.ts';
import { type Colour, opponentOf } from '../../chess/piece.ts';
import { compareScores } from '../../chess/quality/compare.ts';
import { Logger } from '../../foundation/logger.ts';
import type { CloudEngine } from './cloud-engine.ts';
import type { SearchParams, SearchRequest } from './commands.ts';
import type { EngineLine } from './uci-line.ts';

/** The part of `CloudEngine` that the analysis uses. */
type SearchingEngine = Pick<CloudEngine, 'requestBestMovePromise'>;
type Search = (request: SearchRequest) => ReturnType<SearchingEngine['requestBestMovePromise']>;

/** Which game to analyse, and how. */
export interface PgnAnalysisOptions {
  pgn?: string;
  /** When this side is to move, more lines are requested until they include all good moves. */
  problemToMove?: Colour;
  /** Each position gets `multipv` lines, with `movetime` seconds for each line. */
  searchParams?: SearchParams;
  engine?: string;
  /** Also evaluate the first moves of the game's own variations. This is the default. */
  analyseVariationHeads?: boolean;
  /** Analyse these variations to their ends. Works only if `analyseVariationHeads` is false. */
  analyseAllVariations?: boolean;
  /** Logged if the engine returns an illegal line. */
  debugData?: unknown;
}

type ScoredLine = Required<Pick<EngineLine, 'pv' | 'score' | 'isMate'>> & EngineLine;

const log = new Logger('cloud-engine');

/** Only a search with exactly this many lines is repeated with more of them. */
const EXTENDABLE_LINES = 5;
const MAX_LINES = 40;

/**
 * Analyses a game position by position, and adds the engine's lines to its tree, as variations with evaluations.
 * Resolves with null if the text doesn't contain exactly one game.
 */
export async function analysePgn(
  engine: SearchingEngine,
  options: PgnAnalysisOptions = {},
  timeoutMs: number | null = null,
  startPly = 0,
): Promise<MoveList | null> {
  const games = await new PgnParser().parsePGNPromise(options.pgn ?? '').catch((error: Error) => {
    log.warn(`no game to analyse: ${error.message}`);
    return [];
  });
  const list = games.length === 1 && games[0]?.moveList;
  if (!list) return null;
  const search: Search = (request) => engine.requestBestMovePromise(request, timeoutMs);
  await new PgnAnalysis(list, options, search).analyseLine(list.getMoveForPly(Math.max(startPly - 1, 0)));
  return list;
}

class PgnAnalysis {
  private readonly _list: MoveList;
  private readonly _options: PgnAnalysisOptions;
  private readonly _ask: Search;
  private readonly _withHeads: boolean;
  private readonly _headsOnly: boolean;
  private _lastRequest: SearchRequest = {};

  constructor(list: MoveList, options: PgnAnalysisOptions, ask: Search) {
    this._list = list;
    this._options = options;
    this._ask = ask;
    this._headsOnly = options.analyseVariationHeads ?? true;
    this._withHeads = this._headsOnly || (options.analyseAllVariations ?? false);
  }

  /** Analyses a line from `first` to its end, or only that move. */
  async analyseLine(first: Move, firstOnly = false): Promise<void> {
    for (let node: Move | undefined = first; node && !node.atEnd; node = node.next) {
      const heads = [...(node.variations ?? [])];
      await this._analyseNode(node, heads);
      if (firstOnly) return;
      if (this._withHeads) for (const head of heads) await this.analyseLine(head, this._headsOnly);
    }
  }

  private async _analyseNode(node: Move, heads: readonly Move[]): Promise<void> {
    const position = new BoardState(node.toFen());
    if (!position.isKingSafe(opponentOf(position.toMove))) return; // after a pass; engines refuse such a position
    let lines = await this._searchUntilAnswered(position);
    if (position.toMove === this._options.problemToMove) lines = await this._extend(lines, position);
    const missing = movesWithoutLine(lines, this._withHeads ? [node, ...heads] : [node]);
    if (missing.length > 0) lines.push(...(await this._search(position, missing.length, missing)));
    for (const line of lines.sort(compareScores)) this._write(line, position, node, heads);
    node.variations?.sort(compareMoves);
  }

  private get _baseLines(): number {
    return this._options.searchParams?.multipv ?? 1;
  }

  private async _searchUntilAnswered(position: BoardState): Promise<ScoredLine[]> {
    for (;;) {
      try {
        return await this._search(position, this._baseLines);
      } catch (error) {
        log.error(error, 'searching again:');
      }
    }
  }

  /** The lines of one search, the best first, up to the first that is missing. */
  private async _search(position: BoardState, count: number, searchmoves?: string[]): Promise<ScoredLine[]> {
    const { engine = 'stockfish', searchParams } = this._options;
    const movetime = searchParams?.movetime && searchParams.movetime * count;
    this._lastRequest = {
      fen: position.toFen(),
      engine,
      searchParams: { ...searchParams, multipv: count, movetime, searchmoves },
    };
    const { lines } = await this._ask(this._lastRequest);
    const found: ScoredLine[] = [];
    for (let line = lines?.[1]; line && found.length < count; line = lines?.[found.length + 1]) {
      found.push(line as ScoredLine);
    }
    return found;
  }

  /** Asks for more and more lines, until the last one is clearly not a good move. */
  private async _extend(lines: ScoredLine[], position: BoardState): Promise<ScoredLine[]> {
    const moves = position.getCandidateMoves().length;
    if (lines.length !== EXTENDABLE_LINES || moves <= EXTENDABLE_LINES) return lines;
    let found = lines;
    let count = this._baseLines;
    while (count < MAX_LINES && isUndecided(found, moves > count)) {
      count *= 2;
      found = await this._search(position, count);
    }
    log.log(`${count} lines for ${moves} moves in ${position.toFen()}`);
    return found;
  }

  /**
   * Stores a line's evaluation in the variation that begins with the same move. If there is none, adds the line as one.
   */
  private _write(line: ScoredLine, position: BoardState, node: Move, heads: readonly Move[]): void {
    const own = heads.filter((head) => head.toLALG() === line.pv[0]);
    for (const head of own) head.eval = line;
    if (own.length > 0) return;
    const [first, ...rest] = line.pv.map((lalg) => Move.createFromLalg(lalg));
    if (!first || !isLegal([first, ...rest], position)) {
      const { debugData = {} } = this._options;
      log.error({ line, command: this._lastRequest, debugData }, 'Got illegal move data, ignoring line');
      return;
    }
    this._list.setCurrentMove(node);
    this._list.insertAsVariation(first).eval = line;
    for (const move of rest) this._list.playMove(move);
  }
}

function movesWithoutLine(lines: readonly ScoredLine[], nodes: readonly Move[]): string[] {
  const moves = new Set(nodes.filter(({ emptyMove }) => !emptyMove).map((node) => node.toLALG()));
  for (const { pv } of lines) moves.delete(pv[0] ?? '');
  return [...moves];
}

/** Whether moves after the last line may be good, too. `hasMore` tells whether there are any. */
function isUndecided(lines: readonly ScoredLine[], hasMore: boolean): boolean {
  const [best, worst] = [lines[0], lines.at(-1)];
  if (!best || !worst) return false;
  if (worst.isMate) return worst.score > 1;
  const isClose = !best.isMate && best.score < 175 && best.score - worst.score < 60;
  return hasMore && (worst.score > 175 || isClose);
}

function isLegal(moves: readonly Move[], start: BoardState): boolean {
  let position = start;
  return moves.every((move) => {
    if (!position.canMove(move)) return false;
    position = position.getStateAfterMove(move);
    return true;
  });
}

/** Sorts the best moves first, and moves without an evaluation last. */
function compareMoves({ eval: a }: Move, { eval: b }: Move): number {
  return a && b ? compareScores(a, b) : Number(!a) - Number(!b);
}
