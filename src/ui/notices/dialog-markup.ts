import { ComponentFactory } from '../../foundation/component/factory.ts';
import { translate } from '../../foundation/i18n/translate.ts';
import { html, type Markup, type MarkupText } from '../../foundation/markup.ts';
import { uniqueId } from '../../foundation/util/ids.ts';
import { type ButtonConfig, ButtonElement } from '../controls/button.ts';
import { CardElement } from '../controls/card.ts';
import type { Choice } from '../controls/select.ts';
import type { FormJson } from '../form/form.ts';

/** What a dialog shows. Title and content are markup: escape names and typed text. */
export interface DialogLook {
  title?: MarkupText;
  content?: MarkupText;
  /** Takes the place of `content`. */
  formJson?: FormJson;
  closeButton?: boolean;
  /** With false the Tab key and a finger reach the page behind the dialog. */
  modal?: boolean;
  /** With false a finger reaches the page behind the dialog, such as the board that it stands beside. */
  dimming?: boolean;
}

/** A button, or with `choices` a select. */
export interface DialogButtonLook extends ButtonConfig {
  choices?: Choice[];
}

/** The content of a dialog: a card with title bar, body and buttons. */
export function dialogMarkup(conf: DialogLook, buttons: DialogButtonLook[], titleId: string): Markup {
  const card = CardElement.create({
    classes: 'ov-dialog-card',
    titleClasses: 'ov-dialog-header',
    titleIcon: 'close',
    titleIconLabel: translate('Close dialog'),
    titleIconClasses: `ov-dialog-close ${conf.closeButton === false ? 'ov-hidden' : ''}`,
    titleText: conf.title,
    titleId,
    bodyContentClasses: 'ov-dialog-body',
    bodyContent: conf.formJson ? ComponentFactory.create('ov-form', conf.formJson) : conf.content,
    actionsClasses: 'ov-dialog-buttons',
    actionsContent: html`${buttons.map(buttonMarkup)}`,
  });
  const markers = [conf.dimming === false && ' ov-dialog-no-dimming', conf.modal === false && ' ov-dialog-no-modal'];
  return html`<div class="ov-dialog-container${markers}" id="${uniqueId()}" tabindex="-1">${card}</div>`;
}

function buttonMarkup(button: DialogButtonLook): Markup {
  if (button.choices) return ComponentFactory.create('ov-select', { ...button, label: String(button.label ?? '') });
  return ButtonElement.create({ ...button, classes: `ov-dialog-action-button ${button.classes ?? ''}` });
}
