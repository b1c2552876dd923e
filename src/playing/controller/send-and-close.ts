import type { DialogButton } from '../../ui/notices/dialog-config.ts';
import type { Playing } from '../playing.ts';

/** What a dialog's button does that sends something to the service. Without a connection, the dialog stays open. */
export const sendAndClose =
  (playing: Playing, send: () => void): DialogButton['action'] =>
  ({ dialog }) => {
    if (!playing.checkConnected()) return;
    dialog.close();
    send();
  };
