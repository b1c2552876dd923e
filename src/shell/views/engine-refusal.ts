import './engine-refusal.css';
import { translate } from '../../foundation/i18n/translate.ts';
import { html } from '../../foundation/markup.ts';
import { DialogElement } from '../../ui/notices/dialog-element.ts';
import { type AppFeature, appFeatures } from '../app-feature.ts';

/**
 * The feature in which something has to end before the user may use an engine; undefined if there is none. The user may
 * be in another view.
 */
export function engineRefusal(): AppFeature | undefined {
  return appFeatures.findLast((feature) => feature.forbidsEngines?.());
}

/** Explains why engines are forbidden, with a link to the feature, unless the user is already there. */
export function refuseEngine({ forbidsEngines, view, address }: AppFeature, present: string | undefined): void {
  const { reason, label } = forbidsEngines?.() ?? {};
  const link = html`<a class="ov-mobile-route-link ov-refusal-link" href="${address}">${label}</a>`;
  DialogElement.showError(html`${reason}${view !== present && link}`, translate('Analysis board not allowed'));
}
