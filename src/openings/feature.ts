/*
 * Describes the opening trainer to the app's shell: its addresses, code, texts, bar and markup,
 * and the pages that have views of their own. The shell gets the trainer's element hidden behind a
 * loader, and the trainer's code is imported only on demand. The separate pages have no element of
 * their own but are filled by the trainer, so opening one directly goes through the trainer first
 * and comes back once the repertoires are restored.
 */
import { english } from '../foundation/i18n/english.ts';
import { loadTextsOf } from '../foundation/i18n/load-catalogue.ts';
import { translate } from '../foundation/i18n/translate.ts';
import { html, type Markup } from '../foundation/markup.ts';
import { LocalStore } from '../foundation/storage/local-store.ts';
import type { AppFeature, Visit } from '../shell/app-feature.ts';
import { ACCENT, barButton, barMenu, nextButton } from '../shell/frame/bar-parts.ts';
import type { StartData } from '../shell/start/load-data.ts';
import { engineAttributes, featureMarkup } from '../shell/views/feature-markup.ts';
import { type Shell, screen } from '../shell/views/screens.ts';
import { firstOf } from '../shell/views/waiting-list.ts';
import { preload } from '../ui/chunks.ts';
import { IconButton } from '../ui/controls/icon.ts';
import type { OpeningTrainingUI as Trainer } from './trainer/opening-training-ui.ts';

const TAG = 'opening-training-ui';
const TITLE = english('Opening Training');

/** The opening trainer, which needs an account. */
export const openingTraining: AppFeature = {
  tag: TAG,
  // The texts come first, so that they are there when the trainer's module runs.
  load: () => loadTextsOf('openings').then(() => import('./trainer/opening-training-ui.ts')),
  title: TITLE,
  address: '/opening-training',
  view: 'opening-training',
  guestPrompt: english('{REGISTER_BUTTON} for free to access opening training.'),
  // Gives `false` instead of markup unless there is a user id above 0.
  content: (start) => start.uid > 0 && trainer(start),
  bar,
  pages: { 'manage-repertoires': english('Manage repertoires') },
  // Any address below the trainer's opens the same view, and the trainer itself works out the rest
  // from the address.
  routes: (shell) => ({
    '/opening-training/*': () =>
      shell.openView('opening-training', 'board', (trainer: Trainer) => trainer.followAddress()),
  }),
  started() {
    // Loads the code early for users who have trained on this device: their repertoires take long enough to load.
    if (new LocalStore('ovot').getObject('lastRepertoire')) preload(TAG);
  },
  opened: (trainer: Trainer, { wish }: Visit<(trainer: Trainer) => void>) => wish?.(trainer),
  waiting: {
    repertoire: (waiting) => [
      firstOf(waiting, english('"{TITLE}" is due for training')),
      '/opening-training-manage-repertoires',
    ],
  },
  settings: () => import('./settings.ts'),
  square: { label: english('Opening training'), pieces: 'P' },
  icon: 'import_contacts',
};

/** The trainer's pages that have their own views. The trainer fills a page each time it opens. */
export const trainerPages = [
  page('settings', english('Settings'), (trainer, panel) => trainer.showRepertoireSettingsPanel(panel)),
  page('stats-global', english('Global stats'), (trainer, panel) => trainer.showGlobalStatsPanel(panel)),
  page('stats-repertoire', english('Repertoire stats'), (trainer, panel) => trainer.showRepertoireStatsPanel(panel)),
];

/**
 * The panel is the result of a `querySelector`, so it is `null` if the view isn't in the document.
 */
type ShowPage = (trainer: Trainer, panel: Element | null) => void;

/**
 * Makes a page that the trainer fills. The name gives both view and address: `settings` becomes
 * `opening-trainer-settings` and `/opening-trainer-settings`. `open` and `later` call each other:
 * without a trainer, `open` opens one and leaves the rest to `later`, which calls `open` again
 * when the trainer is there.
 */
function page(name: string, title: string, show: ShowPage): AppFeature {
  const view = `opening-trainer-${name}`;
  const address = `/${view}`;
  const open = (shell: Shell) => {
    const trainer = screen<Trainer>(TAG);
    // The trainer fills the page, so it must first open and load the repertoires.
    if (!trainer) return shell.openView('opening-training', undefined, later(shell));
    // The view is set before the trainer is asked to fill its panel.
    shell.setView(view);
    return show(trainer, shell.querySelector(`[data-view="${view}"]`));
  };
  // Loading takes time, and the user may have gone elsewhere meanwhile. The page opens only if the
  // address is still its own, or it would pull the user back.
  const later = (shell: Shell) => (trainer: Trainer) =>
    trainer.restored.then(() => location.pathname.startsWith(address) && open(shell));
  const routes = (shell: Shell) => ({ [address]: () => open(shell) });
  return { tag: TAG, title, address, view, wayBack: 'joined', routes };
}

function bar(): Markup {
  // Gives the buttons their common class and accent. The class is also on the next and pause
  // buttons below, which are made by other helpers and so have to name it themselves.
  const button = (classes: string, label: Markup | string, attributes?: Markup) =>
    barButton(`ov-opening-training-action-button ${classes}`, label, html`${ACCENT}${attributes}`);
  const branch = html`${translate('Train')}<ov-icon name="device_hub"></ov-icon>`;
  // Starts hidden, through `ov-hidden`.
  const pause = {
    iconName: 'pause_circle_filled',
    tooltip: translate('Set pause after move on'),
    className: 'ov-hidden ov-pause-toggle ov-opening-training-action-button',
  };
  return html`
    ${barMenu('ov-opening-actions-menu', translate('Show opening training actions menu'), html` scroll-to-last="true"`)}
    ${button('ov-add-new-repertoire ov-mobile-new-rep-button', translate('Create'))}
    ${button('ov-start-training', translate('Train'))}
    ${button('ov-start-training-branch', branch, html` tooltip="${translate('Train branch')}"`)}
    ${button('ov-finish-training', translate('Finish'))}
    ${nextButton('ov-opening-training-action-button ov-ot-next-position', translate('Next'))}
    ${IconButton.createHTML(pause)}`;
}

/** The trainer, hidden behind a loader. */
function trainer(start: StartData): Markup {
  // The order counts where names repeat: what `engineAttributes` returns replaces the entries
  // above it, and the entries below replace what it returns. The element starts with `ov-hidden`,
  // so that only the loader shows at first.
  const attributes = {
    username: start.username,
    userid: start.uid,
    ssl: 'true',
    'use-analysis-panel': 'true',
    ...engineAttributes(start),
    websocketPort: start.port,
    'move-list-moveListStyle': 'indented',
    'move-list-persistId': 'ot',
    'move-list-resizable': 'false',
    'move-list-resize-handles': 'b',
    'board-persistId': 'ot',
    'data-id': 'ovot',
    'attribute-controller-id': 'ovot',
    class: 'ov-hidden',
  };
  return html`${repertoireLoader()}
    ${featureMarkup(TAG, attributes, start.openings, 'ov-ot-config')}`;
}

/** The loader that is shown until the trainer has loaded the user's repertoires. */
export const repertoireLoader = (): Markup =>
  html`<div class="image-loader ov-ot-connecting-loader ov-connecting-loader"><h3><span class="ov-ot-loader-message ov-loader-message">${translate('Loading...')}</span></h3><span class="image-loader-dots"></span></div>`;
