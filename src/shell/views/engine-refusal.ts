import { translate } from '../../foundation/i18n/translate.ts';
import { html } from '../../foundation/markup.ts';
import { DialogElement } from '../../ui/notices/dialog-element.ts';
import { appFeatures } from '../app-feature.ts';

/** Why the user may not use an engine now; undefined if that is allowed. */
export function engineRefusal(): string | undefined {
  return appFeatures.map((feature) => feature.forbidsEngines?.()).findLast(Boolean);
}

export function refuseEngine(reason: string): void {
  DialogElement.showError(html`${reason}`, translate('Analysis board not allowed'));
}
