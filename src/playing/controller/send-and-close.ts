import type { OpenDialog } from '../../ui/notices/dialog-config.ts';
import type { NotifyPanel } from '../notify/notify-panel.ts';
import type { Playing } from '../playing.ts';

/**
 * The action of a button that closes its dialog or notification, and sends something to the service. Without a
 * connection, it shows a notice instead.
 */
export const sendAndClose =
  (playing: Playing, send: (closed: HTMLElement) => void) =>
  (press: { dialog: OpenDialog } | { notifyPanel: NotifyPanel }): void => {
    if (!playing.checkConnected()) return;
    const place = 'dialog' in press ? press.dialog : press.notifyPanel;
    place.close();
    send(place);
  };
