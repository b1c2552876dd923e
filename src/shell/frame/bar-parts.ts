import '../../chess/clock-element.ts';
import { html, type Markup } from '../../foundation/markup.ts';
import '../../ui/controls/button.ts';
import { CircularProgressElement } from '../../ui/controls/progress.ts';

// What features build their parts of the top bar from.

export const ACCENT = html` accent="true"`;

/** A trainer's clock, by the id of its attribute controller, with a ring that turns during a long wait, and the reason for it. */
export function barClock(id: string, clockClasses: string, more?: Markup): Markup {
  return html`<div class="ov-bar-clock ov-mobile-${id}-clock-spinner">
    <ov-clock count-up="true" show-fractional="false" set-title="false" always-show-seconds="true" data-id="${id}" class="${clockClasses} ov-elev--z4"></ov-clock>
    ${more}${CircularProgressElement.create({}, `ov-${id}-spinner`)}<span class="ov-wait-reason" role="status"></span></div>`;
}

/** Hidden until the feature needs it. */
export function barButton(classes: string, label: Markup | string, attributes?: Markup): Markup {
  return html`<ov-button raised="true" html="true" class="ov-hidden ${classes}"${attributes}>${label}</ov-button>`;
}

/** Leads on to what comes next. It stands at the thumb, in every trainer at the same place. */
export function nextButton(classes: string, label: Markup | string, attributes?: Markup): Markup {
  return barButton(`ov-next-button ${classes}`, label, html`${ACCENT}${attributes}`);
}

export function barMenu(name: string, title: string, more?: Markup): Markup {
  return html`<fab-menu class="${name}" title="${title}" spacing="2" doc-click-close="true" use-tooltips="false" use-labels="true" type="down"${more}></fab-menu>`;
}
