import { Logger } from '../../foundation/logger.ts';
import { INITIAL_FEN } from '../board-state.ts';
import { MoveList } from '../move-list.ts';
import { unescapeComment } from '../notation/comments.ts';
import { BLACK, WHITE } from '../piece.ts';
import { beforeCheckSign, isMove, moveError, type ParseMoveOptions, readMove } from './parse-move.ts';
import { gameErrors, PgnError, TooMuchPgn } from './pgn-errors.ts';
import { type HeaderRenderFunction, PgnGame, RESULTS } from './pgn-game.ts';
import { PREFIX_NAGS, splitGlyphs } from './pgn-glyphs.ts';
import { readTag } from './pgn-tags.ts';
import { OTHER_MOVE, readPrintedMove, readPrintedResult } from './printed-moves.ts';
import { TreeBuilder } from './tree-builder.ts';

const log = new Logger('pgn-parser');

/** How much a text may hold. Reading stops at the limit, before the rest takes any memory. */
interface PgnLimits {
  games: number;
  /** Of all games together, with their variations. */
  moves: number;
  movesOfGame: number;
  /** In characters, with tags and comments. */
  lengthOfGame: number;
  /** How deep variations may nest. */
  levels: number;
}

/** How the text of games is understood. */
export interface PgnReaderOptions extends ParseMoveOptions {
  /** The start position of a game without a FEN tag. */
  startFen?: string;
  trimSpaceOnComments?: boolean;
  /** Skips whatever stands before a game's first move or move number. On by default. */
  findHeader?: boolean;
  /** Splits a comment at every "---". */
  hyphensNewline?: boolean;
  /** Refuses comments that follow a variation and that no move follows. */
  errorOnFloatingComments?: boolean;
  /** Skips a move that can't be read. */
  ignoreIllegalMoves?: boolean;
  /** Accepts errors that some programs make: variations without moves, and blanks before a tag's "]". */
  isForgiving?: boolean;
  /** Stops after this many games, so that errors after them do no harm. */
  maxGames?: number;
  /** For text that anybody may have sent. */
  limits?: PgnLimits;
}

const BLANK = ' '.charCodeAt(0);
const LAST_ASCII = 127;
/** White space, seen or unseen, as web pages and messengers write it. \s includes byte-order marks of joined files. */
const OTHER_BLANK = /[\s\u200B-\u200F\u2060]/;
const PERCENT = '%'.charCodeAt(0);
const PARENTHESIS = '('.charCodeAt(0);
const isBlank = (char: number) => char <= BLANK || (char > LAST_ASCII && OTHER_BLANK.test(String.fromCharCode(char)));
const LINE_END = /[\r\n]/g;
const isDigit = (char: number) => char >= 48 && char <= 57;

/** A table that holds 1 at the code of each given character. That is quicker to look up than a string. */
function tableOf(characters: string): Uint8Array {
  const table = new Uint8Array(128);
  for (const character of characters) table[character.charCodeAt(0)] = 1;
  return table;
}
const MOVE_STARTS = 'abcdefghNQRBKO';
const STARTS_MOVE = tableOf(MOVE_STARTS);
const ENDS_HEADER = tableOf(`(.${MOVE_STARTS}`);
const ENDS_MOVE = tableOf('(){}$;*');
const ENDS_NUMBER = tableOf(`(){}$;*[${MOVE_STARTS}`);
/** Three dots as books print them. */
const ELLIPSIS = '…';
const endsToken = (char: number, signs: Uint8Array) => isBlank(char) || signs[char] === 1;

/** The piece that a pawn becomes, as some programs write it: "bxa8(Q)". */
const BRACKETED_PIECE = /^\([QRBN]\)/;
/** Where a book shows a diagram. */
const DIAGRAM = '(D)';

/** Values of the tag "Variant" that mean the usual rules. */
const STANDARD_VARIANT = /^(|\?|-|chess|standard|normal|from position)$/i;

/** Copies a piece of text. Engines keep the whole file in memory as long as a `slice` of it is in use. */
const detached = (piece: string) => ` ${piece}`.slice(1);

/** Reads the games of one text from left to right. It can stop after any token and go on later. */
export class PgnReader {
  /** The games finished so far. */
  readonly games: PgnGame[] = [];

  private readonly _text: string;
  private readonly _options: PgnReaderOptions;
  private readonly _renderHeader: HeaderRenderFunction | undefined;
  /** Whether no "}" is left. Saves searching the rest of the text again at each further "{". */
  private _areBracesOver = false;
  private _at = 0;
  /** The number of the game's first move. A game without one takes it from the game before. */
  private _startMoveNum = 1;
  /** The tags of the game that is being read; undefined between games. */
  private _tags: Map<string, string> | undefined = undefined;
  private readonly _headerComments: string[] = [];
  /** Whether a comment has followed the tags: any further tag then belongs to the next game. */
  private _areTagsClosed = false;
  /** The moves of the game that is being read, once its header has ended. */
  private _tree: TreeBuilder | undefined = undefined;
  private _moveCount = 0;
  /** How many moves may have been read by the end of this game. */
  private _maxMoves = Number.POSITIVE_INFINITY;
  /** The last place in the text that this game may reach. */
  private _lastPlace = Number.POSITIVE_INFINITY;

  constructor(text: string, options: PgnReaderOptions, renderHeader?: HeaderRenderFunction) {
    this._text = text;
    this._options = options;
    this._renderHeader = renderHeader;
  }

  /** Whether the whole text has been read. */
  get isAtEnd(): boolean {
    return this._at >= this._text.length;
  }

  /** The number of moves read so far, variations included. */
  get moveCount(): number {
    return this._moveCount;
  }

  /** The tags of the game that is being read, or that has caused an error. */
  get tags(): ReadonlyMap<string, string> | undefined {
    return this._tags;
  }

  /** Reads up to `tokens` tokens, and returns whether there is nothing more to read. Throws a `PgnError`. */
  read(tokens: number): boolean {
    for (let count = 0; count < tokens; count++) {
      if (this._at > this._lastPlace) throw new TooMuchPgn('too long a game');
      if (this._tree) this._readMoveText(this._tree);
      else if (this._tags) this._readHeader(this._tags);
      else if (this.games.length === this._options.maxGames || this._skipBlanks() === this._text.length) return true;
      else this._beginGame();
    }
    return false;
  }

  private _beginGame(): void {
    const { limits } = this._options;
    this._tags = new Map();
    if (!limits) return;
    if (this.games.length === limits.games) throw new TooMuchPgn('too many games');
    this._maxMoves = Math.min(limits.moves, this._moveCount + limits.movesOfGame);
    this._lastPlace = this._at + limits.lengthOfGame;
  }

  /** Skips white space, and lines that begin with "%": those are meant for other programs. */
  private _skipBlanks(): number {
    const text = this._text;
    let at = this._at;
    while (at < text.length) {
      const char = text.charCodeAt(at);
      if (isBlank(char)) at++;
      else if (char === PERCENT && (at === 0 || /[\r\n]/.test(text[at - 1] as string))) at = this._lineEnd(at);
      else break;
    }
    this._at = at;
    return at;
  }

  /** Old files end their lines with a carriage return alone. */
  private _lineEnd(at: number): number {
    LINE_END.lastIndex = at;
    return LINE_END.exec(this._text)?.index ?? this._text.length;
  }

  private _digitsEnd(start: number): number {
    let at = start;
    while (at < this._text.length && isDigit(this._text.charCodeAt(at))) at++;
    return at;
  }

  private _resultAt(at: number): string | undefined {
    const text = this._text;
    if (text[at] !== '*' && text[at + 1] !== '-' && text[at + 1] !== '/') return undefined;
    return RESULTS.find((result) => text.startsWith(result, at));
  }

  /** Reads one tag, comment or other character before a game's moves. */
  private _readHeader(tags: Map<string, string>): void {
    const text = this._text;
    const { findHeader = true } = this._options;
    const at = findHeader ? this._skipBlanks() : this._at;
    const char = text[at];
    if (char === '[' && !this._areTagsClosed) {
      const { name, value, end } = readTag(text, at, this._options.isForgiving);
      tags.set(detached(name), detached(value));
      this._at = end;
    } else if (!findHeader || !char || char === '[' || ENDS_HEADER[text.charCodeAt(at)] || this._resultAt(at)) {
      this._beginMoves(tags);
    } else if (char === '{' || char === ';') {
      if (!this._readComment(this._headerComments)) throw new PgnError(gameErrors.unclosedFirstComment());
      this._areTagsClosed = tags.size > 0;
    } else if (isDigit(text.charCodeAt(at))) {
      this._at = this._digitsEnd(at);
      if (text[this._at] === '.') this._startMoveNum = Number(text.slice(at, this._at));
    } else if (OTHER_MOVE.test(text.slice(at, at + 5))) this._beginMoves(tags);
    else this._at++;
  }

  private _beginMoves(tags: Map<string, string>): void {
    const { startFen = INITIAL_FEN, parseLalg, dontValidateLalg } = this._options;
    const fen = tags.get('FEN') || startFen;
    const list = MoveList.fromFen(fen);
    if (!list) this._refuse(gameErrors.fen(fen));
    this._tree = new TreeBuilder(list, !(parseLalg && dontValidateLalg));
    if (this._headerComments.length > 0) this._tree.comments = this._headerComments.splice(0);
    this._areTagsClosed = false;
  }

  /** Adds the comment that begins here, in braces or after a ";", to a list. False if it is never closed. */
  private _readComment(comments: string[]): boolean {
    const start = this._at;
    const isBraced = this._text[start] === '{';
    if (isBraced && this._areBracesOver) return false;
    const end = isBraced ? this._text.indexOf('}', start) : this._lineEnd(start);
    if (end < 0) {
      this._areBracesOver = true;
      return false;
    }
    const text = detached(this._text.slice(start + 1, end));
    const { hyphensNewline, trimSpaceOnComments } = this._options;
    for (const piece of hyphensNewline ? text.split('---') : [text]) {
      comments.push(unescapeComment(piece, trimSpaceOnComments));
    }
    this._at = isBraced ? end + 1 : end;
    return true;
  }

  private _readWaitingComment(tree: TreeBuilder): boolean {
    const comments = tree.comments ?? [];
    const isRead = this._readComment(comments);
    if (isRead) tree.comments = comments;
    return isRead;
  }

  /** Reads one token among a game's moves. */
  private _readMoveText(tree: TreeBuilder): void {
    const at = this._skipBlanks();
    if (at === this._text.length) {
      this._endGame(tree, '*');
      return;
    }
    // Nearly every token is a move or its number, so these are tested first.
    const char = this._text.charCodeAt(at);
    if (STARTS_MOVE[char]) this._readMove(tree, at);
    else if (isDigit(char)) this._readNumber(tree, at);
    else this._readSign(tree, at);
  }

  private _readSign(tree: TreeBuilder, at: number): void {
    switch (this._text[at]) {
      case '.':
      case ELLIPSIS:
        this._readDots(tree, at);
        break;
      case '{':
      case ';':
        if (!this._readWaitingComment(tree)) this._passOver();
        break;
      case '}':
        this._passOver();
        break;
      case '(':
        this._openVariation(tree);
        break;
      case ')':
        this._closeVariation(tree);
        break;
      case '$':
        this._readNag(tree, at);
        break;
      case '[':
        this._endGame(tree, '*');
        break;
      case '*':
        this._readResult(tree, '*', at + 1);
        break;
      default:
        this._readMove(tree, at);
    }
  }

  private _passOver(): void {
    log.info('a brace without its partner is passed over');
    this._at++;
  }

  private _readDots(tree: TreeBuilder, start: number): void {
    const text = this._text;
    let end = start;
    while (text[end] === '.' || text[end] === ELLIPSIS) end++;
    tree.side = end - start === 1 && text[start] === '.' ? WHITE : BLACK;
    this._at = end;
  }

  /** Digits begin a move number, a result, or castling as "0-0". */
  private _readNumber(tree: TreeBuilder, start: number): void {
    const end = this._digitsEnd(start);
    const next = this._text[end];
    // Reading the dots in the same step saves a quarter of all steps.
    if (next === '.' || next === ELLIPSIS) {
      this._readDots(tree, end);
      return;
    }
    if (next === undefined || endsToken(this._text.charCodeAt(end), ENDS_NUMBER)) {
      this._at = end;
      return;
    }
    const result = this._resultAt(start);
    if (result) this._readResult(tree, result, start + result.length);
    else this._readMove(tree, start);
  }

  private _readNag(tree: TreeBuilder, start: number): void {
    this._at = this._digitsEnd(start + 1);
    const nag = Number(this._text.slice(start + 1, this._at));
    if (nag > 0 && Number.isSafeInteger(nag)) tree.last?.addNag(nag);
  }

  private _moveEnd(start: number): number {
    let end = start;
    while (end < this._text.length && !endsToken(this._text.charCodeAt(end), ENDS_MOVE)) end++;
    return end;
  }

  private _readMove(tree: TreeBuilder, start: number): void {
    const text = this._text;
    let end = this._moveEnd(start + 1);
    if (text.charCodeAt(end) === PARENTHESIS && BRACKETED_PIECE.test(text.slice(end, end + 3))) {
      end = this._moveEnd(end + 3);
    }
    this._at = end;
    let moveEnd = end;
    let nags: number[] | undefined;
    // Most moves end with the rank of their target, and perhaps a check sign. Only the others can have glyphs.
    if (!isDigit(text.charCodeAt(beforeCheckSign(text, start, end) - 1)) || text[start + 1] === '.') {
      const token = text.slice(start, end);
      const prefixNag = PREFIX_NAGS.get(token);
      if (prefixNag) tree.addPrefixNag(prefixNag);
      if (prefixNag || /^e\.?p\b/.test(token)) return;
      const glyphs = splitGlyphs(token, this._options.parseLalg ?? false);
      if (glyphs.length === 0) {
        for (const nag of glyphs.nags) tree.last?.addNag(nag);
        return;
      }
      moveEnd = start + glyphs.length;
      if (glyphs.nags.length > 0) nags = glyphs.nags;
    }
    let code = readMove(text, start, moveEnd, tree.position, this._options);
    if (!isMove(code)) {
      const isSetUp = !tree.list.isFromInitialPosition();
      code = readPrintedMove(text.slice(start, moveEnd), tree.position, isSetUp, this._options);
    }
    if (isMove(code)) {
      if (++this._moveCount > this._maxMoves) throw new TooMuchPgn('too many moves');
      tree.addMove(code, nags);
    } else if (!this._readPrinted(tree, start, end) && !this._options.ignoreIllegalMoves) {
      const reason = moveError(code, text.slice(start, moveEnd), tree.position);
      this._refuse(gameErrors.move(text.slice(start, end), reason, text, end));
    }
  }

  /** Reads a result as it is printed, and skips signs that aren't a move. False for anything else. */
  private _readPrinted(tree: TreeBuilder, start: number, end: number): boolean {
    const token = this._text.slice(start, end);
    const result = readPrintedResult(token);
    if (result) this._readResult(tree, result, end);
    return result !== undefined || !/[\p{L}\p{N}]/u.test(token);
  }

  /** Throws an error. In a chess variant, the error names the variant, whose rules explain the impossible move. */
  private _refuse(reason: string): never {
    const variant = this._tags?.get('Variant') ?? '';
    throw new PgnError(STANDARD_VARIANT.test(variant) ? reason : gameErrors.variant(variant));
  }

  private _openVariation(tree: TreeBuilder): void {
    if (this._text.startsWith(DIAGRAM, this._at)) {
      this._at += DIAGRAM.length;
      return;
    }
    if (this._hasFloatingComments(tree)) throw new PgnError(gameErrors.floatingBeforeOpen(this._whereIn(tree)));
    if (tree.depth === this._options.limits?.levels) throw new TooMuchPgn('too many levels');
    tree.openVariation();
    this._at++;
  }

  private _closeVariation(tree: TreeBuilder): void {
    if (this._hasFloatingComments(tree)) throw new PgnError(gameErrors.floatingBeforeClose(this._whereIn(tree)));
    if (!this._options.isForgiving && tree.comments && !tree.last) {
      throw new PgnError(gameErrors.commentsWithoutMove(this._whereIn(tree)));
    }
    if (tree.depth === 0) throw new PgnError(gameErrors.closeWithoutOpen(this._whereIn(tree)));
    tree.closeVariation();
    this._at++;
  }

  private _hasFloatingComments(tree: TreeBuilder): boolean {
    return Boolean(this._options.errorOnFloatingComments && tree.isAfterVariation && tree.comments);
  }

  private _whereIn({ comments = [], depth }: TreeBuilder) {
    const PGN = this._text;
    return { COMMENT: comments.join(','), VAR_LEVEL: depth, UPTO: PGN.slice(this._at, this._at + 100), PGN };
  }

  /** Comments right after a result still belong to its game. */
  private _readResult(tree: TreeBuilder, result: string, end: number): void {
    this._at = end;
    for (
      let char = this._text[this._skipBlanks()];
      char === '{' || char === ';';
      char = this._text[this._skipBlanks()]
    ) {
      if (!this._readWaitingComment(tree)) throw new PgnError(gameErrors.unclosedLastComment());
    }
    // A result before a ")" belongs to another game, which the variation quotes.
    if (tree.depth === 0 || this._text[this._at] !== ')') this._endGame(tree, result);
  }

  private _endGame(tree: TreeBuilder, result: string): void {
    const tags = this._tags as Map<string, string>;
    tree.finish();
    tags.set('Result', (tags.get('Result') || result).replace(/\p{Pd}/gu, '-'));
    this.games.push(
      new PgnGame({
        moveList: tree.list,
        startMoveNum: this._startMoveNum,
        result: result === '*' ? tags.get('Result') : result,
        tags,
        moveListHeaderRenderFunction: this._renderHeader,
      }),
    );
    this._tags = this._tree = undefined;
  }
}
