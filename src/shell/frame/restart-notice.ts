import { translate } from '../../foundation/i18n/translate.ts';
import { html, type Markup } from '../../foundation/markup.ts';

/** The content of the notice that announces a restart of the server, with a countdown. */
export function restartNotice(): Markup {
  const note = translate(
    'After server restart, all current bullet and blitz games will be aborted. Longer games will be resumed.',
  );
  return html`<span id="shutdownMsg"></span> <ov-clock id="shutdownClock"></ov-clock><br><div class="ov-hidden">${note}</div>`;
}
