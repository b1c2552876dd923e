import type { ChessBoard } from '../../../board/view/chess-board.ts';
import type { BoardState } from '../../../chess/board-state.ts';
import type { Move } from '../../../chess/move.ts';
import type { EngineLine } from '../../engine/uci-line.ts';
import { type ArrowType, clearEngineArrows, drawEngineArrows } from './engine-arrows.ts';
import { describeEnd } from './game-end.ts';
import { previewMoves } from './line-preview.ts';
import { LineRenderer, type ShownLine } from './line-renderer.ts';
import { LineRows } from './line-rows.ts';

/** The place of a line's position in the game on the board. */
export interface LinePlace {
  /** The move that leads to the position. */
  after?: Move | undefined;
  /** The next move of the game. */
  next?: Move | undefined;
}

/** The lines of the current search: as rows, and the first moves of the best line as arrows on the board. */
export class LineView {
  readonly renderer = new LineRenderer();
  readonly rows: LineRows;
  board: ChessBoard | undefined;
  /** Whether a small board shows the position of a move on which the mouse or a finger rests. */
  hasPreview = false;
  private _game: Move | undefined;
  private _arrowType: ArrowType = 'two-moves';
  /** The lines in the rows, by the numbers of the rows. */
  private readonly _shown = new Map<number, { line: ShownLine; place: LinePlace }>();

  /** Draws until `life` ends. */
  constructor(area: HTMLElement, life: AbortSignal) {
    this.rows = new LineRows(area, life);
    previewMoves(area, this, life);
  }

  set arrowType(type: ArrowType) {
    if (type === 'none') this.clearArrows();
    this._arrowType = type;
  }

  /**
   * Prepares the rows for a search, and shows that its lines are pending. `moves` is the number of legal moves, if
   * known: there can't be more lines.
   */
  begin(count: number, moves?: number): void {
    this._shown.clear();
    this._game = this._gameOnBoard();
    this._takeNotation();
    this.rows.begin(count, moves);
    this.rows.showWaiting();
  }

  show(line: EngineLine, place: LinePlace = {}): void {
    const row = line.multiPv ?? 1;
    this.rows.show(row, () => {
      const markup = this.renderer.render(line, place.next);
      this._shown.set(row, { line, place });
      if (row === 1) this.drawArrows();
      return markup;
    });
  }

  /** The line in a row, and its place in the game. */
  at(row: number): { line: ShownLine; place: LinePlace } | undefined {
    return this._shown.get(row);
  }

  /** Draws the arrows of the best line again, because each change on the board removes them. */
  drawArrows(): void {
    const best = this._shown.get(1);
    if (best && this.board) drawEngineArrows(this.board, best.line.pv ?? [], this._arrowType);
  }

  clearArrows(): void {
    if (this.board && this._arrowType !== 'none') clearEngineArrows(this.board);
  }

  /** Shows how the game has ended, instead of lines. */
  showEnd(position: BoardState): void {
    this._shown.clear();
    this.rows.begin(1, 0);
    this.rows.showText('ov-no-moves-output', describeEnd(position));
  }

  /** Shows a text instead of the first line. */
  showNotice(text: string): void {
    this._shown.delete(1);
    this.rows.showText('ov-analysis-quota-msg', text);
  }

  /** Shows `count` empty rows, before the first search. */
  showEmpty(count: number): void {
    this.rows.begin(count, 0);
    this.clear();
  }

  clear(): void {
    this._shown.clear();
    this.rows.clear();
  }

  /** Removes the lines if another game is on the board, unless they belong to the position that it shows. */
  leaveOldGame(): void {
    const game = this._gameOnBoard();
    if (game === this._game) return;
    this._game = game;
    if (this._shown.size > 0 && this._shown.get(1)?.line.fen !== this.board?.toFen()) this.clear();
  }

  private _takeNotation(): void {
    const options = this.board?.getMoveListDisplay()?.getOptions();
    if (options) this.renderer.setOptions(options);
  }

  /** The start of the game on the board. It is a different object for each game. */
  private _gameOnBoard(): Move | undefined {
    return this.board?.getMoveList()?.getListStart();
  }
}
