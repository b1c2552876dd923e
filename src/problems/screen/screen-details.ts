import { translate } from '../../foundation/i18n/translate.ts';
import { tell } from '../../foundation/net/ask.ts';
import { LatestReply } from '../../foundation/net/latest-reply.ts';
import type { RequestError } from '../../foundation/net/requests.ts';
import { withFeature } from '../../ui/chunks.ts';
import type { ButtonElement } from '../../ui/controls/button.ts';
import type { SelectElement } from '../../ui/controls/select.ts';
import { DialogElement } from '../../ui/notices/dialog.ts';
import { noticeNotSaved } from '../../ui/notices/not-saved.ts';
import { snackbar } from '../../ui/notices/snackbar.ts';
import { unlessLeft } from '../../ui/notices/unless-left.ts';
import { openLoopDialog } from '../loops/loop-dialog.ts';
import { type ProblemSource, problemMessages, type SourceRequest } from '../problem-messages.ts';
import type { BookRecommendations, SetChange } from '../records.ts';
import type { ProblemLoader } from '../stages/problem-loader.ts';
import { showRecommendation } from './book-recommendation.ts';
import { openChangeSetDialog } from './change-set-dialog.ts';
import { PANELS_CHUNK } from './problem-panels.ts';
import { ScreenElement } from './screen-element.ts';
import { setOffer } from './set-offer.ts';
import { END_BUTTON } from './solving-session.ts';
import { findStartDialog, openStartDialog, type StartChoices } from './start-dialog.ts';

const SET_PANEL = '.ov-set-name-session-panel';

/** What a problem screen has besides the solving: the set, the session and the details of a problem. */
export abstract class ScreenDetails<Events extends object> extends ScreenElement<Events> {
  protected abstract _loader: ProblemLoader;
  private readonly _lastChange = new LatestReply();
  private _isChangingSet = false;

  /** Loads a problem; -1 is the next one of the set. */
  abstract getProblem(problemId?: number): void;

  override firstUpdated(): void {
    super.firstUpdated();
    const { set, session, view, typeName } = this._context;
    set.start(this.conf);
    view.panels.use((panels) => panels.session?.setProblems(this));
    this._hear('update-problem-set', (change) => {
      if (!change.retData?.fromProblems) this._setChanged(change); // the user has chosen the set in a `set-changer`
    });
    this._hear('get-book-recos', (reply) => this.processGetBookRecos(reply));
    this._hear('get-problem-source', (reply) => this.processGetProblemSourceResult(reply));
    this._hear('disable-problem', ({ problemId }) => this._disabled(problemId));
    this._onButton('.ov-problem-change-set-button', this.showChangeSetDialog);
    this._onButton('.ov-loop-settings-button', () => openLoopDialog(this._context));
    this._onButton('.ov-toggle-session-button', this._toggleSession);
    this._onButton(`.ov-${typeName}-disable-button`, this._disable);
    this._taps.delegate(this, 'tap', END_BUTTON, ({ currentTarget }) =>
      session.end(currentTarget as ButtonElement, this.isProblemActive()),
    );
    this._taps.delegate(this, 'change', `${SET_PANEL} ov-select`, ({ currentTarget }) =>
      this.changeDifficulty(String((currentTarget as SelectElement).value)),
    );
  }

  // The set

  /** What is on its way: the next problem of the set, or a problem or set that the user has chosen. */
  awaited(): 'next' | 'choice' | undefined {
    if (this._loader?.isLoadingNext) return 'next';
    return this._loader?.isLoading || this._isChangingSet ? 'choice' : undefined;
  }

  readonly startChoices: StartChoices = {
    start: () => {
      this._context.session.start();
      this.getProblem();
    },
    closed: () => this._offerToBegin(),
  };

  /** Offers to begin with the current set. */
  showStartDialog(): void {
    const { bar, panels } = this._view;
    const { isGuest } = this.conf;
    const offer = isGuest ? undefined : setOffer(this._context, () => this.showChangeSetDialog());
    openStartDialog(this._kind, this.startChoices, offer);
    bar.showButtons({ next: false });
    if (!isGuest) panels.load(); // users may change the set, guests need the panels only after a problem
  }

  /** Lets the user begin without the start dialog: shows "Next", and the way to other sets. */
  private _offerToBegin(): void {
    if (this._view.isSolving || this._isChangingSet) return;
    this._view.panels.load();
    this._view.bar.showButtons({ next: true });
    this.showChangeSet();
  }

  closeStartDialog(): void {
    findStartDialog(this._kind)?.close();
  }

  /** Shows the book that the service recommends in the start dialog. */
  processGetBookRecos({ recoType, books }: BookRecommendations): void {
    const dialog = findStartDialog(this._kind);
    if (dialog && recoType === this._kind.plural) showRecommendation(dialog, books);
  }

  showChangeSetDialog(): void {
    const open = () => this.isProblemActive() || openChangeSetDialog(this._context, this.hasAttribute('ssl'));
    withFeature(PANELS_CHUNK, unlessLeft(open));
  }

  /** Makes another set the current one, then loads its next problem. */
  changeSet(problemSetId: number, getNextAfterChange = true, resetUrl = false): void {
    const { set, view } = this._context;
    // A link may lead here before the screen is set up.
    if (this._loader?.isLoading) {
      this._loader.forget();
      view.showNoProblem();
    }
    if (getNextAfterChange) {
      view.bar.spin(true);
      view.bar.showButtons({ next: false });
    }
    this._isChangingSet = true;
    this._lastChange
      .of(set.request(problemSetId, { getNextAfterChange, resetUrl }))
      .finally(() => {
        this._isChangingSet = false;
      })
      .then(
        (change) => this._setChanged(change),
        (error) => this._setRefused(error),
      );
  }

  private _setRefused(error: RequestError): void {
    if (!this._loader.isLoading) this._view.bar.spin(false);
    if (!findStartDialog(this._kind)) this._offerToBegin();
    const text = translate("This problem set doesn't exist, or you have no access to it.");
    if (error.message === 'noSuchProblemSet') DialogElement.showError(text, translate('Problem set'));
    else noticeNotSaved(error);
  }

  private _setChanged(change: SetChange): void {
    const { set } = this._context;
    const lastId = set.id;
    if (this.isProblemActive() || !set.take(change)) return; // a problem keeps its set
    if (set.id !== lastId) this._view.showCounters(); // the old ones would lead to the loops of the last set
    const { isLoading, isLoadingNext } = this._loader;
    if (isLoading && !isLoadingNext) return; // the user has chosen a problem since
    if (change.retData?.resetUrl) this.setToBaseUrl();
    // If the next problem is on its way already, it is from the last set.
    if (change.retData?.getNextAfterChange || isLoadingNext) this.getProblem();
  }

  isChangeSetVisible(): boolean {
    return this.querySelector(`${SET_PANEL}:not(.ov-hidden)`) !== null;
  }

  showChangeSet(): void {
    this._view.show(SET_PANEL, !this.conf.isGuest);
  }

  hideChangeSet(): void {
    this._view.show(SET_PANEL, false);
  }

  setProblemSetName(name: string): void {
    this._context.set.showName(name);
  }

  getProblemSetId(): number | undefined {
    return this._context.set.id;
  }

  getProblemSetDifficulty(): string {
    return this._context.set.difficulty;
  }

  setProblemSetDifficulty(difficulty: string, selectionType = -1, noSend = false): void {
    this._context.set.setDifficulty(difficulty, selectionType, noSend);
  }

  changeDifficulty(difficulty: string): void {
    this.setProblemSetDifficulty(difficulty);
  }

  // The session and the details

  /** Shows or hides the session. In the app, opens the page of details and shows it there. */
  private _toggleSession(): void {
    this._view.panels.use(({ session }) => {
      if (this._context.isInApp) session?.hide();
      session?.toggleVisible();
      session?.drawMiniGraph();
    });
    this._shell?.infoClicked(this._kind.type);
  }

  /**
   * Shows the comments on the problem, which are on the page of details. Does nothing if the user has left the screen.
   */
  openComments(): void {
    if (!this.checkVisibility()) return;
    this._view.panels.use(({ comments }) => comments?.showComments(true));
    this._shell?.infoClicked(this._kind.type);
  }

  /** Asks which game the problem was taken from. The reply goes to the panel of details. */
  getProblemSource(request: SourceRequest): void {
    tell(this._socket, problemMessages, 'get-problem-source', request);
  }

  /**
   * Shows the source game. Replies reach every screen and may be late, so those about other problems are ignored: the
   * game would give away the solution.
   */
  processGetProblemSourceResult(reply: ProblemSource): void {
    const { isRevealed, record } = this._attempt;
    if (isRevealed && reply.problemId === record.problem_id)
      this._view.panels.use(({ info }) => info?.setSource(reply));
  }

  private _disable(): void {
    const problemId = this.probData?.problem_id;
    if (problemId && !this.isProblemActive()) tell(this._socket, problemMessages, 'disable-problem', { problemId });
    else DialogElement.showError(translate('Cannot disable this problem'));
  }

  private _disabled(problemId: number | undefined): void {
    if (!problemId || problemId !== this.probData?.problem_id) return;
    snackbar.showToast(`${translate('Disabled:')} ${problemId}`);
    this._view.show(`.ov-${this._context.typeName}-disable-button`, false);
  }
}
