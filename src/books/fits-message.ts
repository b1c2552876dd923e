import { translate } from '../foundation/i18n/translate.ts';
import { isTooLarge } from '../foundation/net/requests.ts';
import { snackbar } from '../ui/notices/snackbar.ts';

/** Whether data fits into one message to the service. If not, a notice tells the user. */
export function fitsMessage(data: object): boolean {
  const fits = !isTooLarge(JSON.stringify(data));
  if (!fits) snackbar.showLongToast(translate('This is too much for one file. Divide it, please.'));
  return fits;
}
