import { translate } from '../foundation/i18n/translate.ts';
import { Snackbar, snackbar } from '../ui/notices/snackbar.ts';

/** The service closes a connection over which a message of 10 MB comes. Some of it is the envelope. */
const MOST_BYTES = 9_900_000;

/** Whether the service would take this much at once. Else a notice says that it is too much. */
export function fitsMessage(data: object): boolean {
  const fits = new Blob([JSON.stringify(data)]).size <= MOST_BYTES;
  if (!fits) snackbar.showToast(translate('This is too much for one file. Divide it, please.'), Snackbar.ERROR_TIMEOUT);
  return fits;
}
