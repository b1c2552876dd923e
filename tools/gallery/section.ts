import { fill, html, type Markup } from '../../src/foundation/markup.ts';

/** Adds a titled section to the end of the page. */
export function addSection(page: Element, title: string, content?: Markup): Element {
  const section = page.appendChild(document.createElement('section'));
  fill(section, html`<h2>${title}</h2>${content}`);
  return section;
}
