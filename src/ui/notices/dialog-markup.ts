import { translate } from '../../foundation/i18n/translate.ts';
import { html, type Markup } from '../../foundation/markup.ts';
import { uniqueId } from '../../foundation/util/ids.ts';
import { ButtonElement } from '../controls/button.ts';
import { CardElement } from '../controls/card.ts';
import { SelectElement } from '../controls/select.ts';
import { Form } from '../form/form.ts';
import type { DialogButton, DialogConfig } from './dialog.ts';

/** What stands inside a dialog: a card of title bar, body and buttons. */
export function dialogMarkup(conf: DialogConfig, buttons: DialogButton[], titleId: string): Markup {
  const card = CardElement.create({
    classes: 'ov-dialog-card',
    titleClasses: 'ov-dialog-header',
    titleIcon: 'close',
    titleIconLabel: translate('Close dialog'),
    titleIconClasses: `ov-dialog-close ${conf.closeButton === false ? 'ov-hidden' : ''}`,
    titleText: conf.title,
    titleId,
    bodyContentClasses: 'ov-dialog-body',
    bodyContent: conf.formJson ? Form.create(conf.formJson) : conf.content,
    actionsClasses: 'ov-dialog-buttons',
    actionsContent: html`${buttons.map(buttonMarkup)}`,
  });
  const markers = [conf.dimming === false && ' ov-dialog-no-dimming', conf.modal === false && ' ov-dialog-no-modal'];
  return html`<div class="ov-dialog-container${markers}" id="${uniqueId()}" tabindex="0">${card}</div>`;
}

function buttonMarkup(button: DialogButton): Markup {
  if (button.choices) return SelectElement.create({ ...button, label: String(button.label ?? '') });
  return ButtonElement.create({ ...button, classes: `ov-dialog-action-button ${button.classes ?? ''}` });
}
