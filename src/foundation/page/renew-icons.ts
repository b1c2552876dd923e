import { fill, html } from '../markup.ts';
import { keepLoading } from '../util/keep-loading.ts';

/** Some buttons have two icons and hide one: without `display`, they would hide the picture. Taps must reach the button. */
const STYLE = 'display: inline-block; vertical-align: top; pointer-events: none';

/** Draws all icons without their font, also those that the page shows later. */
export async function drawIcons(): Promise<void> {
  const paths = (await keepLoading(() => import('./icon-paths.ts')))?.ICON_PATHS;
  const draw = () => {
    for (const icon of document.querySelectorAll('.material-icons:not(:has(*))')) {
      const path = html`<path d="${paths?.[icon.textContent.trim()]}"/>`;
      const size = html`viewBox="0 0 24 24" width="1em" height="1em"`;
      fill(icon, html`<svg ${size} fill="currentColor" style="${STYLE}">${path}</svg>`);
    }
  };
  draw();
  new MutationObserver(draw).observe(document.body, { childList: true, subtree: true });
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
