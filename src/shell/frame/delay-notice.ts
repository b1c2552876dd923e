/*
 * Shows a toast for ten seconds when the message "changes-waiting" comes in on the socket client
 * for the given port.
 */
import { translate } from '../../foundation/i18n/translate.ts';
import { hear } from '../../foundation/net/ask.ts';
import { WebSocketClient } from '../../foundation/net/socket.ts';
import { snackbar } from '../../ui/notices/snackbar.ts';
import { waitingMessages } from '../views/waiting-messages.ts';

const NOTICE_MS = 10_000;

/** Tells the user when the service can't save their changes for a while. */
export function tellOfDelays(port: number, life: AbortSignal): void {
  const tell = () => {
    // Translated only when the message comes, so the catalogue needn't be loaded when listening
    // starts.
    const text = translate("Your changes can't be saved right now. They will be saved as soon as possible.");
    snackbar.showToast(text, NOTICE_MS);
  };
  hear(WebSocketClient.init([], { port }), waitingMessages, 'changes-waiting', tell, life);
}
