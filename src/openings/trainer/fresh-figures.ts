import { onEnd } from '../../foundation/lifetime.ts';
import { serviceTime } from '../../foundation/time/service-time.ts';
import { MINUTE } from '../../foundation/time/units.ts';
import { whenIdle } from '../../foundation/util/timing.ts';
import type { TrainerContext } from './trainer-context.ts';
import type { TrainingDisplay } from './training-display.ts';

/** After a longer absence, the user may have continued on another device. */
const LONG_ABSENCE_MS = 5 * MINUTE;

/**
 * Updates the numbers of due moves whenever the trainer or its list of repertoires comes into sight. Moves become due
 * as time passes, also while the app sleeps, and repertoires share moves. After a long absence, the trainer also asks
 * the service for changes.
 */
export function keepFiguresFresh(context: TrainerContext, display: TrainingDisplay): void {
  const { screen, controller, life } = context;
  const { list } = controller;
  const noteSight = askAfterAbsence(context, display);
  const countList = () => {
    if (list.offsetWidth === 0) return;
    for (const { name } of list.getRepertoireTreeData().getRoot().children) list.redrawLabel(name, true);
  };
  const count = () => {
    if (screen.offsetWidth > 0) display._updateTrainingNumbers();
    countList();
  };
  const observer = new IntersectionObserver(() => {
    noteSight();
    if (screen.offsetWidth > 0) display.updateWhenIdle();
    whenIdle(countList);
  });
  observer.observe(screen);
  observer.observe(list);
  onEnd(life, () => observer.disconnect());
  const turned = () => {
    noteSight();
    if (!document.hidden) count();
  };
  document.addEventListener('visibilitychange', turned, { signal: life });
}

/**
 * Returns a function to call whenever the trainer may have come into sight or gone out of it. It asks the service for
 * changes after a long absence.
 */
function askAfterAbsence({ screen, controller, analysis }: TrainerContext, display: TrainingDisplay): () => void {
  let leftAt: number | undefined;
  return () => {
    const isInSight = !document.hidden && screen.offsetWidth > 0;
    const wasAway = leftAt !== undefined && serviceTime() - leftAt > LONG_ABSENCE_MS;
    if (isInSight && wasAway && !analysis.isPlaying()) void controller.follow().then(() => display.updateWhenIdle());
    leftAt = isInSight ? undefined : (leftAt ?? serviceTime());
  };
}
