/** Waits for the style sheet, and applies it. Until then, the page shows only a spinner. */
export async function applyPageSheet(): Promise<void> {
  const sheet = document.querySelector<HTMLLinkElement>('link[media="not all"]');
  if (!sheet) return;
  if (!sheet.sheet) await new Promise((loaded) => sheet.addEventListener('load', loaded, { once: true }));
  sheet.media = 'all';
}
