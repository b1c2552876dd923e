import { keepLoading } from '../util/keep-loading.ts';

/**
 * Loads the font of the icons. If it gets lost on the way, or the browser refuses fonts, as iPhones do in Lockdown Mode,
 * the icons are drawn without it. Otherwise the page would show their names. Asks again for lost pictures.
 */
export function loadIcons(): void {
  const renewing = () => keepLoading(() => import('./renew-icons.ts'));
  document.fonts.load('1em "Material Icons"').catch(async () => (await renewing())?.drawIcons());
  const lost = async ({ target }: Event) => {
    if (target instanceof HTMLImageElement) (await renewing())?.reloadPicture(target);
  };
  window.addEventListener('error', lost, true);
}
