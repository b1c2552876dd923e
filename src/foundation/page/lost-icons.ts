import { Logger } from '../logger.ts';

const log = new Logger('icons');
const FAMILY = 'Material Icons';
const RETRY_MS = 5000;

/**
 * Loads the font of the icons, and asks again for all icons that get lost on the way. Browsers ask only once, and the page
 * would show the names of the icons, or broken pictures.
 */
export function loadIcons(): void {
  loadFont();
  const pauses = new WeakMap<EventTarget, number>();
  const retry = ({ target }: Event) => {
    if (!(target instanceof HTMLImageElement)) return;
    const address = target.getAttribute('src') ?? '';
    if (!address.startsWith(`${globalThis._ovImgPath ?? ''}/images/`)) return; // others may be gone for good
    // Waits longer each time: a user's comment may name a picture that never existed.
    const pause = pauses.get(target) ?? RETRY_MS;
    pauses.set(target, 2 * pause);
    setTimeout(() => target.setAttribute('src', address), pause);
  };
  window.addEventListener('error', retry, true);
}

function loadFont(): void {
  document.fonts.load(`1em "${FAMILY}"`).catch((error) => {
    log.warn(error, 'no icons yet');
    setTimeout(() => {
      for (const sheet of document.styleSheets) renewRule(sheet);
      loadFont();
    }, RETRY_MS);
  });
}

/** Replaces the rule that names the font's file. For the browser, that is a font which it hasn't asked for yet. */
function renewRule(parent: CSSStyleSheet | CSSGroupingRule): void {
  for (const [i, rule] of [...parent.cssRules].entries()) {
    if (rule instanceof CSSGroupingRule) renewRule(rule);
    else if (rule instanceof CSSFontFaceRule && rule.cssText.includes(FAMILY)) {
      parent.deleteRule(i);
      parent.insertRule(rule.cssText, i);
    }
  }
}
