import { keepLoading } from '../util/keep-loading.ts';

/** Loads the font of the icons again. */
export function reloadFont(): Promise<unknown> {
  return keepLoading(() => {
    for (const sheet of document.styleSheets) renewRule(sheet);
    return document.fonts.load('1em "Material Icons"');
  });
}

/**
 * Replaces the rule that names the font's file, and adds a query to its address. For the browser, that is a font which it
 * hasn't asked for yet: Firefox requests the same address only twice.
 */
function renewRule(parent: CSSStyleSheet | CSSGroupingRule): void {
  try {
    for (const [i, rule] of [...parent.cssRules].entries()) {
      if ('cssRules' in rule) renewRule(rule as CSSGroupingRule);
      else if (/^@font-face.*Material Icons/s.test(rule.cssText)) {
        parent.deleteRule(i);
        parent.insertRule(rule.cssText.replace(/(url\("[^"?]*)[^"]*/, `$1?${Date.now()}`), i);
      }
    }
  } catch {
    // A sheet of another origin, such as one of a browser's extension, doesn't tell its rules.
  }
}

/** Loads the picture of an icon again while the page shows it. Others may be gone for good. */
export async function reloadPicture(icon: HTMLImageElement): Promise<void> {
  const address = icon.getAttribute('src') ?? '';
  if (!address.startsWith(`${globalThis._ovImgPath ?? ''}/images/`)) return;
  const isShown = () => icon.isConnected && icon.getAttribute('src') === address;
  await keepLoading(() => Object.assign(new Image(), { src: address }).decode(), isShown);
  if (!isShown()) return;
  icon.removeAttribute('src'); // otherwise, Safari would ignore an address that has failed
  icon.src = address;
}
