import { translate } from '../foundation/i18n/translate.ts';
import { snackbar } from '../ui/notices/snackbar.ts';

/** The service closes the connection at a message of 10 MB. This leaves some room for the message's other fields. */
const MAX_BYTES = 9_900_000;

/** Whether data fits into one message to the service. If not, a notice tells the user. */
export function fitsMessage(data: object): boolean {
  const fits = new Blob([JSON.stringify(data)]).size <= MAX_BYTES;
  if (!fits) snackbar.showLongToast(translate('This is too much for one file. Divide it, please.'));
  return fits;
}
