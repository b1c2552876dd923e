import { translate } from '../../foundation/i18n/translate.ts';
import { html } from '../../foundation/markup.ts';
import { ask, type SentOf, tell } from '../../foundation/net/ask.ts';
import type { RequestError } from '../../foundation/net/requests.ts';
import { DialogElement } from '../../ui/notices/dialog.ts';
import type { DialogButton } from '../../ui/notices/dialog-config.ts';
import { okButton } from '../../ui/notices/stock-dialogs.ts';
import { type ProblemQuestion, problemMessages } from '../problem-messages.ts';
import type { ProblemReply } from '../records.ts';
import { setMode } from '../screen/screen-config.ts';
import type { ScreenContext } from '../screen/screen-context.ts';
import type { ScreenView } from '../screen/screen-view.ts';
import { askAboutPending } from './pending-dialog.ts';
import { explainFailure } from './request-errors.ts';
import { RequestRetry } from './request-retry.ts';

/** What `ProblemLoader` needs from its screen. */
interface LoaderScreen {
  isInSight(): boolean;
  /** Removes the last problem from the screen. */
  prepare(problemId: number): void;
  take(reply: ProblemReply): void;
  /** Leaves the page of details. */
  showBoard(): void;
  /** Whether a result is still unanswered. */
  awaitsResult(): boolean;
  /** Gives up a problem that the service still holds open, by its `n`. */
  abandon(n: unknown): void;
  /** Shows the panel that leads to other sets. */
  offerSets(): void;
  showChangeSetDialog(): void;
}

/** A problem that the user has asked for. */
interface Wish {
  readonly problemId: number;
  readonly data: ProblemQuestion;
}

/**
 * Loads the problem that the user has asked for last. After a failure, tries again, or tells the user why and lets them
 * try again.
 */
export class ProblemLoader {
  private readonly _context: ScreenContext;
  private readonly _view: ScreenView;
  private readonly _screen: LoaderScreen;
  private readonly _retry = new RequestRetry();
  /** Undefined when it has come true, or can't. */
  private _wish: Wish | undefined;
  /** Handles the reply that has come while the user was elsewhere. */
  private _goOn: (() => void) | undefined;
  /** Whether a problem waits for the reply to `loadMore`. */
  private _isIncomplete = false;
  /**
   * Whether the service refused only because the last result was still on its way. The request is then repeated later.
   */
  private _waitsForResult = false;
  /** Whether the set on display is only that of a resumed problem. "Next" returns to the set that the user has chosen. */
  private _showsOtherSet = false;
  /** The dialog about a problem that the service still holds open. */
  private _question: DialogElement | undefined;

  constructor(context: ScreenContext, screen: LoaderScreen) {
    this._context = context;
    this._view = context.view;
    this._screen = screen;
  }

  get isLoading(): boolean {
    return this._wish !== undefined || this._isIncomplete;
  }

  /** Whether the user waits for the next problem of the set. */
  get isLoadingNext(): boolean {
    return this._wish?.data.problemId === -1;
  }

  /** Requests a problem; -1 is the next one of the set. */
  load(problemId: number, data: ProblemQuestion): void {
    this.forget();
    this._wish = { problemId, data };
    void this._ask(this._wish); // first, to use the time while the screen is cleared
    this._screen.prepare(problemId);
    this._view.bar.spin(true);
  }

  private async _ask(wish: Wish): Promise<void> {
    const { kind, set, socket } = this._context;
    const { id: problemSetId, difficulty } = set;
    const ofSet = wish.data.problemId === -1 && !this._showsOtherSet && { problemSetId, difficulty };
    const isWanted = () => wish === this._wish;
    const reply = await ask(socket, problemMessages, kind.getMessage, { ...wish.data, ...ofSet }, isWanted).catch(
      ({ message, msg }: RequestError): ProblemReply => ({ ...msg, errorResult: message }),
    );
    const goOn = () => {
      if (isWanted()) this._answered(wish, reply);
    };
    // On a slow line, the user may have gone to another view, or put the phone away. The clock must not start there.
    if (this._screen.isInSight()) goOn();
    else if (isWanted()) this._goOn = goOn;
  }

  /** Call this when the user sees the screen again. */
  returned(): void {
    const goOn = this._goOn;
    this._goOn = undefined;
    goOn?.();
  }

  /** Requests what a problem still lacks. */
  loadMore(data: SentOf<(typeof problemMessages)['get-problem-analysis']>): void {
    this._isIncomplete = true;
    tell(this._context.socket, problemMessages, 'get-problem-analysis', data);
  }

  /** Call this when the problem is complete, or no longer wanted. */
  settle(): void {
    this._isIncomplete = false;
  }

  /** Call this when the user no longer wants the problem that is on its way. */
  forget(): void {
    this._wish = undefined;
    this._waitsForResult = false;
    this._retry.cancel();
    this._question?.close();
  }

  private _answered(wish: Wish, reply: ProblemReply): void {
    if (reply.errorResult) {
      this._refused(wish, reply);
      return;
    }
    const { set, isInBook } = this._context;
    this._wish = undefined;
    this._retry.succeed();
    if (reply.set && !isInBook) {
      const { id } = set;
      set.take(reply.set);
      this._showsOtherSet = Boolean(wish.data.resume) && (this._showsOtherSet || set.id !== id);
    }
    this._screen.take(reply);
  }

  /** Call it when the service has answered a result. */
  resultArrived(): void {
    if (this._waitsForResult && this._wish) this._repeat(this._wish);
  }

  /** Repeats a refused request. The screen still waits, and has kept how the user wants to see the problem. */
  private _repeat(wish: Wish): void {
    this._waitsForResult = false;
    void this._ask(wish);
  }

  private _refused(wish: Wish, reply: ProblemReply): void {
    const code = reply.errorResult;
    this._screen.showBoard();
    if (this._retry.plan(code, wish.problemId === -1, () => this._repeat(wish))) return;
    this._waitsForResult = code === 'pendingProblem' && this._screen.awaitsResult();
    if (this._waitsForResult) return;
    this._wish = undefined;
    if (code === 'pendingProblem') this._askAboutPending(reply);
    else this._explain(reply);
  }

  private _askAboutPending({ n }: ProblemReply): void {
    const { bar } = this._view;
    this._view.showNoProblem();
    bar.showButtons({ next: false });
    const choices = {
      abandon: () => this._screen.abandon(n),
      resume: () => this._resume(),
      cancel: () => bar.showButtons({ next: !this._context.attempt.isActive }),
    };
    this._question = askAboutPending(choices);
  }

  /** Resumes the pending problem. It is solved as a rated problem, even if the refused request was only for viewing. */
  private _resume(): void {
    setMode(this._context.conf, 'set');
    this.load(-1, { resume: true });
  }

  private _explain(reply: ProblemReply): void {
    const { text, title, isGood, isEmpty, offersSets } = explainFailure(reply);
    if (isGood) this._congratulate(text, title);
    else DialogElement.showError(html`${text}`, html`${title}`);
    if (isEmpty) this._view.showCounters({ numberProblems: 0 });
    if (offersSets) this._screen.offerSets();
    this._view.showNoProblem();
  }

  private _congratulate(text: string, title: string): void {
    const changeSet: DialogButton = {
      label: translate('Change set'),
      raised: true,
      action: ({ dialog }) => {
        dialog.close();
        this._screen.showChangeSetDialog();
      },
    };
    const { conf, isInBook } = this._context;
    const buttons = conf.isGuest || isInBook ? [okButton()] : [changeSet, okButton()];
    DialogElement.showChoices(html`${text}`, html`${title}`, buttons);
  }
}
