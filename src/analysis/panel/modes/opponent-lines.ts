import type { EngineLine } from '../../engine/uci-line.ts';
import { bestFirst } from '../lines/best-first.ts';
import { RecentValues } from '../lines/recent-values.ts';
import type { Search } from './panel-engine.ts';
import type { PanelModes } from './panel-modes.ts';

/** The best lines of a position, the best first. Empty if the engine couldn't search the position. */
export interface TacticMoves {
  bestMoves: EngineLine[];
  fen: string;
}

const LINES = 5;
const CACHE_SIZE = 200;

/** Finds the best lines of a position for another screen. The panel doesn't show them. */
export class OpponentLines {
  static readonly ENGINE = 'stockfish latest';
  private readonly _panel: PanelModes;
  private readonly _answer: (moves: TacticMoves) => void;
  private readonly _known = new RecentValues<EngineLine[]>(CACHE_SIZE);
  private _search: Search | undefined;
  private _isCutShort = false;

  constructor(panel: PanelModes, answer: (moves: TacticMoves) => void) {
    this._panel = panel;
    this._answer = answer;
  }

  get isOn(): boolean {
    return this._search !== undefined;
  }

  /**
   * Requests the lines of a position. If the same request was answered before, answers at once. Of several pending
   * requests, only the latest is answered.
   */
  request(fen: string, thinkTime: number): void {
    const key = `${fen}${thinkTime}`;
    const known = this._known.find(key);
    if (known) {
      this._answer({ bestMoves: known, fen });
      return;
    }
    const search: Search = {
      fen,
      engine: OpponentLines.ENGINE,
      searchParams: { movetime: thinkTime, multipv: LINES },
      onLine: () => {},
      onBest: (_best, lines) => {
        const bestMoves = bestFirst(lines.slice(0, this._panel.options.multiPv));
        if (bestMoves.length > 0 && !this._isCutShort) this._known.add(key, bestMoves);
        this._end(bestMoves);
      },
      // Answers without lines, so that the other screen doesn't wait in vain.
      onDropped: () => {
        if (this._search === search) this._end([]);
      },
    };
    this._search = search;
    this._isCutShort = false;
    this._panel.engine.ask(search);
  }

  /** Ends the search early. Its lines aren't stored for later requests. */
  cutShort(): void {
    this._isCutShort = true;
    this._panel.engine.cutShort();
  }

  private _end(bestMoves: EngineLine[]): void {
    const { fen = '' } = this._search ?? {};
    this._search = undefined;
    this._answer({ bestMoves, fen });
    this._panel.changed();
  }
}
