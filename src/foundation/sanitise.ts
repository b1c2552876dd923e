import DOMPurify, { type Config } from 'dompurify';
import { type Markup, trusted } from './markup.ts';
import { uniqueId } from './util/ids.ts';

/** What takes input or restyles the page, or loads or moves without being asked to. */
const FORBIDDEN = `style form input button select textarea audio video source track marquee image feimage
  animatecolor animatemotion animatetransform`.split(/\s+/);
/** A style or reference that fetches something from outside its drawing; a backslash could hide one. */
const FETCHES = /url\((?!\s*["']?#)|image-set\(|\\/i;

const SHARED: Config = {
  FORBID_TAGS: FORBIDDEN,
  ALLOW_DATA_ATTR: false,
  /** http, https, mailto, or no scheme at all. */
  ALLOWED_URI_REGEXP: /^(?:(?:https?|mailto):|[^:]*(?:[/?#]|$))/i,
};

/**
 * Markup that others have made, without anything that runs, takes input or restyles the page. It has no class, id or
 * data either, for our own code would act on them. Import it on demand.
 */
export function sanitise(markup: string, elements: Config['CUSTOM_ELEMENT_HANDLING'] = {}): Markup {
  const forbidden = ['class', 'id', 'name', 'style', 'srcset', 'background'];
  const config = { ...SHARED, FORBID_ATTR: forbidden, CUSTOM_ELEMENT_HANDLING: elements };
  return trusted(DOMPurify.sanitize(markup, { ...config, USE_PROFILES: { html: true } }));
}

/** A drawing in SVG that others have made. Of its classes only those stay that the caller names. */
export function sanitiseDrawing(markup: string, classes: readonly string[]): DocumentFragment {
  const drawing = DOMPurify.sanitize(markup, {
    ...SHARED,
    USE_PROFILES: { svg: true, svgFilters: true },
    SANITIZE_DOM: false,
    RETURN_DOM_FRAGMENT: true,
  });
  if (!drawing) return new DocumentFragment();
  // Its parts know each other by their ids, and no two drawings may share one.
  const prefix = `${uniqueId()}-`;
  for (const attribute of [...drawing.querySelectorAll('*')].flatMap((part) => [...part.attributes])) {
    const { name, value } = attribute;
    if (FETCHES.test(value)) attribute.value = '';
    else if (name === 'class') attribute.value = classes.filter((word) => value.split(/\s+/).includes(word)).join(' ');
    else if (name === 'id') attribute.value = prefix + value;
    else if (name.endsWith('href')) attribute.value = value.replace(/^#/, `#${prefix}`);
    else attribute.value = value.replace(/url\((["']?)#/g, `url($1#${prefix}`);
  }
  // Only the frame could leave its place.
  for (const frame of drawing.children) frame.removeAttribute('style');
  return drawing;
}
