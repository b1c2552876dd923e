/*
 * Builds the guessing screen and connects its parts, while the loader and its helpers run the game
 * itself. `render` fills in the layout and creates the view, the loader and the selector around
 * one shared context; `firstUpdated` then attaches the listeners, so both rely on that order. A
 * game id comes from the selector or another screen through `getGame` to the loader. From then on,
 * the board's events pass the user's moves to the current guessing, and taps in the top bar or a
 * changed preference move it on. The listeners set up here are tied to the element's lifetime
 * signal.
 */
import type { ChessBoard } from '../../board/view/chess-board.ts';
import { WHITE } from '../../chess/piece.ts';
import { AttributeControllerMixin } from '../../foundation/component/attribute-parent.ts';
import { ComponentBase } from '../../foundation/component/base.ts';
import { ComponentFactory } from '../../foundation/component/factory.ts';
import type { PropertyValues } from '../../foundation/component/properties.ts';
import { translate } from '../../foundation/i18n/translate.ts';
import { EventDelegator } from '../../foundation/input/delegator.ts';
import { listen, onEnd } from '../../foundation/lifetime.ts';
import { fill } from '../../foundation/markup.ts';
import { applyMixins } from '../../foundation/mixins.ts';
import { WebSocketClient } from '../../foundation/net/socket.ts';
import { DeviceInfo } from '../../foundation/page/device.ts';
import { followSight } from '../../foundation/page/in-sight.ts';
import { batched } from '../../foundation/util/timing.ts';
import { addSolver } from '../../problems/notices/solving-state.ts';
import { formatGameDate } from '../../problems/panels/views/time-texts.ts';
import { type PreferenceChange, preferences } from '../../shell/preferences/preferences.ts';
import type { Shell } from '../../shell/views/screens.ts';
import { withFeature } from '../../ui/chunks.ts';
import type { AnalysisPanel } from '../panel/analysis-panel.ts';
import { moveHeader } from './comment-headers.ts';
import { GameLoader, type LoadCallback, PLAYING_HIDES, PLAYING_HIDES_ANNO } from './game-loader.ts';
import { GameSelector } from './game-selector.ts';
import { BAR_BUTTONS } from './guess-bar.ts';
import type { GuessContext } from './guess-context.ts';
import { GuessView } from './guess-view.ts';
import { guessLayout } from './layout.ts';
import { OpenRequests } from './open-requests.ts';
import type { GtmGameToPlay } from './records.ts';
import { GuessStatistics } from './statistics.ts';

/**
 * Serves twice: at run time as the declaration of the properties, and through `typeof` as the
 * source of their types in `GuessConfig` and in the class. A new entry here therefore appears in
 * both.
 */
const properties = {
  wsPort: { type: Number, default: 443 },
  /** Wait for a tap on "Next" before the opponent's reply. */
  useNextMoveButton: { type: Boolean, default: false },
  /** Show evaluations from White's point of view, not from the user's. */
  useWhiteBasedEval: { type: Boolean, default: false },
  /** The side whose moves are guessed. */
  ourColour: { type: Number, default: WHITE },
  // The limits for won, lost and even positions, in centipawns.
  minWinningMaterialEval: { type: Number, default: 180 },
  minLosingMaterialEval: { type: Number, default: -180 },
  minEvenMaterialEval: { type: Number, default: -180 },
  maxEvenMaterialEval: { type: Number, default: 180 },
};

/**
 * The two options below are not in the table of properties. `render` reads them once for the
 * layout, so they have no effect later.
 */
export interface GuessConfig extends Partial<PropertyValues<typeof properties>> {
  /** Comments and tags can only be read. */
  isGuest?: boolean;
  /** Tags come with modifiers. */
  useModifiers?: boolean;
}

/**
 * Merges with the class of the same name, which gives it typed members for the table's properties
 * without declaring fields for them.
 */
export interface GuessTheMove extends PropertyValues<typeof properties> {}

/** The screen on which the user replays a master game, and guesses the master's moves. */
export class GuessTheMove extends ComponentBase<GuessConfig> {
  static override componentName = 'guess-the-move';
  static override properties = properties;
  static readonly hiddenActionsDuringPlaying = PLAYING_HIDES;
  static readonly hiddenActionsDuringPlayingAnno = PLAYING_HIDES_ANNO;
  static readonly formatGameDate = formatGameDate;

  /**
   * This field and the next two are set in `render`, hence the `!`. Methods that reach for them
   * fail if they are called earlier.
   */
  private _context!: GuessContext;
  private _loader!: GameLoader;
  private _selector!: GameSelector;
  private _shell: Shell | undefined;
  private _mode: string | undefined;
  private _lastUuid: string | undefined;
  private readonly _taps = new EventDelegator(this._life.signal);

  /** The last loaded game, as the service sent it. */
  get playGMData(): GtmGameToPlay | undefined {
    return this._loader.record;
  }

  // Set-up

  async render({ isGuest = false, useModifiers = false }: GuessConfig): Promise<void> {
    const { wsPort } = this;
    const id = this.dataset.id ?? 'gtm';
    const hasEngine = this.getAttribute('use-analysis-panel') === 'true';
    // Must come before the view is created: the constructor of `GuessView` looks up the board, the
    // move list and the controls in this layout.
    fill(this, guessLayout({ id, wsPort, isGuest, useModifiers, hasEngine }));
    const socket = WebSocketClient.initSocket(this, wsPort, [], true);
    const view = new GuessView(this, socket);
    const requests = new OpenRequests((on) => view.bar.spin(on));
    const statistics = new GuessStatistics(this);
    // `conf` is the element itself, not a copy, so a changed `useNextMoveButton` counts from the
    // next scored guess. `focus` is likewise one shared object: the blur listener raises its
    // count, and `Guessing` sends and resets it.
    this._context = { socket, view, requests, statistics, conf: this, focus: { losses: 0 } };
    this._loader = new GameLoader(this._context);
    this._selector = new GameSelector({
      socket,
      setBusy: () => this.setBusy(),
      setNonbusy: () => this.setNonbusy(),
      choose: (playgmId) => {
        this._shell?.leaveGtmInfo();
        this.getGame(playgmId);
      },
      leftWithoutChoice: () => this._loader.offerGames(),
      life: this._life.signal,
    });
  }

  override firstUpdated(): void {
    const { signal } = this._life;
    const { view, focus } = this._context;
    // The verdicts on the guesses take all the room below the board.
    addSolver(view.board, () => ({ isSolving: true, isBusy: true }), signal);
    // Time away from the screen does not count for the guess. `startClock` covers the other case,
    // a clock that starts while the screen is out of sight.
    followSight(this, (isInSight) => (isInSight ? view.bar.clock?.resume() : view.bar.clock?.pause()), signal);
    this._addControls();
    this._listenToBoard();
    // The method can be passed unbound, because `_onBarButton` calls it with `this` set to the
    // element.
    this._onBarButton('next', this._gotoNextMove);
    this._onBarButton('skip', () => void this._loader.guessing?.skipOpening());
    this._onBarButton('select', () => this.displayGameSelector(true));
    this._listenToComments();
    // Counts how often the window loses focus. Two losses during a guess are sent as 2 with its
    // score request, and the count returns to 0 when the answer arrives. After a failed request it
    // stays.
    window.addEventListener('blur', () => focus.losses++, { signal });
    view.bar.enableNext(false);
    this._loader.showNext();
    preferences.follow((change) => this._followPreference(change), signal);
    onEnd(signal, () => {
      this._loader.destroy();
      this.setNonbusy();
    });
    if (this.getAttribute('dont-display-selector-at-start') !== 'true') this.displayGameSelector();
  }

  private _addControls(): void {
    const { controls } = this._context.view;
    controls.hideActions(PLAYING_HIDES);
    const details = {
      name: 'info',
      icon: 'info',
      title: translate('Display problem details'),
      // Reads the shell at the tap, not now, because `setMobileUI` may set it later.
      action: () => this._shell?.gtmInfoClicked(),
    };
    const toggleScore = {
      name: 'toggle-score',
      icon: 'format_list_numbered',
      title: translate('Toggle rating panel'),
      action: () => this._context.view.toggleMoves(),
    };
    controls.addButtons({ buttons: [toggleScore, details], after: 'analyse' });
  }

  private _listenToBoard(): void {
    const { signal } = this._life;
    const { board } = this._context.view;
    const hub = board.eventHub;
    const engine = this.querySelector<AnalysisPanel>('analysis-panel');
    if (engine) withFeature('analysis-panel', () => engine.setParentBoard(board));
    // `followBoard` takes nothing from the event and reads the current move itself, so one run
    // after several updates, as when an opening is played, is enough.
    const follow = batched(() => this._loader.game?.followBoard(), signal);
    listen(hub, 'toMoveUpdated', follow, signal);
    // The arrow function keeps the event out of `showPlayers`, whose first parameter would
    // otherwise replace the stored names. Without an argument it places the last names anew.
    listen(hub, 'boardFlipped', () => this._context.view.showPlayers(), signal);
    listen(hub, 'launchMobileAnalysisBoard', (e) => this._shell?.gtmAnalysisLaunch({ gtm: this, e }), signal);
    listen(hub, 'beforeLegalMoveMade', () => this._loader.allowsMove(), signal);
    // `guess` compares the move with `solution.next`, which does not advance until the reply is
    // played. Until then, both still refer to the guessed position.
    listen(hub, 'afterLegalMoveMade', ({ move }) => this._loader.guessing?.guess(move), signal);
  }

  private _listenToComments(): void {
    const { panels, moveList } = this._context.view;
    const headerOf = (played: number) => {
      const { game } = this._loader;
      return game ? moveHeader(game.solution, played) : '';
    };
    // `played` counts half-moves, while `gotoPly` counts from 0: after one half-move, 1 becomes
    // ply 0. The start position has no move to go to, so 0 needs its own branch.
    const goTo = (played: number) => {
      this._shell?.leaveGtmInfo();
      if (played === 0) moveList.jumpToBeginning();
      else moveList.gotoPly(played - 1);
    };
    panels.start({ headerOf, goTo }, this._life.signal);
  }

  /** Calls `act` on taps on a button in the app's top bar, which is outside of this element. */
  private _onBarButton(name: keyof typeof BAR_BUTTONS, act: () => void): void {
    const type = DeviceInfo.isAndroid() ? 'click' : 'tap';
    // A second screen of this kind, for example in a book, uses the same buttons.
    const actIfSeen = () => this.offsetWidth > 0 && act.call(this);
    this._taps.delegate(document.body, type, BAR_BUTTONS[name], actIfSeen);
  }

  private _followPreference({ preferenceName, preferenceValue }: PreferenceChange): void {
    // Takes effect with the next game.
    if (preferenceName === 'engine_eval_from_white_view') this.useWhiteBasedEval = Boolean(preferenceValue);
    if (preferenceName !== 'use_next_move_button') return;
    this.useNextMoveButton = Boolean(preferenceValue);
    this._loader.showNext();
    // If the button is switched off while a reply waits for a tap, nothing else would play that
    // reply. Without a waiting reply, `goOn` plays nothing.
    if (!this.useNextMoveButton) this._loader.guessing?.goOn();
  }

  private _gotoNextMove(): void {
    // The tap handler checks only that the screen is visible, so the state of the button is
    // checked here.
    if (this._context.view.bar.isNextEnabled) this._loader.guessing?.goOn();
  }

  // For other screens

  setMobileUI(shell: Shell): void {
    this._shell = shell;
  }

  getBoard(): ChessBoard {
    return this._context.view.board;
  }

  /** Loads a game by its id in the list of games, or by its uuid. */
  getGame(id: number | string, isUuid = false, callback: LoadCallback | null = null): void {
    if (isUuid) this._lastUuid = String(id);
    // The book is read at the time of the call, so `setCid` has to come before a request that
    // depends on it.
    this._loader.load({ gtmGameId: id, isUuid, cid: this._selector.cid }, callback);
  }

  /** The last game that was requested by its uuid; undefined after a look at the list of games. */
  getLastUuid(): string | undefined {
    return this._lastUuid;
  }

  displayGameSelector(withButtons?: boolean | string): void {
    // Forgotten as soon as the list is requested, even if no game is then chosen.
    this._lastUuid = undefined;
    this._selector.open(withButtons);
  }

  hideGameSelector(): void {
    this._selector.hide();
  }

  /** Sets the book from which games are chosen, or requested by their uuids. */
  setCid(cid: number): void {
    this._selector.cid = cid;
  }

  /** Stores a text for the surrounding screen. */
  setMode(mode: string): void {
    this._mode = mode;
  }

  getMode(): string | undefined {
    return this._mode;
  }

  setBusy(): void {
    this._context.view.bar.spin(true);
  }

  setNonbusy(): void {
    this._context.view.bar.spin(false);
  }
}
export interface GuessTheMove extends AttributeControllerMixin {}
// Has to precede the definition, so that elements created from then on find the mixin's members.
applyMixins(GuessTheMove, AttributeControllerMixin);
ComponentFactory.define(GuessTheMove);
