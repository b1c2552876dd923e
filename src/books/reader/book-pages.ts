import { DOMSerializer } from 'prosemirror-model';
import { throttle } from '../../foundation/util/timing.ts';
import { classOf, GAME, isBlock } from '../document/block-kinds.ts';
import type { BookSchema } from '../document/book-schema.ts';
import type { JsonNode } from '../study/flow-builder.ts';
import { fixTables } from './fix-tables.ts';

/** A page of a book. Its element is in the text from the beginning, and gets its content later. */
interface Page {
  json: JsonNode;
  element: HTMLElement;
  /** The number of its first place for a bookmark. */
  firstPlace: number;
  isFilled: boolean;
}

/** The selector of games whose moves can be guessed. */
export const GUESSED = `${GAME}[gtm="true"]`;
/** The selector of what a bookmark can point to: paragraphs and blocks of moves. */
const PLACES = '.chapter > p, div[data-uuid]';
/** The distance from the visible text at which a page gets its content, in heights of the visible text. */
const NEAR = '200%';
/** The other pages are filled for `WORK_MS` at a time, whenever the reader hasn't scrolled for `REST_MS`. */
const WORK_MS = 40;
const REST_MS = 250;

/**
 * The pages of the book in the reader. A book may have hundreds. Those near the visible text get their content at once,
 * the others little by little.
 */
export class BookPages {
  private readonly _text: HTMLElement;
  private readonly _schema: BookSchema;
  private readonly _serializer: DOMSerializer;
  private _pages: Page[] = [];
  private _waiting: Page[] = [];
  private readonly _blocks = new Set<string>();
  private _near: IntersectionObserver | undefined;
  private readonly _rest = throttle(() => this._goOn(), REST_MS);

  constructor(text: HTMLElement, schema: BookSchema) {
    this._text = text;
    this._schema = schema;
    this._serializer = DOMSerializer.fromSchema(schema);
    text.addEventListener('scroll', () => this._waiting.length > 0 && this._rest());
  }

  destroy(): void {
    this._rest.cancel();
    this._near?.disconnect();
  }

  /** Shows another document, beginning at a place for a bookmark. */
  show(document: JsonNode, place: number): void {
    this.destroy();
    this._blocks.clear();
    const [book] = document.content ?? [];
    const element = this._draw(book as JsonNode);
    let firstPlace = 0;
    this._pages = (book?.content ?? []).map((json) => {
      const page = { json, element: this._draw(json), firstPlace, isFilled: false };
      firstPlace += this._countPlaces(json, json.type === 'chapter');
      return page;
    });
    element.append(...this._pages.map((page) => page.element));
    this._text.replaceChildren(element);
    const first = place > 0 ? Math.max(0, this._pages.indexOf(this._pageOf(place) as Page) - 1) : 0;
    this._waiting = [...this._pages.slice(first), ...this._pages.slice(0, first).reverse()];
    for (const page of this._waiting.slice(0, 3)) this._fill(page);
    this._watch();
    this._rest();
  }

  /** Draws a node without its content. */
  private _draw({ type, attrs }: JsonNode): HTMLElement {
    return this._serializer.serializeNode(this._schema.nodeFromJSON({ type, attrs })) as HTMLElement;
  }

  /** Counts the places for a bookmark in a node. Also registers which kinds of blocks there are. */
  private _countPlaces({ content = [] }: JsonNode, isChapter = false): number {
    let count = 0;
    for (const node of content) {
      const block = isBlock(node.type) && `.${classOf(node.type)}`;
      if (block) this._blocks.add(block);
      if (node.attrs?.gtm) this._blocks.add(GUESSED);
      const isPlace = block ? (node.attrs?.['data-uuid'] ?? null) !== null : isChapter && node.type === 'paragraph';
      if (isPlace) count++;
      if (!block) count += this._countPlaces(node);
    }
    return count;
  }

  private _watch(): void {
    const pages = new Map(this._pages.map((page) => [page.element as Element, page]));
    const near = (entries: IntersectionObserverEntry[]) => {
      for (const { isIntersecting, target } of entries) if (isIntersecting) this._fill(pages.get(target) as Page);
    };
    this._near = new IntersectionObserver(near, { root: this._text, rootMargin: `${NEAR} 0px` });
    for (const element of pages.keys()) this._near.observe(element);
  }

  /** Fills a few more pages, and then pauses, so that the browser can scroll and draw. */
  private _goOn(): void {
    const end = performance.now() + WORK_MS;
    if (this._waiting.length > 0) this._rest();
    while (this._waiting.length > 0 && performance.now() < end) this._fill(this._waiting.shift() as Page);
  }

  private _fill(page: Page): void {
    if (page.isFilled) return;
    page.isFilled = true;
    const { element, json, firstPlace } = page;
    this._near?.unobserve(element);
    this._serializer.serializeFragment(this._schema.nodeFromJSON(json).content, {}, element);
    fixTables(element);
    for (const [i, place] of element.querySelectorAll<HTMLElement>(PLACES).entries()) {
      place.dataset.memoryIndex = String(firstPlace + i);
    }
  }

  /** Fills all pages now. Call this before searching the whole book. */
  complete(): void {
    for (const page of this._waiting.splice(0)) this._fill(page);
  }

  /** Whether the book has a kind of block, which is given by its selector. */
  holds(block: string): boolean {
    return this._blocks.has(block);
  }

  // Places for a bookmark

  private _pageOf(place: number): Page | undefined {
    return this._pages.findLast(({ firstPlace }) => firstPlace <= place);
  }

  /** The paragraph or block with that number; undefined after the last one. */
  findPlace(place: number): HTMLElement | undefined {
    const page = this._pageOf(place);
    if (page) this._fill(page);
    return page?.element.querySelector<HTMLElement>(`[data-memory-index="${place}"]`) ?? undefined;
  }

  /** The places on the visible pages, in their order. */
  placesInSight(): HTMLElement[] {
    const { top, bottom } = this._text.getBoundingClientRect();
    return this._pages.flatMap(({ element }) => {
      const box = element.getBoundingClientRect();
      return box.bottom < top || box.top > bottom
        ? []
        : [...element.querySelectorAll<HTMLElement>('[data-memory-index]')];
    });
  }
}
