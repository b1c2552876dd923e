import type { AnalysedLine } from '../../chess/engine-lines.ts';
import { onEnd } from '../../foundation/lifetime.ts';
import { fill, html } from '../../foundation/markup.ts';
import { withFeature } from '../../ui/chunks.ts';
import type { ScreenContext } from '../screen/screen-context.ts';

const PANEL = 'analysis-panel';
const THINK_SECONDS = 5;

/** The engine's best lines for a position, the best one first. Empty if the search was interrupted. */
interface TacticMoves {
  bestMoves: readonly AnalysedLine[];
  fen: string;
}

/** The part of the analysis panel that problem screens use. */
interface AnalysisPanel extends HTMLElement {
  _init(): void;
  /** Starts a search in place of the last one. Fires "tacticMoves" with the result, during this call if it is known. */
  requestOpponentLine(fen: string, thinkTime: number): void;
  on(name: 'tacticMoves', handler: (answer: TacticMoves) => void): void;
  on(name: 'tacticMovesLate', handler: (news: { reason: string }) => void): void;
  destroy(): void;
}

type Take = (lines: readonly AnalysedLine[]) => void;

/** The engine behind a problem screen, which answers one question at a time. Its panel is never seen. */
export class HiddenEngine {
  private readonly _context: ScreenContext;
  private readonly _life: AbortSignal;
  private _panel: AnalysisPanel | undefined;
  private _question: { fen: string; take: Take } | undefined;
  /** The position that the engine looks at. */
  private _searched: string | undefined;
  private _timer: number | undefined;

  /** `life` ends with the screen. */
  constructor(context: ScreenContext, life: AbortSignal) {
    this._context = context;
    this._life = life;
    onEnd(life, () => {
      this.forget();
      this._panel?.destroy();
    });
  }

  /** Whether an answer is pending. */
  get isAsked(): boolean {
    return this._question !== undefined && this._panel !== undefined;
  }

  /**
   * Asks for the best lines of a position, in place of any earlier question. `take` may be called before this returns.
   * It gets an empty list if the engine was interrupted. `pause` delays the question, in ms.
   */
  ask(fen: string, take: Take, pause = 0): void {
    this.forget();
    const send = () => {
      this._question = { fen, take };
      if (this._searched !== fen) this._search(fen);
    };
    if (pause) this._timer = window.setTimeout(send, pause);
    else send();
  }

  /** Starts a search in a position that will probably be asked about next. */
  prepare(fen: string): void {
    if (!this._question && this._searched !== fen) this._search(fen);
  }

  /** Drops the current question. */
  forget(): void {
    clearTimeout(this._timer);
    this._question = undefined;
  }

  private _search(fen: string): void {
    if (!this._panel) {
      this._load();
      return;
    }
    this._searched = fen;
    this._panel.requestOpponentLine(fen, THINK_SECONDS);
  }

  /** Loads the code of the panel. If that fails, the next question tries again. */
  private _load(): void {
    withFeature(PANEL, () => {
      if (this._life.aborted || this._panel) return;
      const { id, view } = this._context;
      fill(
        view.engineHolder,
        html`<analysis-panel session-type="new" data-id="${id}" attribute-parent-id="${id}"></analysis-panel>`,
      );
      this._panel = view.engineHolder.firstElementChild as AnalysisPanel;
      this._panel._init();
      this._panel.on('tacticMoves', (answer) => this._answered(answer));
      this._panel.on('tacticMovesLate', ({ reason }) => view.bar.explain(reason));
      if (this._question) this._search(this._question.fen);
    });
  }

  private _answered({ fen, bestMoves }: TacticMoves): void {
    if (this._searched === fen) this._searched = undefined;
    const question = this._question;
    if (question?.fen !== fen) return; // it belongs to an earlier question
    this._question = undefined;
    question.take(bestMoves);
  }
}
