import DOMPurify, { type Config } from 'dompurify';
import { type Markup, trusted } from './markup.ts';
import { uniqueId } from './util/ids.ts';

/** Elements that take input, restyle the page, or load or move something by themselves. */
const FORBIDDEN = `style form input button select textarea audio video source track marquee image feimage
  animatecolor animatemotion animatetransform`.split(/\s+/);
/** Attribute values that load something from outside the drawing. A backslash could hide such a reference. */
const FETCHES = /url\((?!\s*["']?#)|image-set\(|\\/i;

const SHARED: Config = {
  FORBID_TAGS: FORBIDDEN,
  ALLOW_DATA_ATTR: false,
  /** http, https, mailto, or no scheme at all. */
  ALLOWED_URI_REGEXP: /^(?:(?:https?|mailto):|[^:]*(?:[/?#]|$))/i,
};

/**
 * Makes other people's markup safe: removes everything that runs, takes input or restyles the page. Classes, ids and
 * data attributes go, too, because our own code would act on them. Import this file on demand.
 */
export function sanitise(markup: string, elements: Config['CUSTOM_ELEMENT_HANDLING'] = {}): Markup {
  const forbidden = ['class', 'id', 'name', 'style', 'srcset', 'background'];
  const config = { ...SHARED, FORBID_ATTR: forbidden, CUSTOM_ELEMENT_HANDLING: elements };
  return trusted(DOMPurify.sanitize(markup, { ...config, USE_PROFILES: { html: true } }));
}

/** Makes other people's SVG drawing safe. Keeps only the given classes. */
export function sanitiseDrawing(markup: string, classes: readonly string[]): DocumentFragment {
  const drawing = DOMPurify.sanitize(markup, {
    ...SHARED,
    USE_PROFILES: { svg: true, svgFilters: true },
    SANITIZE_DOM: false,
    RETURN_DOM_FRAGMENT: true,
  });
  if (!drawing) return new DocumentFragment();
  // The parts of a drawing refer to each other by id. A prefix keeps the ids of two drawings apart.
  const prefix = `${uniqueId()}-`;
  for (const attribute of [...drawing.querySelectorAll('*')].flatMap((part) => [...part.attributes])) {
    const { name, value } = attribute;
    if (FETCHES.test(value)) attribute.value = '';
    else if (name === 'class') attribute.value = classes.filter((word) => value.split(/\s+/).includes(word)).join(' ');
    else if (name === 'id') attribute.value = prefix + value;
    else if (name.endsWith('href')) attribute.value = value.replace(/^#/, `#${prefix}`);
    else attribute.value = value.replace(/url\((["']?)#/g, `url($1#${prefix}`);
  }
  // Only the outermost element's style could move the drawing out of its place.
  for (const frame of drawing.children) frame.removeAttribute('style');
  return drawing;
}
