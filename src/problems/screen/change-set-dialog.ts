/*
 * Opens a dialog around the `set-changer` element and closes it once that element reports a
 * change. Nothing here loads the new set.
 */
import type { EventAggregator } from '../../foundation/events.ts';
import { translate } from '../../foundation/i18n/translate.ts';
import { html } from '../../foundation/markup.ts';
import { DialogElement } from '../../ui/notices/dialog.ts';
import { cancelButton } from '../../ui/notices/stock-dialogs.ts';
import type { SetChange } from '../records.ts';
import type { ScreenContext } from './screen-context.ts';

/** Lets the user choose another set. The code of `set-changer` must have loaded. */
export function openChangeSetDialog({ kind, conf }: ScreenContext, isSecure: boolean): void {
  const port = conf.wsPort !== undefined && html` websocketPort="${conf.wsPort}"`;
  const dialog: DialogElement = DialogElement.create({
    title: translate('Change problem set'),
    dialogClass: 'ov-change-set-dialog',
    onlyOne: true,
    content: html`<set-changer set-type="${kind.type}"${port}${isSecure && html` ssl="true"`}></set-changer>`,
    buttons: [cancelButton()],
  });
  // The element must already be defined at this point, because a plain, unknown element has no
  // `on` method and the call would throw.
  const chooser = dialog.querySelector<HTMLElement & EventAggregator<{ problemSetChanged: SetChange }>>('set-changer');
  chooser?.on('problemSetChanged', ({ retData }) => {
    // A change that carries `fromProblems` leaves the dialog open; one without `retData` closes
    // it.
    if (!retData?.fromProblems) dialog.close();
  });
}
