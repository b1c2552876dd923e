import './board-setup-panel.css';
import '../view/chess-board.ts';
import { BoardState, INITIAL_FEN } from '../../chess/board-state.ts';
import type { PgnGame } from '../../chess/pgn/pgn-game.ts';
import { BLACK, Piece, WHITE } from '../../chess/piece.ts';
import { translate } from '../../foundation/i18n/translate.ts';
import { EventDelegator } from '../../foundation/input/delegator.ts';
import { Logger } from '../../foundation/logger.ts';
import { fill } from '../../foundation/markup.ts';
import type { TextFieldElement } from '../../ui/controls/text-field.ts';
import type { DialogElement } from '../../ui/notices/dialog.ts';
import type { Square } from '../contracts.ts';
import { findBoard } from '../find-board.ts';
import type { ChessBoard } from '../view/chess-board.ts';
import { openDetailsDialog } from './details-dialog.ts';
import { openLoadPgnDialog } from './load-pgn-dialog.ts';
import { openSetupDialog } from './setup-dialog.ts';
import { setupMarkup } from './setup-markup.ts';

const log = new Logger('board-setup-panel');
const FEN_INPUT = '.ov-board-setup-fen-output';
const CASTLING_BOX = '.ov-board-setup-castling-buttons input';
/** The pieces of the palettes and the two modes. */
const TOOL = 'input[type="radio"]';

/**
 * Lets the user set up a position, and shows its FEN and what is wrong with it. Begins with `data-start-fen`, or else
 * with the position of the board that `parent-board-id` names. The owner must call `destroy`.
 */
export class BoardSetupPanel extends HTMLElement {
  static readonly createDialog = openSetupDialog;
  private readonly _events = new EventDelegator();
  private _board!: ChessBoard;
  private _parent: ChessBoard | null = null;
  /** What a tap on a square does. */
  private _tool: Piece | 'move' | 'delete' = 'move';
  private _usePositionCallback: ((fen: string) => void) | undefined;
  /** The dialog that this panel has opened last. */
  private _dialog: DialogElement | undefined;

  connectedCallback(): void {
    if (this._board) return;
    const parentId = this.getAttribute('parent-board-id');
    if (parentId) this._parent = findBoard(parentId);
    fill(this, setupMarkup());
    this._board = this._find('chess-board');
    this._board.getMoveTextEntryField().ariaLabel = translate(
      'Enter a square for the chosen piece, e.g. e4, or a move, e.g. e2e4',
    );
    this._listenToBoard();
    this._listenToControls();
    this._show(new BoardState(INITIAL_FEN));
    this._readFen(this._startFen());
  }

  setUsePositionCallback(callback: (fen: string) => void): void {
    this._usePositionCallback = callback;
  }

  /**
   * Passes the position to the parent board and the callback, even if it is illegal. Returns false while the field
   * holds an invalid FEN: the board then shows another position than the user wants.
   */
  usePosition(): boolean {
    if (!this._readField()) return false; // the field may still have the focus, and not have been read
    const fen = this._board.toFen();
    log.log(fen, 'position used');
    this._parent?.initFromFen(fen);
    this._parent?.eventHub.fire('setupBoard', { fen });
    this._usePositionCallback?.(fen);
    return true;
  }

  /** Asks for a game instead of a position. When the user has given one, the setup dialog closes, too. */
  loadPgn(setupDialog: DialogElement, use: (game: PgnGame) => void): void {
    this._dialog?.close();
    this._dialog = openLoadPgnDialog((game) => {
      this._parent?.setFromGame(game);
      this._parent?.moveList?.jumpToBeginning(); // a game comes with its cursor at the end
      use(game);
      setupDialog.close();
    });
  }

  destroy(): void {
    this._dialog?.close();
    this._events.destroy();
    this._board?.destroy();
  }

  /**
   * The position to begin with. If the parent board shows the initial position, begins with an empty board, because the
   * user must want another one.
   */
  private _startFen(): string {
    const parentFen = this._parent?.toFen();
    const inherited = parentFen === INITIAL_FEN ? BoardState.EMPTY_BOARD_FEN : parentFen;
    return this.dataset.startFen || inherited || INITIAL_FEN;
  }

  private _listenToBoard(): void {
    const hub = this._board.eventHub;
    hub.on('squareClicked', (square) => this._squareTapped(square));
    hub.on('pieceMoved', ({ move: { toColumn = -1, toRow = -1 }, piece: { square } }) =>
      this._edit((state) => state.movePieceFromTo(square.column, square.row, toColumn, toRow)),
    );
    hub.on('pieceMovedOffBoard', ({ piece: { square } }) =>
      this._edit((state) => state.clear(square.column, square.row)),
    );
  }

  private _listenToControls(): void {
    const on = (type: string, selector: string, run: (event: never) => void) =>
      this._events.delegate(this, type, selector, run, this);
    on('change', TOOL, this._toolChosen);
    on('change', CASTLING_BOX, this._castlingChanged);
    on('tap', '.ov-setup-clear-board-button', () => this._readFen(BoardState.EMPTY_BOARD_FEN));
    on('tap', '.ov-setup-initial-position-button', () => this._readFen(INITIAL_FEN));
    on('tap', '.ov-setup-flip-board-button', () => this._board.flipBoard());
    on('tap', '.ov-setup-board-details-button', this._openDetails);
    on('focusout', FEN_INPUT, this._readField);
    on('keyup', FEN_INPUT, ({ key }: KeyboardEvent) => key === 'Enter' && this._leaveField());
    // Reads the field first. Board and buttons act before the focus moves, and would overwrite what was typed.
    on('pointerdown', '.ov-board-setup-holder', this._leaveField);
  }

  private _toolChosen({ currentTarget: chosen }: { currentTarget: HTMLInputElement }): void {
    for (const radio of this.querySelectorAll<HTMLInputElement>(TOOL)) radio.checked = radio === chosen;
    const [first, name = ''] = chosen.value.split('-');
    const type = Piece.pieceNameToType(name);
    if (type === -1) this._tool = first === 'delete' ? 'delete' : 'move';
    else this._tool = new Piece(type, first === 'white' ? WHITE : BLACK);
    this._board.pieceMovement?.reset();
  }

  /** Edits a square with the chosen tool. Returns true if the board should take the tap for a move. */
  private _squareTapped({ column, row }: Square): boolean {
    const tool = this._tool;
    if (tool === 'move') return true;
    this._edit((state) => {
      const isGone = tool === 'delete' || state.get(column, row)?.getFenLetter() === tool.getFenLetter();
      if (isGone) state.clear(column, row);
      else state.set(tool, column, row);
    });
    return false;
  }

  private _castlingChanged(): void {
    const [K = false, Q = false, k = false, q = false] = this._castlingBoxes().map((box) => box.checked);
    this._edit((state) =>
      state.setCastlingStatus([
        [K, Q],
        [k, q],
      ]),
    );
  }

  private _openDetails(): void {
    this._dialog?.close();
    this._dialog = openDetailsDialog(this._board.getBoardState(), (write) => this._edit(write));
  }

  private _leaveField(): void {
    this._find(FEN_INPUT).blur();
  }

  /** Reads the typed FEN. If it is unchanged, keeps the board as it is: the user may just be picking up a piece. */
  private _readField(): boolean {
    const text = this._field().value ?? '';
    if (text !== this._board.toFen()) return this._readFen(text);
    this._showFault(this._board.getBoardState().isIllegal());
    return true;
  }

  /**
   * Shows the position of a FEN. If the text is invalid, the board stays as it is, and the field keeps the text to be
   * corrected.
   */
  private _readFen(text: string): boolean {
    const fen = text.trim().replace(/\s+/g, ' ');
    const state = BoardState.isStringFEN(fen) && BoardState.parseFen(fen).state;
    if (state) this._show(state);
    else {
      this._field().value = text;
      this._showFault(translate('This text is not a FEN'));
    }
    return Boolean(state);
  }

  private _edit(change: (state: BoardState) => void): void {
    const state = this._board.getBoardState();
    change(state);
    this._show(state);
  }

  private _show(state: BoardState): void {
    this._board.initFromBoardState(state);
    this._field().value = state.toFen();
    const rights = state.getCastlingStatus().flat();
    for (const [i, box] of this._castlingBoxes().entries()) box.checked = rights[i] ?? false;
    this._showFault(state.isIllegal());
  }

  private _showFault(fault: string | false): void {
    const line = this._find('.ov-setup-illegal-board-error');
    const text = fault || '\u00a0';
    if (line.textContent !== text) line.textContent = text; // else a screen reader would repeat it after every change
    this._find(FEN_INPUT).ariaInvalid = String(Boolean(fault));
  }

  private _castlingBoxes(): HTMLInputElement[] {
    return [...this.querySelectorAll<HTMLInputElement>(CASTLING_BOX)];
  }

  private _field(): TextFieldElement {
    return this._find('.ov-board-setup-fen-field');
  }

  private _find<Kind extends HTMLElement>(selector: string): Kind {
    return this.querySelector(selector) as Kind;
  }
}
customElements.define('board-setup-panel', BoardSetupPanel);
