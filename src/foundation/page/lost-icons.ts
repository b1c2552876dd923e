import { keepLoading } from '../util/keep-loading.ts';

/**
 * Loads the font of the icons, and asks again for all icons that get lost on the way. Browsers ask only once, and the page
 * would show the names of the icons, or broken pictures.
 */
export function loadIcons(): void {
  const renewing = () => keepLoading(() => import('./renew-icons.ts'));
  document.fonts.load('1em "Material Icons"').catch(async () => (await renewing())?.reloadFont());
  const lost = async ({ target }: Event) => {
    if (target instanceof HTMLImageElement) (await renewing())?.reloadPicture(target);
  };
  window.addEventListener('error', lost, true);
}
