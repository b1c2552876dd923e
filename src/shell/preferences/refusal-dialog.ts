import { translate } from '../../foundation/i18n/translate.ts';
import { DialogElement } from '../../ui/notices/dialog.ts';
import { errorText } from '../account/login-messages.ts';

/**
 * Explains why a change that needs a password was refused. `texts` has the texts for the service's error codes, and
 * `unknown` is the text for all others.
 */
export function showRefusal(error: unknown, title: string, texts: Record<string, string>, unknown: string): void {
  const tooManyAttempts = translate('Too many attempts. Please try again later.');
  const known = new Map(Object.entries({ ...texts, tooManyAttempts }));
  const code = (error as Error).message;
  DialogElement.showError(known.get(code) ?? errorText(code) ?? unknown, title);
}
