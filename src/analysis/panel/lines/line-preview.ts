import '../../../board/view/fen-board.ts';
import '../../../foundation/input/long-press.ts';
import type { LongPressEvent } from '../../../foundation/input/long-press.ts';
import { onEnd } from '../../../foundation/lifetime.ts';
import { html, type Markup } from '../../../foundation/markup.ts';
import { TooltipManager } from '../../../ui/notices/tooltip.ts';
import { readTap } from './line-taps.ts';
import type { LineView } from './line-view.ts';

/**
 * Shows the position after a move of an engine's line on a small board, while the mouse or a finger rests on the move.
 * The small board stands outside of `area`, which has the lines, and so hides none of them. If the lines leave no room on
 * the screen, it stands beside the move.
 */
export function previewMoves(area: HTMLElement, lines: LineView, life: AbortSignal): void {
  let board: Markup | undefined;
  let target: Element;
  const tooltip: TooltipManager = new TooltipManager(area, '', {
    createFunction: (_element, _text, place) => {
      const tip = tooltip.renderTooltip(area, board, place);
      if (tip.getBoundingClientRect().bottom > window.innerHeight) place?.(target, tip);
    },
  });
  const show = (event: Event) => {
    target = event.target as Element;
    board = lines.hasPreview ? drawBoard(target, lines) : undefined;
    if (board) tooltip.showTipForElement(area, true);
    else tooltip.hideTip(); // the move may have gone from under the mouse
    return board !== undefined;
  };
  area.addEventListener('pointerover', (event) => event.pointerType === 'mouse' && show(event), { signal: life });
  const rested = (press: LongPressEvent) => {
    // The release of a finger that has rested must not insert the line. A slow click still does.
    if (press.pointerType !== 'mouse' && show(press)) press.preventDefault();
  };
  area.addEventListener('long-press', rested, { signal: life });
  area.addEventListener('pointerout', () => tooltip.hideTip(), { signal: life });
  onEnd(life, () => tooltip.destroy());
}

function drawBoard(target: Element, lines: LineView): Markup | undefined {
  const node = target.closest('.ov-move');
  const move = node && readTap(node, lines)?.tapped.move;
  if (!move || !lines.board) return undefined;
  const styles = [...lines.board.classList].filter((name) => /^ov-(board|piece)-style-/.test(name));
  return html`<fen-board class="${styles.join(' ')}" boardSize="min(150px, 30vh)" fen="${move.toAfterMoveFen()}"${lines.board.isFlipped() && html` flipped="true"`}></fen-board>`;
}
