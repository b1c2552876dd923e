import '../../chess/clock-element.ts';
import { translate } from '../../foundation/i18n/translate.ts';
import { html, type Markup } from '../../foundation/markup.ts';
import { hasFeature } from '../../ui/chunks.ts';

/** The place where online play announces a restart of its server, and counts down to it. */
export function restartNotice(): Markup {
  if (!hasFeature('playing-ui')) return html``;
  const note = translate(
    'After server restart, all current bullet and blitz games will be aborted. Longer games will be resumed.',
  );
  return html`<span id="shutdownMsg"></span> <ov-clock id="shutdownClock"></ov-clock><br><div class="ov-hidden">${note}</div>`;
}
