import { translate } from '../../foundation/i18n/translate.ts';
import { snackbar } from '../../ui/notices/snackbar.ts';
import type { PreferenceChange } from './preferences.ts';

/** The notice that a preference has been saved, and that the page must be reloaded, if that is so. */
export function savedText({ requiresReload }: PreferenceChange): string {
  return translate('Setting saved') + (requiresReload ? `, ${translate('requires page reload')}` : '');
}

/** Shows this notice as a toast. */
export function showSaved(change: PreferenceChange): void {
  snackbar.showToast(savedText(change));
}
