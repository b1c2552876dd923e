import { html, type Markup } from '../../src/foundation/markup.ts';
import type { Translate } from './language.ts';

/**
 * A plain page outside the app, in the language of `locale`. Its script removes a link's code from the address, and so
 * from the history.
 */
export function page(title: string, content: Markup, locale = 'en'): string {
  return String(html`<!doctype html>
    <html lang="${locale.replace('_', '-')}">
    <meta charset="utf-8">
    <meta name="viewport" content="width=device-width">
    <link rel="icon" href="/images/ovlogo-new.svg">
    <title>${title}</title>
    <style>
      :root { color-scheme: light dark; font: 17px/1.4 system-ui; }
      body { max-width: 22em; margin: 15vh auto; padding: 0 1em; }
      h1 { font-size: 1.4em; }
      h2 { font-size: 1.2em; }
      h3 { font-size: 1em; }
      .board {
        display: grid; grid: repeat(8, 12.5%) / repeat(8, 12.5%); aspect-ratio: 1;
        background: conic-gradient(#8099b3 25%, #dfe5ee 0 50%, #8099b3 0 75%, #dfe5ee 0) 0 0 / 25% 25%;
      }
      .board i { font: min(38px, 9.5vw)/1.1 system-ui; text-align: center; color: #222; }
      .board .white { color: #fff; -webkit-text-stroke: 1px #222; }
      input, button, a { display: block; box-sizing: border-box; width: 100%; margin: .5em 0; font: inherit; line-height: 44px; }
    </style>
    <script>
      const asked = new URLSearchParams(location.search);
      history.replaceState(null, '', location.pathname);
    </script>
    <h1>${title}</h1>
    ${content}
    </html>`);
}

/** The link from such a page to the app. */
export const appLink = (translate: Translate): Markup => html`<a href="/">${translate('Open Deriri')}</a>`;
