/*
 * Describes the guessing trainer to the app's shell: its address, board view, bar buttons,
 * settings and notices. The screen's code is imported only when `load` is called, and the type
 * import of `GuessTheMove` adds nothing at run time. A game id in the address is handed to the
 * view, and `opened` decides between loading a game and showing the selector.
 */
import { english } from '../../foundation/i18n/english.ts';
import { translate } from '../../foundation/i18n/translate.ts';
import { html, type Markup } from '../../foundation/markup.ts';
import type { AppFeature, Visit } from '../../shell/app-feature.ts';
import { barButton, barClock, nextButton } from '../../shell/frame/bar-parts.ts';
import { boardAttributes, featureMarkup } from '../../shell/views/feature-markup.ts';
import { firstOf } from '../../shell/views/waiting-list.ts';
import type { GuessTheMove } from './guess-the-move.ts';

/** The trainer for guessing the moves of master games. It needs an account. */
export const guessTheMove: AppFeature = {
  tag: 'guess-the-move',
  load: () => import('./guess-the-move.ts'),
  title: english('Guess the Move'),
  address: '/guess-the-move',
  view: 'gtm',
  guestPrompt: english('{REGISTER_BUTTON} for free to access guess the move training.'),
  isPlacedAtStart: true,
  // Gives `false` for guests instead of markup. Keys written after the spread replace equal ones
  // from `boardAttributes`.
  content({ isGuest, data }) {
    const attributes = {
      ...boardAttributes('gtmm'),
      'board-initial-vmin': 60,
      'board-allowdrawing': 'true',
      'attribute-controller-id': 'gtm',
      'dont-display-selector-at-start': 'true',
      'data-id': 'gtm',
      class: '',
    };
    return !isGuest && featureMarkup('guess-the-move', attributes, data.gtmConfig);
  },
  bar: () => html`${barClock('gtm', '', html`<span class="ov-gtm-move-counter" title="${translate('Move Counter')}"></span>`)}
    ${button('ov-mobile-gtm-next-move', translate('Next'), html` aria-label="${translate('Next Move')}" data-tooltip`, nextButton)}
    ${button('ov-mobile-gtm-skip-opening-button', translate('Skip'), html` aria-label="${translate('Skip Opening')}"`)}
    ${button('ov-mobile-gtm-select-game-button', translate('Select'), html` aria-label="${translate('Select Game')}"`)}`,
  pages: { info: english('Game details') },
  // The id is taken from the address before the view opens and travels on only as an argument.
  routes: (shell) => ({
    '/guess-the-move/:gameid'({ gameid }) {
      history.replaceState(null, '', '/guess-the-move'); // coming back must not load this game again
      shell.openView('gtm', 'board', gameid);
    },
  }),
  // A requested game wins over the selector, even on the first visit. A later visit without a game
  // id does neither, so the screen is left as it was.
  opened(screen: GuessTheMove, { isFirst, wish: gameId }: Visit<string>) {
    if (gameId) screen.getGame(gameId);
    else if (isFirst) screen.displayGameSelector();
  },
  settings: () => import('./settings.ts'),
  square: { label: english('Guess the Move'), pieces: 'Q' },
  waiting: {
    'master-game-comment': (waiting) => [
      firstOf(waiting, english('{USERNAME} answered your comment')),
      `/guess-the-move/${waiting.id}`,
    ],
  },
  icon: '',
};

/**
 * `attributes` must begin with a space, because it is joined directly to `elevation="8"`. `make`
 * lets the Next button use a different builder from the others.
 */
function button(className: string, label: string, attributes: Markup, make = barButton): Markup {
  return make(`ov-gtm-action-button ${className}`, label, html` elevation="8"${attributes}`);
}
