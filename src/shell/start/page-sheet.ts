/** Applies the style sheet, for which the page itself doesn't wait: it shows a turning ring meanwhile. */
export async function applyPageSheet(): Promise<void> {
  const sheet = document.querySelector<HTMLLinkElement>('link[media="not all"]');
  if (!sheet) return;
  if (!sheet.sheet) await new Promise((loaded) => sheet.addEventListener('load', loaded, { once: true }));
  sheet.media = 'all';
}
