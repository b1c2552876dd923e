import { translate } from '../../foundation/i18n/translate.ts';
import { Logger } from '../../foundation/logger.ts';
import { REPLACED } from '../../foundation/net/requests.ts';
import { snackbar } from './snackbar.ts';

const log = new Logger('changes');

/** Tells the user that the service has refused a change. Does nothing if a newer change has replaced it. */
export function noticeNotSaved(error: unknown): void {
  if ((error as Error).message === REPLACED) return;
  log.warn(error, 'change not saved');
  snackbar.showLongToast(translate('Your change could not be saved.'));
}
