import { english } from '../foundation/i18n/english.ts';
import { translate } from '../foundation/i18n/translate.ts';

const TEXTS: Record<string, string> = english({
  attemptDeletePublished: "Can't delete a book that is already published",
  noAccess: 'No permission',
  noGamesFound: 'No games found',
  noRoomForBooks: 'Your books have no room left. Delete one that you no longer need, please.',
  noRoomForPictures: 'There is no room left for more of your pictures.',
  noSuchBook: 'That book does not exist',
  noSuchPublisher: 'That publisher does not exist',
  notAnImage: "This kind of picture can't be used. Save it as JPEG or PNG, please.",
  notManager: 'No permission',
  notOwner: 'You do not own that book',
  systemDown: 'System is down for maintenance, please try again soon',
  'too-large': 'This is too much for one file. Divide it, please.',
  tooManyGames: 'This is too much for one file. Divide it, please.',
});

/** The text for a book that its author has deleted, or doesn't share any more. */
export const bookIsGone = () => translate('This book is no longer available.');

/** Whether a refusal is final: the book was deleted, or the user may not open it. After other errors, try again. */
export const isBookClosed = (code: string) => code === 'noSuchBook' || code === 'noAccess';

/** When to try again. */
export const RETRY_MS = 3000;

/**
 * The text for an error code with which the service has refused something about a book. An unknown code is appended to
 * `otherwise`.
 */
export function refusalText(code: string, otherwise = ''): string {
  const text = TEXTS[code];
  return text ? translate(text) : otherwise + code;
}

/** The text for an error. If there is none, returns `otherwise`. */
export function failureText({ message }: Error, otherwise: string): string {
  const text = TEXTS[message];
  return text ? translate(text) : otherwise;
}
