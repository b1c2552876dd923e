import { english } from '../foundation/i18n/english.ts';
import { translate } from '../foundation/i18n/translate.ts';

const TEXTS: Record<string, string> = english({
  attemptDeletePublished: "Can't delete a book that is already published",
  noAccess: 'No permission',
  noGamesFound: 'No games found',
  noSuchBook: 'That book does not exist',
  noSuchPublisher: 'That publisher does not exist',
  notManager: 'No permission',
  notOwner: 'You do not own that book',
  systemDown: 'System is down for maintenance, please try again soon',
  tooManyGames: 'This is too much for one file. Divide it, please.',
});

/** Its author has deleted it, or doesn't share it any more. */
export const bookIsGone = () => translate('This book is no longer available.');

/** Why the service has refused something about a book. A code without words of its own follows those of the caller. */
export function refusalText(code: string, otherwise = ''): string {
  const text = TEXTS[code];
  return text ? translate(text) : otherwise + code;
}
