import type { DialogButton } from '../../ui/notices/dialog-config.ts';
import type { NotifyButton } from '../notify/notify-panel.ts';
import type { Playing } from '../playing.ts';

/** What a dialog's button does that sends something to the service. Without a connection, the dialog stays open. */
export const sendAndClose =
  (playing: Playing, send: () => void): DialogButton['action'] =>
  ({ dialog }) => {
    if (!playing.checkConnected()) return;
    dialog.close();
    send();
  };

/** A notification's button that sends something to the service. Without a connection, the notification stays open. */
export const sendingButton = (playing: Playing, label: string, send: (panel: HTMLElement) => void): NotifyButton => ({
  label,
  action: ({ notifyPanel }) => {
    if (!playing.checkConnected()) return;
    send(notifyPanel);
    notifyPanel.close();
  },
});
