import { onEnd } from '../../foundation/lifetime.ts';

const SCREENS = 'chess-tactics, chess-endgames';
/** Matches the problem screens that are in sight. */
const SEEN = '.ov-mobile-view-tactics chess-tactics, .ov-mobile-view-endgames chess-endgames, .ov-desktop *';

/** The view in which users guess moves. The verdicts on their guesses take all the room there. */
const GUESSING = '.ov-mobile-view-sub-view-gtm-board';

/** The result of the last problem. It stays in sight when the next problem has begun automatically. */
const LAST_RESULT = '.ov-problem-result-output:not(.ov-try-again)';

const ANSWER = ':has(.ov-problem-solving-over):has(.ov-problem-result-output.ov-wrong)';

/**
 * Whether a problem is being solved in the current view: from the request for it until its result shows. Also true
 * between the problems in distraction-free solving, and all the time while users guess the moves of a game.
 */
export function isSolving(): boolean {
  return isSeen('.ov-problem-solving');
}

/**
 * Whether the user has no time for a notice either. This is so while a problem is being solved, and while the answer to
 * a failed problem shows, which a notice would cover.
 * If the next problem has begun automatically, the last result is still in sight. Then there is time: notices can be
 * read together with that result.
 */
export function isBusySolving(): boolean {
  return isSeen(`.ov-problem-solving:not(:has(${LAST_RESULT})), ${ANSWER}`);
}

function isSeen(state: string): boolean {
  return (
    document.querySelector(`${GUESSING}, :is(${SCREENS}):is(${SEEN}):is(${state}, .ov-distraction-free *)`) !== null
  );
}

/**
 * Calls `changed` when the results of the functions above may have changed, until `life` ends. The problem screens must
 * already be in the page.
 */
export function followSolving(changed: () => void, life: AbortSignal): void {
  const observer = new MutationObserver(changed);
  const watched = `:is(${SCREENS}), :is(${SCREENS}) move-list`;
  for (const element of [document.body, ...document.querySelectorAll(watched)]) {
    observer.observe(element, { attributeFilter: ['class'] });
  }
  onEnd(life, () => observer.disconnect());
}
