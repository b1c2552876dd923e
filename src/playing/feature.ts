/*
 * Describes online play to the app's shell: its markup, bar, addresses, drawer entries and the
 * news about waiting games. The screen itself is imported only on demand, and this module takes
 * nothing but types from it directly. An address becomes a `PlayingRequest`, with which the shell
 * opens the view, and `opened` passes the visit's wish on to the screen's link. Whatever needs the
 * running screen looks it up at that moment and must cope with its absence.
 */
import { english } from '../foundation/i18n/english.ts';
import { loadTextsOf } from '../foundation/i18n/load-catalogue.ts';
import { translate, translatePlural } from '../foundation/i18n/translate.ts';
import { html, type Markup } from '../foundation/markup.ts';
import type { AppFeature, Visit } from '../shell/app-feature.ts';
import { ACCENT, barButton, barMenu } from '../shell/frame/bar-parts.ts';
import { entry } from '../shell/frame/drawer.ts';
import type { StartData } from '../shell/start/load-data.ts';
import { featureMarkup } from '../shell/views/feature-markup.ts';
import { screen } from '../shell/views/screens.ts';
import { firstOf } from '../shell/views/waiting-list.ts';
import { askForAgreement } from './engine-agreement.ts';
import { type PlayingRequest, playingPages } from './playing-pages.ts';
import type { PlayingUI } from './playing-ui.ts';

const TAG = 'playing-ui';
const ADDRESS = '/play-chess-online';

/**
 * Looked up on each call instead of being kept, because the element may not exist yet. Callers
 * have to allow for undefined.
 */
const link = () => screen<PlayingUI>(TAG)?.link;

/** Playing games against others. */
export const onlinePlay: AppFeature = {
  tag: TAG,
  // The import starts only when the texts are there, so code that runs during the import can
  // already translate.
  load: () => loadTextsOf('playing').then(() => import('./playing-ui.ts')),
  title: english('Play chess online'),
  address: ADDRESS,
  view: 'playing',
  isPlacedAtStart: true,
  content,
  bar,
  // These addresses all open the same view and differ only in the request. For example,
  // `/play-chess-online/game/g1` gives `{ gameId: 'g1' }`, and `/play-chess-online/game` an empty
  // one.
  routes(shell) {
    const open = (request: PlayingRequest) => shell.openView('playing', undefined, request);
    return {
      ...Object.fromEntries(playingPages.map((page) => [`${ADDRESS}${page}`, () => open({ page })])),
      // The menu's entry "Board" leads here.
      [`${ADDRESS}/game`]: () => open({}),
      [`${ADDRESS}/game/:gameid`]: ({ gameid: gameId }) => open({ gameId }),
      [`${ADDRESS}/creategame/*`]: () => open({ proposes: true }),
    };
  },
  // The result tells at once whether an agreement is still due. The question itself goes on in the
  // background, so its promise is deliberately not awaited. Either `data.bp` or an earlier
  // agreement spares the user the question.
  awaited(shell) {
    const { data, playing } = shell.start;
    const mustAgree = !data.bp && !playing.agreedNoEngine;
    if (mustAgree) void askForAgreement(shell);
    return mustAgree;
  },
  // The parameter `screen` hides the imported function of that name here.
  opened: (screen: PlayingUI, { shell, wish }: Visit<PlayingRequest>) => screen.link.visit(screen, shell, wish),
  left: () => link()?.leave(),
  square: { label: english('Play online'), pieces: 'RNBQKBNR' },
  /** Once online play is running, it chooses its first page itself: a running game, or the challenges. */
  launch(shell) {
    const running = link()?.joined;
    if (!running) return shell.pushRoute(ADDRESS);
    shell.setView('playing');
    running.getRouter().push('/');
  },
  waiting: {
    'running-game': (waiting) => [
      firstOf(waiting, english('Your game with {USERNAME} is running')),
      `${ADDRESS}/game/${waiting.id}`,
    ],
    // One waiting game is opened directly by its `id`. With a count of 3, the entry leads to the
    // list of current games instead.
    move: ({ count, id }) => [
      translatePlural('{COUNT} game waits for your move', '{COUNT} games wait for your move', count),
      count > 1 ? `${ADDRESS}/my-current-games` : `${ADDRESS}/game/${id}`,
    ],
    challenge: (waiting) => [firstOf(waiting, english('{USERNAME} challenges you to a game')), `${ADDRESS}/challenges`],
    'ended-game': (waiting) => [
      firstOf(waiting, english('Your game with {USERNAME} is over')),
      `${ADDRESS}/game/${waiting.id}`,
    ],
  },
  icon: 'people',
  // For a `uid` of 0, this gives `false` instead of any entries.
  drawer: ({ uid }) =>
    uid > 0 &&
    html`${ownEntry('vacationSleepButton', translate('Vacation/Sleep'))}${ownEntry('seekFormulaButton', `${translate('Seek Formula')}...`)}`,
  settings: () => import('./settings.ts'),
  // Undefined means no objection; a text is the reason to show. If the screen or its `Playing`
  // doesn't exist yet, nobody is playing live.
  forbidsEngines() {
    if (!screen<PlayingUI>(TAG)?.getPlaying()?.isPlayingLive()) return undefined;
    return translate(
      "You can't launch the analysis board while playing live games. Engine usage in correspondence games is also not allowed.",
    );
  },
};

/** An entry that shows only in the view of online play, after `Playing` has made it visible. */
const ownEntry = (name: string, label: string) =>
  entry('#', undefined, label, html` data-view="playing"`, `ov-hidden ${name}`);

function content({ data, uid, username, port, playing }: StartData): Markup | undefined {
  // Flags are the text 'true', as attributes hold strings. A falsy `data.bp` is passed on as it
  // is.
  const attributes = {
    mobile: 'true',
    bp: data.bp && 'true',
    useBeta: 'true',
    websocketPort: port,
    ws: '1',
    userid: uid,
    username,
    playingusername: data.playingUsername,
    ssl: 'true',
    'move-list-moveListStyle': 'twocolumn',
    'move-list-persistId': 'pl',
    'board-pre-moving': 'true',
    'board-persistId': 'pl',
    'data-id': 'playing',
    'attribute-controller-id': 'playing',
    class: '',
  };
  return featureMarkup(TAG, attributes, playing, 'ov-playing-component-config');
}

function bar(): Markup {
  const button = (name: string, label: string) =>
    barButton(`ov-playing-post-game-action-button ${name}`, label, html`${ACCENT} touch-action="auto"`);
  return html`${barMenu('ov-playing-mode-menu', translate('Show playing view menu'))}<span class="ov-bar-text ov-playing-view-name" aria-hidden="true"></span>
    <div class="ov-hidden ov-attention-panel attention--left">${translate('Click to show playing menu')}</div>
    ${button('ov-newgame-button', translate('New game'))}${button('ov-rematch-button', translate('Rematch'))}`;
}
