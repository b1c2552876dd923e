import { translate } from '../../foundation/i18n/translate.ts';
import { Logger } from '../../foundation/logger.ts';
import { snackbar } from './snackbar.ts';

const log = new Logger('changes');

/** Tells the user that the service has refused a change. */
export function noticeNotSaved(error: unknown): void {
  log.warn(error, 'change not saved');
  snackbar.showLongToast(translate('Your change could not be saved.'));
}
