import { Logger } from '../logger.ts';

const log = new Logger('icons');
const FAMILY = 'Material Icons';
const RETRY_MS = 5000;

/**
 * Loads the font of the icons, again and again until it comes. Browsers ask for a font only once, and the page would show
 * the names of the icons instead.
 */
export function loadIcons(): void {
  document.fonts.load(`1em "${FAMILY}"`).catch((error) => {
    log.warn(error, 'no icons yet');
    setTimeout(() => {
      for (const sheet of document.styleSheets) renewRule(sheet);
      loadIcons();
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
