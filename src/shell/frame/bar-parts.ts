import { html, type Markup } from '../../foundation/markup.ts';
import '../../ui/controls/button.ts';
import { CircularProgressElement } from '../../ui/controls/progress.ts';

// Parts of the top bar that features can use.

export const ACCENT = html` accent="true"`;

/**
 * A trainer's clock, with a spinner and a reason for long waits. `id` is that of the trainer's attribute controller.
 */
export function barClock(id: string, clockClasses: string, more?: Markup): Markup {
  return html`<div class="ov-bar-clock ov-mobile-${id}-clock-spinner">
    <ov-clock count-up="true" show-fractional="false" set-title="false" always-show-seconds="true" data-id="${id}" class="${clockClasses} ov-elev--z4"></ov-clock>
    ${more}${CircularProgressElement.create({}, `ov-${id}-spinner`)}<span class="ov-wait-reason" role="status"></span></div>`;
}

/** A button that is hidden until the feature needs it. */
export function barButton(classes: string, label: Markup | string, attributes?: Markup): Markup {
  return html`<ov-button raised="true" html="true" class="ov-hidden ${classes}"${attributes}>${label}</ov-button>`;
}

/** The button for the next step. It is within reach of the thumb, at the same place in every trainer. */
export function nextButton(classes: string, label: Markup | string, attributes?: Markup): Markup {
  return barButton(`ov-next-button ${classes}`, label, html`${ACCENT}${attributes}`);
}

export function barMenu(name: string, title: string, more?: Markup): Markup {
  return html`<fab-menu class="${name}" title="${title}" spacing="2" doc-click-close="true" use-tooltips="false" use-labels="true" type="down"${more}></fab-menu>`;
}
