import { translate } from '../../foundation/i18n/translate.ts';
import { html } from '../../foundation/markup.ts';
import type { SentOf } from '../../foundation/net/ask.ts';
import { DialogElement } from '../../ui/notices/dialog.ts';
import type { DialogButton } from '../../ui/notices/dialog-config.ts';
import { okButton } from '../../ui/notices/stock-dialogs.ts';
import type { ProblemQuestion, problemMessages } from '../problem-messages.ts';
import type { ProblemReply } from '../records.ts';
import { setLabel } from '../screen/problem-set.ts';
import type { ScreenContext } from '../screen/screen-context.ts';
import type { ScreenView } from '../screen/screen-view.ts';
import { askAboutPending } from './pending-dialog.ts';
import { ProblemRequest } from './problem-request.ts';
import { explainFailure } from './request-errors.ts';

/** What `ProblemLoader` needs from its screen. */
interface LoaderScreen {
  /** Removes the last problem from the screen. */
  prepare(problemId: number): void;
  take(reply: ProblemReply): void;
  /** Leaves the page of details. */
  showBoard(): void;
  /** Whether a result is still unanswered. */
  awaitsResult(): boolean;
  /** Gives up the problem that the service still holds open. */
  abandon(): void;
  /** Shows the panel that leads to other sets. */
  offerSets(): void;
  showChangeSetDialog(): void;
}

/** Loads the problems for a screen. After a failure, tries again, or tells the user why and lets them try again. */
export class ProblemLoader {
  private readonly _request: ProblemRequest;
  private readonly _context: ScreenContext;
  private readonly _view: ScreenView;
  private readonly _screen: LoaderScreen;
  private _last: { problemId: number; data: ProblemQuestion } = { problemId: -1, data: {} };
  /**
   * The number of requests of this screen without a reply. A book's problem screen and that of the app share a socket,
   * and each hears the replies to the other.
   */
  private _unanswered = 0;
  /**
   * Whether the service refused only because the last result was still on its way. The request is then repeated later.
   */
  private _waitsForResult = false;

  constructor(context: ScreenContext, screen: LoaderScreen) {
    this._request = new ProblemRequest(context.socket);
    this._context = context;
    this._view = context.view;
    this._screen = screen;
  }

  get isLoading(): boolean {
    return this._request.isPending;
  }

  /** Requests a problem; -1 is the next one of the set. */
  load(problemId: number, data: ProblemQuestion): void {
    this._last = { problemId, data };
    this._unanswered++;
    const { kind, set, isInBook } = this._context;
    // A book's problems come from its own set, which this screen doesn't show.
    const shown = data.problemId === -1 && !isInBook && { problemSetId: set.id, difficulty: set.difficulty };
    this._request.send(kind.getMessage, { ...data, ...shown }); // first, to use the time while the screen is cleared
    this._screen.prepare(problemId);
    this._view.bar.spin(true);
  }

  /** Requests what a problem still lacks. */
  loadMore(data: SentOf<(typeof problemMessages)['get-problem-analysis']>): void {
    this._request.send('get-problem-analysis', data);
  }

  /** Call this when the problem is complete. */
  settle(): void {
    this._request.settle();
  }

  /** Cancels any planned repetition. */
  cancel(): void {
    this._request.cancel();
    this._waitsForResult = false;
  }

  answered(reply: ProblemReply): void {
    if (this._unanswered === 0) return;
    this._unanswered--;
    const wasAwaited = this.isLoading;
    this.settle();
    if (!reply.errorResult) {
      this._request.succeed();
      if (!wasAwaited) this._screen.prepare(this._last.problemId); // an earlier reply has already filled the screen
      this._screen.take(reply);
      if (this._last.data.resume) this._followSet(reply);
    } else if (!this._context.attempt.isActive) this._refused(reply); // else an earlier request has brought a problem
  }

  /** Call it when the service has answered a result. */
  resultArrived(): void {
    if (this._waitsForResult) this._repeat();
  }

  private _repeat(): void {
    this.load(this._last.problemId, this._last.data);
  }

  private _refused(reply: ProblemReply): void {
    const code = reply.errorResult;
    this._screen.showBoard();
    if (this._request.planRetry(code, this._last.problemId === -1, () => this._repeat())) this._view.bar.spin(true);
    else if (code !== 'pendingProblem') this._explain(reply);
    else if (this._screen.awaitsResult()) this._waitsForResult = true;
    else this._askAboutPending(reply);
  }

  private _askAboutPending({ problemSetId, problemSetName }: ProblemReply): void {
    const { bar } = this._view;
    const isOfOtherSet = problemSetName && problemSetId !== this._context.set.id;
    this._view.showNoProblem();
    bar.showButtons({ next: false });
    const choices = {
      abandon: () => this._screen.abandon(),
      resume: () => this._resume(),
      cancel: () => bar.showButtons({ next: !this._context.attempt.isActive }),
    };
    askAboutPending(choices, isOfOtherSet ? setLabel(problemSetName) : undefined);
  }

  /** Resumes the pending problem. It is solved as a rated problem, even if the refused request was only for viewing. */
  private _resume(): void {
    Object.assign(this._context.conf, { viewingOnly: false, solvingDirect: false });
    this.load(-1, { resume: true });
  }

  /** Changes to the set of a resumed problem. It may be another one if the problem was begun on another device. */
  private _followSet({ problemInfo }: ProblemReply): void {
    const { set, isInBook } = this._context;
    const id = problemInfo?.problem_set_id;
    if (id !== undefined && id !== set.id && !isInBook) set.request(id, { getNextAfterChange: false });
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
