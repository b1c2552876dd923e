import type { ChessBoard } from '../../../board/view/chess-board.ts';
import type { LineView } from '../lines/line-view.ts';
import type { PanelOptions } from '../panel-options.ts';
import type { PanelEngine } from './panel-engine.ts';
import type { SearchFigures } from './search-figures.ts';

/** What the modes of a panel share. */
export interface PanelParts {
  readonly options: PanelOptions;
  readonly engine: PanelEngine;
  readonly lines: LineView;
  readonly figures: SearchFigures;
  /** The board that the panel follows. */
  readonly board: ChessBoard | undefined;
  /** The position on the board; without one, that of the last search. */
  readonly fen: string;
  /** A mode has begun or ended: its controls follow, and another mode may have the engine. */
  changed(): void;
  /** Does the same for a mode that has ended, whose clock and lines come to rest. */
  ended(): void;
}
