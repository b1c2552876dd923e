import { translate } from '../../foundation/i18n/translate.ts';
import { snackbar } from '../../ui/notices/snackbar.ts';
import type { PreferenceChange } from './preferences.ts';

/** Says that a preference is stored, and whether that is all. */
export function savedText({ requiresReload }: PreferenceChange): string {
  return translate('Setting saved') + (requiresReload ? `, ${translate('requires page reload')}` : '');
}

/** Tells the user the same. */
export function showSaved(change: PreferenceChange): void {
  snackbar.showToast(savedText(change));
}
