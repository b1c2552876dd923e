import './legal-page.css';
import { fill, html, type Markup } from '../../foundation/markup.ts';

/** A page of text, which is drawn when it is first added to the document. */
export abstract class LegalPage extends HTMLElement {
  protected abstract _text(): Markup;

  connectedCallback(): void {
    if (!this.firstChild)
      fill(this, html`<div class="ov-legal-page ov-typo--body1 ov-main-content">${this._text()}</div>`);
  }
}

/** A heading with its paragraphs. */
export function section(heading: string, ...paragraphs: (string | Markup)[]): Markup {
  return html`<h2>${heading}</h2>${paragraphs.map((text) => html`<p>${text}</p>`)}`;
}
