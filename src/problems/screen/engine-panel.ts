import { withFeature } from '../../board/chunks.ts';
import { fill, html } from '../../foundation/markup.ts';

/** The engine's best lines for a position, the best one first. */
export interface TacticMoves {
  bestMoves: { pv: string[]; score: number; isMate: boolean; depth: number }[];
  fen: string;
}

/** What a problem screen asks of the panel of analysis. */
interface AnalysisPanel extends HTMLElement {
  _init(): void;
  on(name: 'tacticMoves', handler: (lines: TacticMoves) => void): void;
}

/** Gives a screen the hidden engine that judges problems from the user's own games: once, and only if the app has one. */
export function placeEngine(holder: Element, id: string, take: (lines: TacticMoves) => void): void {
  withFeature('analysis-panel', () => {
    if (holder.firstChild) return;
    fill(
      holder,
      html`<analysis-panel session-type="new" data-id="${id}" attribute-parent-id="${id}"></analysis-panel>`,
    );
    const panel = holder.firstElementChild as AnalysisPanel;
    panel._init();
    panel.on('tacticMoves', take);
  });
}
