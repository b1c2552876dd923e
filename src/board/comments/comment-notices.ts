import { translate } from '../../foundation/i18n/translate.ts';
import { Snackbar, snackbar } from '../../ui/notices/snackbar.ts';

/** Tells why a comment has not been stored. */
export function noticeNotStored(code: string): void {
  const reasons = new Map([
    ['notLoggedIn', translate('Please log in to comment.')],
    ['tooLong', translate('Your comment is too long.')],
    ['tooManyComments', translate('There is no room for another comment of yours. Please delete one first.')],
    ['tooManyToday', translate('You have written very much today. Please go on tomorrow.')],
  ]);
  snackbar.showLongToast(reasons.get(code) ?? translate('Your comment could not be saved.'));
}

const waitText = () => translate('Your comment will be submitted as soon as the connection is back.');

/** Tells that a comment waits for the connection. */
export function noticeWaiting(): void {
  snackbar.showLongToast(waitText());
}

/** Hides the notice of `noticeWaiting` when the comment is on its way. */
export function hideWaiting(): void {
  snackbar.hide(waitText());
}

/** Tells that a vote has been given before. Other refusals are not worth a notice. */
export function noticeRefusedVote(code: string): void {
  if (code === 'alreadyVotedUp') snackbar.showToast(translate('Already voted that comment up.'));
  if (code === 'alreadyVotedDown') snackbar.showToast(translate('Already voted that comment down.'));
}

/** Offers to undo "Cancel", whose button is right beside "Submit". */
export function noticeDiscarded(undo: () => void): void {
  snackbar.showSnackBar(translate('Comment discarded.'), {
    actionText: translate('Undo'),
    actionHandler: undo,
    timeout: Snackbar.ERROR_TIMEOUT,
  });
}

/** Offers to send a text that was still in the form when the next problem came. */
export function noticeLeftBehind(submit: () => void): void {
  snackbar.showSnackBar(translate('Your comment has not been submitted.'), {
    actionText: translate('Submit'),
    actionHandler: submit,
    timeout: 10_000,
  });
}
