import type { LinearProgressElement } from '../../ui/controls/progress.ts';
import { explained } from '../../ui/notices/long-wait.ts';
import { snackbar } from '../../ui/notices/snackbar.ts';

/** Sends a form while its bar runs. A second tap meanwhile does nothing. */
export async function whileBusy(bar: LinearProgressElement | null, send: () => Promise<void>): Promise<void> {
  if (bar && !bar.closed) return;
  bar?.open();
  snackbar.hide(); // it tells why the last try failed
  try {
    await explained(send());
  } finally {
    bar?.close();
  }
}
