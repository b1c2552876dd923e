import { translate } from '../../foundation/i18n/translate.ts';
import { snackbar } from '../../ui/notices/snackbar.ts';
import type { PreferenceChange } from './preferences.ts';

/** Says that a preference has been saved, and whether the page must be reloaded. */
export function savedText({ requiresReload }: PreferenceChange): string {
  return requiresReload ? translate('Setting saved, requires page reload') : translate('Setting saved');
}

export function showSaved(change: PreferenceChange): void {
  snackbar.showToast(savedText(change));
}
