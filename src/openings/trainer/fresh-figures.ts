import { onEnd } from '../../foundation/lifetime.ts';
import { whenIdle } from '../../foundation/util/timing.ts';
import type { TrainerContext } from './trainer-context.ts';
import type { TrainingDisplay } from './training-display.ts';

/**
 * Counts what is due anew whenever the trainer or its list of repertoires comes into sight: moves become due as time
 * passes, also while the app sleeps, and repertoires share moves.
 */
export function keepFiguresFresh({ screen, controller, life }: TrainerContext, display: TrainingDisplay): void {
  const { list } = controller;
  const countList = () => {
    if (list.offsetWidth === 0) return;
    for (const { name } of list.getRepertoireTreeData().getRoot().children) list.redrawLabel(name, true);
  };
  const count = () => {
    if (screen.offsetWidth > 0) display._updateTrainingNumbers();
    countList();
  };
  const observer = new IntersectionObserver(() => {
    if (screen.offsetWidth > 0) display.updateWhenIdle();
    whenIdle(countList);
  });
  observer.observe(screen);
  observer.observe(list);
  onEnd(life, () => observer.disconnect());
  document.addEventListener('visibilitychange', () => document.hidden || count(), { signal: life });
}
