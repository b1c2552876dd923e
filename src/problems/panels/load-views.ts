import { Logger } from '../../foundation/logger.ts';

/** What draws the panels. */
export type Views = typeof import('./views/views.ts');

const log = new Logger('problem-panels');
let loaded: Views | undefined;

/**
 * Runs `draw` with the code that draws the panels: at once, or when it has come. Nothing of it is seen before a first
 * result, so it is no part of the app's start. `draw` must read the panel's state only when it runs.
 */
export function withViews(draw: (views: Views) => void): void {
  if (loaded) {
    draw(loaded);
    return;
  }
  import('./views/views.ts')
    .then((views) => {
      loaded = views;
      draw(views);
    })
    .catch((error) => log.error(error, 'could not draw a panel'));
}
