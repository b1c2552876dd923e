import { Move } from '../../chess/move.ts';
import type { PgnGame } from '../../chess/pgn/pgn-game.ts';
import { PgnParser } from '../../chess/pgn/pgn-parser.ts';
import { Logger } from '../../foundation/logger.ts';
import type { SolutionEval } from './records.ts';

const log = new Logger('guess-the-move');

/** A move with the engine's evaluation. The moves after it are the engine's line. */
export interface JudgedMove {
  move: Move;
  verdict: SolutionEval;
}

const NO_VERDICT: Readonly<SolutionEval> = { isMate: false, score: 0, depth: 10, markedAsAlt: false };

/**
 * The game that is guessed, with the user's place in it. Each move to guess has the engine's lines as variations, the
 * best first. There is one for each legal move, including the master's.
 */
export class Solution {
  readonly game: PgnGame;
  /** The next move of the master game, or its end. */
  next: Move;

  private constructor(game: PgnGame) {
    this.game = game;
    this.next = game.moveList.getFirstMove();
  }

  /** Throws if the text isn't a game, or contains no moves. */
  static read(pgn: string): Solution {
    const game = new PgnParser({ parseLalg: true, dontValidateLalg: true }).parsePGN(pgn).pgnGames[0];
    if (!game || game.moveList.getFirstMove().atEnd) throw new Error('there is no move to guess');
    return new Solution(game);
  }

  /** The number of full moves. */
  get length(): number {
    return Math.round(Move.lineLength(this.game.moveList.getFirstMove()) / 2);
  }

  /** Whether the next move is the last one to guess. */
  get isAtLastGuess(): boolean {
    return !this.next.next?.next?.next;
  }

  toStart(): void {
    this.next = this.game.moveList.getFirstMove();
  }

  /** Steps over the next move, and returns it. At the end, stays there. */
  advance(): Move {
    const move = this.next;
    this.next = move.next ?? move;
    return move;
  }

  /** The positions before each move of the game. */
  fens(): string[] {
    return this.game.moveList.getFenArray();
  }

  /** The engine's best move in the current position. */
  best(): JudgedMove {
    return judged(this.next.variations?.[0] ?? this._unjudged(this.next));
  }

  /** The engine's evaluation of a move in the current position. */
  judge(move: Move): JudgedMove {
    return judged(this.next.findVariationHead(move) ?? this._unjudged(move));
  }

  private _unjudged(move: Move): Move {
    log.error(`the solution holds no verdict on ${move.toLALG()}`);
    const copy = move.clone();
    copy.position = this.next.getBoardState();
    return copy;
  }
}

const judged = (move: Move): JudgedMove => ({ move, verdict: readVerdict(move.preCommentArray?.[0]) });

/** Reads a comment such as "EVAL:mate_-3 DEPTH:24 ALT". */
export function readVerdict(comment = ''): SolutionEval {
  const tokens = comment.trim().split(/\s+/);
  const after = (name: string) => tokens.find((token) => token.startsWith(`${name}:`))?.slice(name.length + 1);
  const value = after('EVAL');
  if (!value) return { ...NO_VERDICT };
  const isMate = value.startsWith('mate');
  const score = Number.parseInt(isMate ? (value.split('_')[1] ?? '') : value, 10);
  const depth = Number.parseInt(after('DEPTH') ?? '', 10);
  return { isMate, score: score || 0, depth: depth || 0, markedAsAlt: tokens.includes('ALT') };
}
