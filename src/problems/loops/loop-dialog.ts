/*
 * Opens the dialog of a looping set, fills it with statistics and carries out the two changes that
 * it offers. The dialog appears at once with a loading text, while `showStats` fetches the loops
 * and hands them to the `loop-stats` element. Both change buttons go through `offer`, which takes
 * its texts and message name from a `LoopChange`, asks for confirmation and then sends the
 * request. The set and loop number sent are those from when the dialog was opened, whereas the
 * state of the attempt is read afresh at each check.
 */
import { translate } from '../../foundation/i18n/translate.ts';
import { html, type MarkupText } from '../../foundation/markup.ts';
import { ask } from '../../foundation/net/ask.ts';
import { serviceTime } from '../../foundation/time/service-time.ts';
import { withFeature } from '../../ui/chunks.ts';
import { DialogElement } from '../../ui/notices/dialog.ts';
import { withWaitNotice } from '../../ui/notices/long-wait.ts';
import { snackbar } from '../../ui/notices/snackbar.ts';
import { confirmation } from '../../ui/notices/stock-dialogs.ts';
import type { ProblemSetCounters } from '../records.ts';
import type { ScreenContext } from '../screen/screen-context.ts';
import { type LoopingSet, loopMessages } from './loop-messages.ts';
import type { LoopStats } from './loop-stats.ts';

/** A change that the user can make to a looping set between two problems, with its texts. */
interface LoopChange {
  /** The error text if a problem is being solved. */
  unfinished: string;
  title: string;
  question: MarkupText;
  questionClass: string;
  /**
   * The key in `loopMessages` under which `carryOut` sends the change.
   */
  message: 'reset-looping-set' | 'finish-looping-loop';
  /**
   * Shown as a toast once the service has accepted the change and the dialog has closed.
   */
  done: string;
  failedTitle: string;
}

/** Shows how the loops through a set went. Lets the user finish the current loop, or reset the set. */
export function openLoopDialog(context: ScreenContext): void {
  const counters = context.attempt.record.numbers ?? {};
  // `loopCounter` counts from 0 and is sent as it is. Only the displayed number adds 1, so counter
  // 1 reads as loop 2.
  const loop = { problemSetId: context.set.id, loopCounter: counters.loopCounter };
  const dialog: DialogElement = DialogElement.create({
    dialogClass: 'ov-looping-set-dialog',
    onlyOne: true,
    title: translate('Looping set details'),
    content: html`<div class="ov-looping-set-dialog-info">${translate('Loop number:')} ${(counters.loopCounter ?? 0) + 1}</div>
      <div class="ov-looping-set-dialog-stats"><loop-stats>${translate('Loading...')}</loop-stats></div>`,
    buttons: [
      { label: translate('Reset'), action: () => offer(resetting(counters), loop, context, dialog) },
      { label: translate('Finish loop'), action: () => offer(finishing(counters), loop, context, dialog) },
      { label: translate('Close'), action: () => dialog.close() },
    ],
  });
  // `LoopStats` is imported above only as a type, which loads no code. The element has to be
  // defined before `showStats` can call `setLoops` on it.
  withFeature('loop-stats', () => void showStats(context, counters, dialog));
}

async function showStats({ socket, set }: ScreenContext, counters: ProblemSetCounters, dialog: DialogElement) {
  const stats = dialog.querySelector('loop-stats') as LoopStats;
  try {
    const request = ask(socket, loopMessages, 'get-looping-stats', { problemSetId: set.id });
    const { loops = [] } = await withWaitNotice(request);
    // The user may have closed the dialog during the request. Then there is nothing left to fill,
    // and an error would only disturb, so the catch block checks the same.
    if (dialog.closed) return;
    // The counter serves as an index, which relies on the reply listing the loops from the oldest,
    // without gaps. With counter 1, `loops[1]` is the current loop. If the reply has no such
    // entry, nothing is changed.
    const current = loops[counters.loopCounter ?? 0];
    // The current loop is still running, so its duration is measured up to the present. With
    // `numberProblems` at 0 or missing, the end stays as the service sent it.
    if (current && counters.numberProblems) current.el = serviceTime();
    stats.setLoops(loops);
  } catch (error) {
    if (dialog.closed) return;
    // Removes the loading text, which would otherwise stay behind the error.
    stats.replaceChildren();
    showFailure(error, translate('Error getting loop stats'));
  }
}

/**
 * Checks for an unfinished problem twice: before the question is shown, and again when the user
 * confirms it.
 */
function offer(change: LoopChange, loop: LoopingSet, context: ScreenContext, dialog: DialogElement): void {
  const refuses = () => {
    if (context.attempt.isActive) DialogElement.showError(change.unfinished, translate('Problem unfinished'));
    return context.attempt.isActive;
  };
  const carryOut = async () => {
    if (refuses()) return; // a problem may have started since the question was asked
    try {
      // Closing and the toast come after the wait, so a failed request leaves the looping set
      // dialog open for another try.
      await withWaitNotice(ask(context.socket, loopMessages, change.message, loop));
      dialog.close();
      snackbar.showToast(change.done);
    } catch (error) {
      showFailure(error, change.failedTitle);
    }
  };
  if (refuses()) return;
  const question = confirmation(change.question, change.title, () => void carryOut(), change.questionClass);
  // A double tap would otherwise ask twice.
  DialogElement.create({ ...question, dialogClass: 'ov-loop-question', onlyOne: true });
}

function showFailure(error: unknown, title: string): void {
  // The error's message doubles as a code. Only `currentLoopEmpty` has a text of its own here;
  // others are shown as they arrive.
  const code = (error as Error).message;
  const text =
    code === 'currentLoopEmpty'
      ? translate('There are no attempts in the current loop. Attempt some problems before finishing a loop.')
      : code;
  DialogElement.showError(html`${text}`, title);
}

/**
 * The second paragraph of the question appears only if the first loop determines the problems of
 * the set, for only then does a reset let the user choose them again.
 */
function resetting({ firstLoopSetsProblems }: ProblemSetCounters): LoopChange {
  const loss = translate(
    'Resetting this set will return to the beginning of the first loop, and you will also lose any previous loop stats.',
  );
  const gain = translate(
    'Resetting this set will also allow you to set the first loop items again for use in subsequent loops.',
  );
  return {
    unfinished: translate('You need to complete the current problem before resetting the loop.'),
    title: translate('Reset looping set'),
    question: html`${loss}${firstLoopSetsProblems && html`<br><br>${gain}`}`,
    questionClass: 'ov-loop-reset-confirm-dialog',
    message: 'reset-looping-set',
    done: translate('Set reset. Click next to start first loop.'),
    failedTitle: translate('Error resetting set'),
  };
}

/**
 * The longer question is for the first loop of a set whose problems that loop determines, because
 * finishing it fixes them for later loops. A counter of 0 or a missing one counts as the first
 * loop; from counter 1 on, the short text is used.
 */
function finishing({ firstLoopSetsProblems, loopCounter }: ProblemSetCounters): LoopChange {
  return {
    unfinished: translate('You need to complete the current problem before finishing the loop.'),
    title: translate('Finish loop'),
    question:
      firstLoopSetsProblems && !loopCounter
        ? translate(
            "Finishing this loop will set the problems considered for all subsequent loops to be the problems you have done so far in this loop. If you'd like to collect more problems for later loops before finishing, please cancel, and keep solving.",
          )
        : translate('This will complete the current loop and the next problem will be the first in the next loop.'),
    questionClass: 'ov-loop-finish-confirm-dialog',
    message: 'finish-looping-loop',
    done: translate('Loop finished. Click next to start next loop.'),
    failedTitle: translate('Error finishing loop'),
  };
}
