import type { EventAggregator } from '../../foundation/events.ts';
import { translate } from '../../foundation/i18n/translate.ts';
import { html } from '../../foundation/markup.ts';
import { DialogElement } from '../../ui/notices/dialog.ts';
import type { SetChange } from './problem-set.ts';
import type { ScreenContext } from './screen-context.ts';

const DIALOG_CLASS = 'ov-change-set-dialog';

/** Lets the user choose another set. The code of the chooser must be there. */
export function openChangeSetDialog({ kind, conf, set }: ScreenContext, isSecure: boolean): void {
  const close = () => {
    for (const dialog of document.querySelectorAll<DialogElement>(`ov-dialog.${DIALOG_CLASS}`)) dialog.close();
  };
  close();
  const port = conf.wsPort !== undefined && html` websocketPort="${conf.wsPort}"`;
  const dialog = DialogElement.create({
    title: translate('Change problem set'),
    verticalCenter: false,
    dialogClass: DIALOG_CLASS,
    content: html`<set-changer set-type="${kind.type}"${port}${isSecure && html` ssl="true"`}></set-changer>`,
    buttons: [{ label: translate('Cancel'), action: close }],
  });
  const chooser = dialog.querySelector<HTMLElement & EventAggregator<{ problemSetChanged: SetChange }>>('set-changer');
  chooser?.on('problemSetChanged', (change) => {
    if (change.retData?.fromProblems) return;
    set.show(change);
    close();
  });
}
