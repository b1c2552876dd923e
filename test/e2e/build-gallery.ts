import { fileURLToPath } from 'node:url';

/** The folder of the built gallery, which the app's own build leaves out. */
export const GALLERY = fileURLToPath(new URL('../../node_modules/.cache/gallery/', import.meta.url));

/** Runs once, before the first journey. */
export async function setup(): Promise<void> {
  const { build } = await import('vite');
  await build({
    logLevel: 'warn',
    build: { outDir: GALLERY, emptyOutDir: true, rolldownOptions: { input: 'gallery.html' } },
  });
}
