import { Logger } from '../../foundation/logger.ts';
import { INITIAL_FEN } from '../board-state.ts';
import { MoveList } from '../move-list.ts';
import { unescapeComment } from '../notation/comments.ts';
import { NULL_MOVE_TEXT } from '../notation/lalg.ts';
import { BLACK, WHITE } from '../piece.ts';
import { beforeCheckSign, isMove, moveError, type ParseMoveOptions, readMove } from './parse-move.ts';
import { gameErrors, PgnError, TooMuchPgn } from './pgn-errors.ts';
import { type HeaderRenderFunction, PgnGame, RESULTS } from './pgn-game.ts';
import { PREFIX_NAGS, splitGlyphs } from './pgn-glyphs.ts';
import { readTag } from './pgn-tags.ts';
import { TreeBuilder } from './tree-builder.ts';

const log = new Logger('pgn-parser');

/** How much a text may hold. Whatever goes beyond it ends the reading before there is a tree of it. */
export interface PgnLimits {
  games: number;
  /** Those of all games, with their variations. */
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
  /** Passes over whatever stands before a game's first move or its number. On unless switched off. */
  findHeader?: boolean;
  /** Splits a comment at every "---". */
  hyphensNewline?: boolean;
  /** Refuses comments that follow a variation and that no move follows. */
  errorOnFloatingComments?: boolean;
  /** Passes over a move that cannot be read. */
  ignoreIllegalMoves?: boolean;
  /** Takes what some programs write against the rules: variations of words alone, and blanks before a tag's "]". */
  isForgiving?: boolean;
  /** What follows so many games isn't read, so that an error there does no harm. */
  mostGames?: number;
  /** For text that anybody may have sent. */
  limits?: PgnLimits;
}

const BLANK = ' '.charCodeAt(0);
const LAST_ASCII = 127;
/** What web pages and messengers put between words, seen or unseen; files that were joined have byte-order marks. */
const OTHER_BLANK = /[\s\u200B-\u200F\u2060]/;
const PERCENT = '%'.charCodeAt(0);
const PARENTHESIS = '('.charCodeAt(0);
const isBlank = (char: number) => char <= BLANK || (char > LAST_ASCII && OTHER_BLANK.test(String.fromCharCode(char)));
const LINE_END = /[\r\n]/g;
const isDigit = (char: number) => char >= 48 && char <= 57;

/** Marks the given characters in a table by character code, which answers quicker than any comparison of texts. */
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
/** A move that begins with another sign for its man, "Sf3" or "♘f3": passing over that would leave a pawn's move. */
const OTHER_MOVE = /^[\p{L}♔-♟][a-h]?x?[a-h][1-8]/u;

/** The piece that a pawn becomes, as some programs write it: "bxa8(Q)". */
const BRACKETED_PIECE = /^\([QRBN]\)/;
/** Where a book shows a diagram. */
const DIAGRAM = '(D)';

/** A move in the signs of a file. Books, web pages and other programs write "O–O", "♘f3", "exd6e.p." and "a8/Q". */
function asTyped(move: string): string {
  return move
    .replaceAll('–', '-')
    .replace(/[♔-♟]\ufe0e?/g, (man) => 'KQRBNP'.charAt((man.charCodeAt(0) - 0x2654) % 6))
    .replace(/(?:=?\(|\/)([QRBN])\)?/, '=$1')
    .replace(/(?<=\d)e\.?p\.?/, '')
    .replace(/^(?:@@@@|null)$/, NULL_MOVE_TEXT);
}

/** Results as books and web pages print them. */
const PRINTED_RESULTS = new Map([
  ['1–0', '1-0'],
  ['0–1', '0-1'],
  ...['½', '1/2', '½-½', '½–½', '1/2–1/2'].map((draw) => [draw, '1/2-1/2'] as const),
]);

/** Values of the tag "Variant" that mean the usual rules. */
const STANDARD_VARIANT = /^(|\?|-|chess|standard|normal|from position)$/i;

/** A copy of a piece of text. The piece as it was cut out would keep the whole file in memory while its game lives. */
const detached = (piece: string) => ` ${piece}`.slice(1);

/** Reads the games of one text from left to right. It can stop after any token and go on later. */
export class PgnReader {
  /** The games finished so far. */
  readonly games: PgnGame[] = [];

  private readonly _text: string;
  private readonly _options: PgnReaderOptions;
  private readonly _renderHeader: HeaderRenderFunction | undefined;
  /** No "}" is left: each further "{" would else search the whole rest of the text in vain. */
  private _areBracesOver = false;
  private _at = 0;
  /** A game without a move number has that of the game before it. */
  private _startMoveNum = 1;
  /** The tags of the game that is being read; nothing between games. */
  private _tags: Map<string, string> | undefined = undefined;
  private readonly _headerComments: string[] = [];
  /** A comment has followed its tags, so that a further tag is the next game's. */
  private _areTagsClosed = false;
  /** Its moves, once its header has ended. */
  private _tree: TreeBuilder | undefined = undefined;
  private _moveCount = 0;
  /** The game that is being read may bring the count so far. */
  private _mostMoves = Number.POSITIVE_INFINITY;
  /** And this is the last place that it may reach. */
  private _lastPlace = Number.POSITIVE_INFINITY;

  constructor(text: string, options: PgnReaderOptions, renderHeader?: HeaderRenderFunction) {
    this._text = text;
    this._options = options;
    this._renderHeader = renderHeader;
  }

  /** The whole text has been read. */
  get isAtEnd(): boolean {
    return this._at >= this._text.length;
  }

  /** The number of moves read so far, with those of variations. */
  get moveCount(): number {
    return this._moveCount;
  }

  /** What the game that is being read, or can't be, says of itself. */
  get tags(): ReadonlyMap<string, string> | undefined {
    return this._tags;
  }

  /** Reads up to a number of tokens and says whether that was all. Throws a `PgnError` where it is wrong. */
  read(tokens: number): boolean {
    for (let count = 0; count < tokens; count++) {
      if (this._at > this._lastPlace) throw new TooMuchPgn('too long a game');
      if (this._tree) this._readMoveText(this._tree);
      else if (this._tags) this._readHeader(this._tags);
      else if (this.games.length === this._options.mostGames || this._skipBlanks() === this._text.length) return true;
      else this._beginGame();
    }
    return false;
  }

  private _beginGame(): void {
    const { limits } = this._options;
    this._tags = new Map();
    if (!limits) return;
    if (this.games.length === limits.games) throw new TooMuchPgn('too many games');
    this._mostMoves = Math.min(limits.moves, this._moveCount + limits.movesOfGame);
    this._lastPlace = this._at + limits.lengthOfGame;
  }

  /** Passes over white space, and over lines that begin with "%": those are meant for other programs. */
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

  /** Adds the comment that begins here, in braces or after a ";", to a list. False when it is never closed. */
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
    // Nearly every token is a move or its number: those don't wait for the comparisons below.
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
    // Its dots are read in the same step, which saves a quarter of all steps.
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
    // Most moves end with the rank of their target, or that and a check; only the others are searched for glyphs.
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
      const typed = asTyped(text.slice(start, moveEnd));
      code = readMove(typed, 0, typed.length, tree.position, this._options);
    }
    if (isMove(code)) {
      if (++this._moveCount > this._mostMoves) throw new TooMuchPgn('too many moves');
      tree.addMove(code, nags);
    } else if (!this._readPrinted(tree, start, end) && !this._options.ignoreIllegalMoves) {
      const reason = moveError(code, text.slice(start, moveEnd), tree.position);
      this._refuse(gameErrors.move(text.slice(start, end), reason, text, end));
    }
  }

  /** Reads a result as it is printed, and passes over signs that stand for no move. False for all else. */
  private _readPrinted(tree: TreeBuilder, start: number, end: number): boolean {
    const token = this._text.slice(start, end);
    const result = PRINTED_RESULTS.get(token);
    if (result) this._readResult(tree, result, end);
    return result !== undefined || !/[\p{L}\p{N}]/u.test(token);
  }

  /** In a game with rules of its own, those explain every move and position that can't be. */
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
    // Before a ")" it is that of another game, which the variation quotes.
    if (tree.depth === 0 || this._text[this._at] !== ')') this._endGame(tree, result);
  }

  private _endGame(tree: TreeBuilder, result: string): void {
    const tags = this._tags as Map<string, string>;
    tree.finish();
    if (!tags.get('Result')) tags.set('Result', result);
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
