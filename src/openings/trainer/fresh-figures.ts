import { onEnd } from '../../foundation/lifetime.ts';
import type { TrainerContext } from './trainer-context.ts';
import type { TrainingDisplay } from './training-display.ts';

/**
 * Counts what is due anew whenever the trainer or its list of repertoires comes into sight: moves become due as time
 * passes, also while the app sleeps, and repertoires share moves.
 */
export function keepFiguresFresh(context: TrainerContext, display: TrainingDisplay): void {
  const { screen, controller, life } = context;
  const count = () => {
    const current = controller.getCurrentRepertoire();
    for (const repertoire of controller.getCurrentRepertoireContainer()?.getAllRepertoires() ?? []) {
      if (repertoire === current) continue; // it comes with the numbers
      repertoire.collectLearningData();
      controller.updateRepertoireLabel(repertoire, true);
    }
    if (!context.inTraining) display._updateTrainingNumbers(); // else every answer does
  };
  const observer = new IntersectionObserver((changes) => {
    if (changes.some(({ isIntersecting }) => isIntersecting)) count();
  });
  observer.observe(screen);
  observer.observe(screen.querySelector('repertoire-tree') as Element);
  onEnd(life, () => observer.disconnect());
  const woken = () => {
    if (!document.hidden && screen.offsetWidth > 0) count();
  };
  document.addEventListener('visibilitychange', woken, { signal: life });
}
