import { Logger } from '../foundation/logger.ts';

const log = new Logger('chunks');

/** The code that loads on demand, by the tag of the element that it brings. `main.ts` fills it. */
export const chunks = new Map<string, () => Promise<unknown>>();

/** Whether the app has the code of an element, or can load it. */
export function hasFeature(tag: string): boolean {
  return Boolean(customElements.get(tag)) || chunks.has(tag);
}

/** Loads an element's code once the caller has finished its work. The elements in the page then come to life. */
export function loadLater(tag: string): void {
  setTimeout(() => {
    const load = chunks.get(tag);
    load?.().catch((error) => log.error(error, `could not load ${tag}`));
  });
}
