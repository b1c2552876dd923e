/*
 * Builds the markup of a panel and changes it once it is in the page. The markup from `create`
 * must be inside the element given to the constructor before the other methods run, since they
 * look up its parts by class at the time of the call. The state is kept in the DOM, as texts and
 * the class `ov-hidden`. The panel and its buttons start hidden and are shown separately.
 */
import './interactive-panel.css';
import { translate } from '../../foundation/i18n/translate.ts';
import { fill, html, type Markup } from '../../foundation/markup.ts';
import { ButtonElement } from '../../ui/controls/button.ts';
import { fillMarkdown } from './screen-texts.ts';

const BUTTONS = {
  next: 'ov-problem-interactive-next-button',
  retry: 'ov-problem-interactive-retry-button',
  solution: 'ov-problem-interactive-solution-button',
};
type InteractiveButton = keyof typeof BUTTONS;

/** The panel of interactive problems, between board and moves: a status, a comment and three buttons. */
export class InteractivePanel {
  private readonly _panel: Element;

  static create(): Markup {
    const button = (label: string, name: InteractiveButton, accent = false) =>
      ButtonElement.create(
        { label, raised: true, accent },
        `ov-hidden ${BUTTONS[name]}${accent ? ' ov-anim-pulse' : ''}`,
      );
    return html`<div class="ov-problem-interactive-panel ov-hidden">
      <div class="ov-problem-interactive-status" role="status"></div>
      <div class="ov-problem-interactive-comment ov-move-list-figurine-enabled"></div>
      ${button(translate('Next'), 'next', true)}${button(translate('Retry'), 'retry')}${button(translate('Solution'), 'solution')}
    </div>`;
  }

  constructor(panel: Element) {
    this._panel = panel;
  }

  show(on = true): void {
    this._panel.classList.toggle('ov-hidden', !on);
  }

  setStatus(text: string, extraClass = ''): void {
    fill(
      this._find('ov-problem-interactive-status'),
      html`<span class="ov-problem-interactive-status-msg ${extraClass}">${text}</span>`,
    );
  }

  setComment(comment: Markup): void {
    fill(this._find('ov-problem-interactive-comment'), comment);
  }

  setMarkdown(comment: string): void {
    fillMarkdown(this._find('ov-problem-interactive-comment'), comment);
  }

  /** Shows or hides the given buttons, and leaves the others as they are. */
  showButtons(buttons: Partial<Record<InteractiveButton, boolean>>): void {
    for (const [name, className] of Object.entries(BUTTONS)) {
      const on = buttons[name as InteractiveButton];
      // A missing name is not the same as `false`: `{ retry: false, solution: true }` hides
      // "Retry", shows "Solution" and doesn't touch "Next".
      if (on !== undefined) this._find(className).classList.toggle('ov-hidden', !on);
    }
  }

  /** Clears both texts and hides the buttons. */
  reset(): void {
    // Each button has to be named here, because `showButtons` skips those left out.
    this.showButtons({ next: false, retry: false, solution: false });
    this.setStatus('');
    this.setComment(html``);
  }

  /**
   * The part must exist: the cast doesn't check for null.
   */
  private _find(className: string): Element {
    return this._panel.querySelector(`.${className}`) as Element;
  }
}
