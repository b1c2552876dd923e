/*
 * Puts the verdict on an alternative move into words, once for the result line and once as a
 * notice. `TacticSolving` calls both functions with the same kind and move text, then itself draws
 * or plays the expected move, or follows the new line. The two optional kinds wait for the user:
 * their notice carries an action that calls back into `TacticSolving`.
 */
import { translate, translateSub } from '../../foundation/i18n/translate.ts';
import { html, type Markup } from '../../foundation/markup.ts';
import type { ProblemResult } from '../panels/problem-result.ts';
import type { DistractionFree } from '../screen/distraction-free.ts';
import type { Alternative } from '../solution/alternatives.ts';
import type { TacticSolving } from './tactic-solving.ts';

/** Shows in the result line how an alternative to the expected move was judged. */
export function showAlternative(line: ProblemResult, kind: Alternative, move: string, explanation?: Markup): void {
  // The explanation matters only in the last branch. It is undefined outside a book, and then no
  // empty span is built.
  if (kind === 'solution') line.showFollowAlt(move);
  else if (kind === 'play-best') line.showAltPlayBest(move);
  else if (kind === 'optional-play-best') line.showAltOptionalPlayBest(move);
  else if (kind === 'optional-show-best') line.showAltOptionalShowBest(move);
  else if (kind === 'show-best') line.showAltShowBest(move);
  else line.showTryAgain(move, explanation && html`<span class="ov-move-list-figurine-enabled">${explanation}</span>`);
}

/** Like `showAlternative`, but shows a notice, for distraction-free solving. */
export function announceAlternative(
  place: DistractionFree,
  kind: Alternative,
  move: string,
  solving: TacticSolving,
): void {
  const subs = { ALT_MOVE: move };
  // The action may come late. `playBest` and `showBest` first check that the offered move is still
  // the expected one, so a tap after the user has found it does nothing.
  const offer = (actionText: string, actionHandler: () => void) =>
    place.announce(translateSub('{ALT_MOVE}: Good move', subs), { actionText, actionHandler });
  if (kind === 'solution') place.announce(translateSub('{ALT_MOVE}: Playing alternative line', subs));
  else if (kind === 'play-best') place.announce(translateSub('{ALT_MOVE}: Good move, playing best', subs));
  else if (kind === 'optional-play-best') offer(translate('Play Best'), () => solving.playBest());
  else if (kind === 'optional-show-best') offer(translate('Show Best'), () => solving.showBest());
  else if (kind === 'show-best') place.announce(translateSub('{ALT_MOVE}: Good move, showing best', subs));
  else place.announce(translateSub('{ALT_MOVE}: Try again', subs));
}
