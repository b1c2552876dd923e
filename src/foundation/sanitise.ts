import DOMPurify from 'dompurify';
import { type Markup, trusted } from './markup.ts';

/** http, https, mailto, or no scheme at all. */
const SAFE_ADDRESS = /^(?:(?:https?|mailto):|[^:]*(?:[/?#]|$))/i;

interface OwnElements {
  tagNameCheck?: RegExp;
  attributeNameCheck?: RegExp;
}

/**
 * Markup that others have made, a text or a drawing, without anything that runs, takes input or restyles the page.
 * Import it on demand. Of the app's own elements it lets those through that the caller names.
 */
export function sanitise(markup: string, profile: 'html' | 'svg' = 'html', ownElements: OwnElements = {}): Markup {
  return trusted(
    DOMPurify.sanitize(markup, {
      USE_PROFILES: { [profile]: true },
      FORBID_TAGS: ['style', 'form', 'input', 'button', 'select', 'textarea'],
      ALLOWED_URI_REGEXP: SAFE_ADDRESS,
      CUSTOM_ELEMENT_HANDLING: ownElements,
    }),
  );
}
