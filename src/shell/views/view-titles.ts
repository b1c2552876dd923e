import { translate } from '../../foundation/i18n/translate.ts';
import { featureOf } from '../app-feature.ts';

/** What a screen reader calls a view. */
export function viewTitle(view: string, subView = ''): string {
  const { title, pages } = featureOf(view) ?? {};
  return translate(pages?.[subView.slice(view.length + 1)] ?? title ?? 'Home');
}
