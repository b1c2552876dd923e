import type { ChessBoard } from '../../../board/view/chess-board.ts';
import type { BoardState } from '../../../chess/board-state.ts';
import type { Move } from '../../../chess/move.ts';
import type { EngineLine } from '../../engine/uci-line.ts';
import { type ArrowType, clearEngineArrows, drawEngineArrows } from './engine-arrows.ts';
import { describeEnd } from './game-end.ts';
import { LineRenderer, type ShownLine } from './line-renderer.ts';
import { LineRows } from './line-rows.ts';

/** Where the position of a line stands in the game on the board. */
export interface LinePlace {
  /** The node after which the position arises. */
  after?: Move | undefined;
  /** The move that the game goes on with. */
  next?: Move | undefined;
}

/** The lines of the running search: as rows, and the best one's first moves as arrows on the board. */
export class LineView {
  readonly renderer = new LineRenderer();
  readonly rows: LineRows;
  board: ChessBoard | undefined;
  private readonly _area: Element;
  private _game: Move | undefined;
  private _arrowType: ArrowType = 'two-moves';
  /** What the rows show, by their numbers. */
  private readonly _shown = new Map<number, { line: ShownLine; place: LinePlace }>();

  /** It draws until `life` ends. */
  constructor(area: HTMLElement, life: AbortSignal) {
    this._area = area;
    this.rows = new LineRows(area, life);
  }

  set arrowType(type: ArrowType) {
    if (type === 'none') this.clearArrows();
    this._arrowType = type;
  }

  /** Makes room for the lines of a search, and shows that they are to come. A position has at most so many `moves`. */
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

  /** Draws the best line's arrows again, which go with every change on the board. */
  drawArrows(): void {
    const best = this._shown.get(1);
    if (best && this.board) drawEngineArrows(this.board, best.line.pv ?? [], this._arrowType);
  }

  clearArrows(): void {
    if (this.board && this._arrowType !== 'none') clearEngineArrows(this.board);
  }

  /** Says how the game has ended, in place of any lines. */
  showEnd(position: BoardState): void {
    this._shown.clear();
    this.rows.begin(1, 0);
    this.rows.showText('ov-no-moves-output', describeEnd(position));
  }

  /** Tells the player something in place of the first line. */
  showNotice(text: string): void {
    this._shown.delete(1);
    this.rows.showText('ov-analysis-quota-msg', text);
  }

  /** Shows so many rows that wait for a search. */
  showEmpty(count: number): void {
    this.rows.begin(count, 0);
    this.clear();
  }

  clear(): void {
    this._shown.clear();
    this.rows.clear();
  }

  /** Forgets the lines when another game is on the board, unless they are those of the position that it shows. */
  leaveOldGame(): void {
    const game = this._gameOnBoard();
    if (game === this._game) return;
    this._game = game;
    if (this._shown.size > 0 && this._shown.get(1)?.line.fen !== this.board?.toFen()) this.clear();
  }

  private _takeNotation(): void {
    const options = this.board?.getMoveListDisplay()?.getOptions();
    if (!options) return;
    this.renderer.setOptions(options);
    this._area.classList.toggle('ov-move-list-figurine-enabled', options.useFigurineNotation);
  }

  /** Every game has a start of its own. */
  private _gameOnBoard(): Move | undefined {
    return this.board?.getMoveList()?.getListStart();
  }
}
