import { translate } from '../../foundation/i18n/translate.ts';
import { serviceTime } from '../../foundation/time/service-time.ts';
import { timeZoneName } from '../../foundation/time/time-zone.ts';
import { platformCode } from '../../shell/native/platform.ts';
import { DialogElement } from '../../ui/notices/dialog.ts';
import { snackbar } from '../../ui/notices/snackbar.ts';
import { error } from '../../ui/notices/stock-dialogs.ts';
import type { MarkResult } from '../records.ts';
import type { AbandonMessage, Ending, MarkMessage } from '../screen/mark-message.ts';
import type { ScreenContext } from '../screen/screen-context.ts';
import { SentResults, type Unanswered } from './sent-results.ts';

/** Added to the platform's code if the problem was solved in a book. */
const IN_BOOK = 3;

/** What `Marking` needs from its screen. */
interface MarkingScreen {
  /** Called when the service has answered the result of the problem on the board. */
  processMarkResult(reply: MarkResult): void;
  showSolution(result: MarkResult): void;
  /** Called when the service has answered a result, even if its problem isn't shown any more. */
  answered(): void;
  /**
   * Called when a rated result is shown. `toNext` is set if the user's preferences ask for the next problem at once.
   */
  goOn(toNext: boolean): void;
}

/** Ends a problem: sends its result to the service, and shows how the rating changed. */
export class Marking {
  private readonly _context: ScreenContext;
  private readonly _screen: MarkingScreen;
  private readonly _sent: SentResults;
  /** The dialog that says how to go on after an abandoned problem. */
  private _advice: DialogElement | undefined;

  constructor(context: ScreenContext, screen: MarkingScreen) {
    this._context = context;
    this._screen = screen;
    this._sent = new SentResults(context.kind, context.socket, (sent, reply) => this._answered(sent, reply));
  }

  /** Whether a result is still unanswered. */
  get isWaiting(): boolean {
    return this._sent.isWaiting;
  }

  mark(ending: Ending): void {
    const { attempt, view, session, kind } = this._context;
    const { correct } = ending;
    view.pauseTyping();
    view.bar.clock?.stop();
    session.problemEnded();
    if (attempt.terms.isReplay || attempt.record.noServerMarking) {
      view.result.setResult(correct, attempt.wrongMove?.toSAN({ i18n: true }));
      view.distractionFree.showResult(correct);
      this._screen.showSolution({ correct, notLive: true });
    } else {
      this._send(attempt.toMarkMessage(ending, view.bar.clock?.getTimeUsed() ?? 0));
      globalThis._ova?.reportAction(`${kind.singular}-finished`, { correct });
    }
  }

  /** Gives up a problem that the service still holds open, by its `n`. */
  abandon(n: unknown): void {
    const { alternatives, distractions } = this._context.attempt;
    this._send({ abandon: true, n, ac: alternatives, l: distractions });
  }

  private _send(result: MarkMessage | AbandonMessage): void {
    const { view, isInBook } = this._context;
    view.bar.spin(true);
    const place = { at: serviceTime(), timeZone: timeZoneName() };
    this._sent.send({ ...result, ...place, pl: platformCode() + (isInBook ? IN_BOOK : 0) });
  }

  /** Call this when another problem is requested. Pending replies to results then show nothing. */
  leaveBoard(): void {
    this._sent.leaveBoard();
    this._advice?.close();
  }

  private _answered({ data, isLeftOver, isShown }: Readonly<Unanswered>, reply: MarkResult): void {
    const { set, session, view } = this._context;
    // A problem that was resumed or abandoned may be of another set.
    const isOfSet = (reply.problem_set_id ?? set.id) === set.id;
    const isOfSession = isOfSet && !data.sd && !isLeftOver;
    if (!reply.errorResult && !reply.notLive && isOfSession) session.add(reply);
    this._screen.answered();
    if (!isShown) return;
    // The user has finished the problem on another device while this one asked whether to abandon it.
    const isOver = data.abandon && reply.errorResult === 'resumingWithNoPending';
    if (isOver) view.showNoProblem();
    else this._screen.processMarkResult(reply);
  }

  /** Shows the service's reply to a result. */
  show(reply: MarkResult): void {
    if (reply.errorResult) {
      window.alert(`error:${reply.errorResult}`);
      this._context.view.showNoProblem();
      return;
    }
    const { attempt, view, conf, session } = this._context;
    const { correct, rating, change, problem_rating: problemRating, endgameData } = reply;
    const wrongMove = !correct && attempt.wrongMove ? attempt.numbered(attempt.wrongMove) : '';
    const toNext = !session.isEnding && Boolean(correct ? conf.continueOnCorrect : conf.continueOnFailed);
    view.result.setResult(correct, wrongMove, rating, change, problemRating, endgameData, toNext);
    view.distractionFree.showResult(correct, change);
    if (reply.notLive && attempt.record.n) tellFinishedElsewhere();
    this._screen.showSolution(reply);
    this._screen.goOn(toNext);
    if (reply.abandon && !toNext) {
      const advice = error(translate('Click next problem button to continue.'), translate('Problem Abandoned'));
      this._advice = DialogElement.create({ ...advice, modal: false }); // that button is in the page behind it
    }
  }
}

/** Tells users that they have finished the problem before, on another device or in another tab. */
export const tellFinishedElsewhere = () =>
  snackbar.showLongToast(translate('You have already finished this problem elsewhere. Only that result counts.'));
