import './eval-graph.css';
import type { ChessBoard } from '../../board/view/chess-board.ts';
import type { PlyAnalysis } from '../../chess/engine-lines.ts';
import type { Move } from '../../chess/move.ts';
import type { MoveList } from '../../chess/move-list.ts';
import { movesOf } from '../../chess/move-list-search.ts';
import { PgnParser } from '../../chess/pgn/pgn-parser.ts';
import type { DifficultySummary } from '../../chess/quality/difficulty.ts';
import { type AnalysedGame, type EvalNag, getEvalNags } from '../../chess/quality/eval-nags.ts';
import { AttributeParentMixin } from '../../foundation/component/attribute-parent.ts';
import { translate } from '../../foundation/i18n/translate.ts';
import { listen, onEnd } from '../../foundation/lifetime.ts';
import { fill, html } from '../../foundation/markup.ts';
import { applyMixins } from '../../foundation/mixins.ts';
import { batched } from '../../foundation/util/timing.ts';
import type { DataTable } from '../../ui/table/data-table.ts';
import { listenToChart } from './chart-input.ts';
import { EvalChart } from './eval-chart.ts';
import { graphMarkup, noteMarkup } from './graph-markup.ts';
import { countMarks, isChosen } from './marks.ts';
import { setUpMatchTable } from './match-table.ts';
import { describePoint, type EvalGraphPoint, type GameGraph, readGraph } from './points.ts';
import { QualityChart } from './quality-chart.ts';

/**
 * Shows the game of a board at a glance: evaluations, thinking times and marks. Sliding a finger along it steps through
 * the game. It follows the board, also to another game. The owner must call `destroy`.
 */
export class EvalGraph extends HTMLElement {
  private readonly _life = new AbortController();
  private _boardLife = new AbortController();
  private _board: ChessBoard | undefined;
  /** Parses the engine's lines that are added to the game. */
  private readonly _parser = new PgnParser({ parseLalg: true, dontValidateLalg: true, findHeader: false });
  private _chart!: EvalChart;
  private _marks!: QualityChart;
  private _matches!: ReturnType<typeof setUpMatchTable>;

  /** The game on display, and its moves in the order of the graph's points. */
  private _list: AnalysedGame | null = null;
  private _moves: readonly Move[] = [];
  private _graph: GameGraph | undefined;
  /** The marked point. Undefined at the start of the game. */
  private _current: EvalGraphPoint | undefined;
  /** The game whose analysis is pending. */
  private _awaited: MoveList | null = null;
  /** Batched, because one step through a game can change the board twice. */
  private readonly _followSoon = batched(() => this._follow(), this._life.signal);

  connectedCallback(): void {
    this._init();
  }

  /** Sets up the graph, once. Owners that need it before it is in the page can call this. */
  _init(): void {
    if (this._chart) return;
    this.setupAttributeParent('eval-graph');
    this.classList.add('ov-hidden');
    fill(this, graphMarkup());
    const { signal } = this._life;
    const plot = this._find('.ov-eval-plot');
    this._chart = new EvalChart(plot);
    this._marks = new QualityChart(this._find('.ov-db-eval-requires-eval-section'), () => this._filter(), signal);
    this._matches = setUpMatchTable(this._find<DataTable>('.ov-eval-eng-match-table'));
    this._wireChart();
    const sizes = new ResizeObserver(() => this._draw());
    sizes.observe(plot);
    onEnd(signal, () => {
      this._boardLife.abort();
      sizes.disconnect();
      this._matches.destroy();
    });
  }

  destroy(): void {
    this._life.abort();
  }

  /** Shows the game of this board from now on. */
  setParentBoard(board: ChessBoard): void {
    this._init();
    this._boardLife.abort();
    this._boardLife = new AbortController();
    this._board = board;
    listen(board.eventHub, 'toMoveUpdated', () => this._followSoon(), this._boardLife.signal);
    this._followSoon();
  }

  /** Adds an analysis to the game on the board, and shows it. If `nags` are given, uses them and computes no marks. */
  showEvalGraphFromAnalysis(
    analysis: readonly PlyAnalysis[],
    difficulty: Record<string, DifficultySummary>[] | null = null,
    nags: EvalNag[] | null = null,
  ): void {
    const list = this._shownList();
    if (!list) return;
    list.fillEvalsFromAnalysis(analysis);
    list.difficulty = difficulty;
    list._processedNags = nags;
    if (this._awaited === list) this._find('.ov-eval-news').textContent = translate('The analysis is ready.');
    this._awaited = null;
    this.showEvalGraph();
  }

  /** Shows the game on the board again, with the current evaluations of its moves. */
  showEvalGraph(): void {
    const list = this._shownList();
    if (!list) return;
    const marks = getEvalNags(list);
    const graph = readGraph(list, marks);
    const { deviations } = list;
    if (list !== this._list) this._current = undefined;
    this._list = list;
    this._moves = movesOf(list.getFirstMove());
    this._graph = graph;
    if (deviations) {
      // Not earlier: the move list accepts only one analysis of a game.
      this._board?.getMoveListDisplay()?.annotateGameFromEvals(this._parser, marks);
      this._matches.show(deviations);
    }
    this._marks.show(countMarks(graph.points));
    this.classList.toggle('ov-hidden', this._moves.length === 0);
    this.classList.toggle('ov-eval-without-times', graph.maxThinkTime === 0);
    this._find('.ov-db-eval-requires-eval-section').classList.toggle('ov-hidden', !graph.hasEvals);
    this._find('.ov-db-eval-eng-match-container').classList.toggle('ov-hidden', !deviations);
    this._find('.ov-db-material-graph').ariaValueMax = String(this._moves.length);
    this._showNote();
    this._draw();
    this._highlight();
  }

  /** Shows that the game on the board is being analysed, until its analysis is shown. With false, removes that note. */
  showWaiting(isWaiting = true): void {
    this._awaited = isWaiting ? this._shownList() : null;
    this._showNote();
  }

  private _shownList(): AnalysedGame | null {
    return this._board?.getMoveList() ?? null;
  }

  private _follow(): void {
    if (this._shownList() === this._list) this._highlight();
    else this.showEvalGraph();
  }

  private _draw(): void {
    if (this._graph) this._chart.draw(this._graph, (point) => isChosen(point, this._marks.chosen));
  }

  private _showNote(): void {
    const isWaiting = this._awaited !== null && this._awaited === this._shownList();
    fill(this._find('.ov-eval-note'), html`${(isWaiting || !this._graph?.hasEvals) && noteMarkup(isWaiting)}`);
  }

  /** Marks the move that the board shows. During a variation, the mark stays where the variation left the game. */
  private _highlight(): void {
    const last = this._lastMove();
    const index = last ? this._moves.indexOf(last) : -1;
    const place = index >= 0 || last?.atStart ? index : (this._current?.moveNumber ?? 0) - 1;
    const point = this._graph?.points[place];
    const text = point ? describePoint(point) : translate('Slide along the graph to go through the game.');
    const slider = this._find('.ov-db-material-graph');
    this._current = point;
    this._chart.highlight(point);
    this._find('.ov-db-material-graph-selected-output').textContent = text;
    slider.ariaValueNow = String(place + 1);
    slider.ariaValueText = text;
  }

  /** The move that led to the position on the board, or the start of the game. */
  private _lastMove(): Move | undefined {
    return this._board?.getCurrentMove()?.prev;
  }

  private _wireChart(): void {
    const chart = this._find('.ov-db-material-graph');
    const handlers = {
      tapped: (clientX: number) => this._go(this._chart.pointAt(clientX)),
      slid: (clientX: number) => this._go(this._chart.pointAt(clientX), true),
      stepped: (steps: number) => this._go(this._chart.pointBeside(steps)),
      hovered: (clientX: number) => {
        const point = this._chart.pointAt(clientX);
        if (point) chart.title = describePoint(point);
      },
    };
    listenToChart(chart, handlers, this._life.signal);
  }

  /** Shows only the chosen kinds of moves. If the current move isn't one of them, goes to the next or previous one. */
  private _filter(): void {
    const { chosen } = this._marks;
    this._draw();
    if (chosen.size === 0 || (this._current && isChosen(this._current, chosen))) return;
    this._go(this._chart.pointBeside(1) ?? this._chart.pointBeside(-1));
  }

  /** Shows a move on the board. While a finger slides, does so without animation and sound. */
  private _go(point: EvalGraphPoint | undefined, isSliding = false): void {
    const move = point && this._moves[point.moveNumber - 1];
    if (!move || move === this._lastMove()) return;
    const go = () => this._board?.getMoveListDisplay()?.gotoMoveId(move.id);
    if (isSliding) this._board?.doWithSoundsAndAnimsOff(go);
    else go();
  }

  private _find<Found extends HTMLElement>(selector: string): Found {
    return this.querySelector(selector) as Found;
  }
}

export interface EvalGraph extends AttributeParentMixin {}
applyMixins(EvalGraph, AttributeParentMixin);
customElements.define('eval-graph', EvalGraph);
