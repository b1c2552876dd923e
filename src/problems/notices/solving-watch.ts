import { onEnd } from '../../foundation/lifetime.ts';

const SCREENS = 'chess-tactics, chess-endgames';
/** Those that are in sight. */
const SEEN = '.ov-mobile-view-tactics chess-tactics, .ov-mobile-view-endgames chess-endgames, .ov-desktop *';

/** There the verdict on each guess takes all the room. */
const GUESSING = '.ov-mobile-view-sub-view-gtm-board';

/** It stays beside a problem that has begun by itself. */
const LAST_RESULT = '.ov-problem-result-output:not(.ov-try-again)';

const ANSWER = ':has(.ov-problem-solving-over):has(.ov-problem-result-output.ov-wrong)';

/**
 * Whether a problem is being solved in the present view: from the request for it until its result shows. Whoever solves
 * without distraction is left alone between the problems, too, and whoever guesses moves for as long as he stays.
 */
export function isSolving(): boolean {
  return isSeen('.ov-problem-solving');
}

/**
 * Whether a solver has no time for a notice either, or reads the answer to a problem that he has failed, which it would
 * cover. Whom each result takes to the next problem at once would never have any: he can read it together with that
 * result.
 */
export function isBusySolving(): boolean {
  return isSeen(`.ov-problem-solving:not(:has(${LAST_RESULT})), ${ANSWER}`);
}

function isSeen(state: string): boolean {
  return (
    document.querySelector(`${GUESSING}, :is(${SCREENS}):is(${SEEN}):is(${state}, .ov-distraction-free *)`) !== null
  );
}

/** Tells until `life` ends when that may have changed. Call it once the screens are in the page. */
export function followSolving(changed: () => void, life: AbortSignal): void {
  const observer = new MutationObserver(changed);
  const watched = `:is(${SCREENS}), :is(${SCREENS}) move-list`;
  for (const element of [document.body, ...document.querySelectorAll(watched)]) {
    observer.observe(element, { attributeFilter: ['class'] });
  }
  onEnd(life, () => observer.disconnect());
}
