import type { LinearProgressElement } from '../../ui/controls/linear-progress.ts';
import { withWaitNotice } from '../../ui/notices/long-wait.ts';
import { snackbar } from '../../ui/notices/snackbar.ts';

/** Shows a progress bar while a form is being sent. Meanwhile, further calls with this bar do nothing. */
export async function whileBusy(bar: LinearProgressElement | null, send: () => Promise<void>): Promise<void> {
  if (bar && !bar.closed) return;
  bar?.open();
  snackbar.hide(); // it may show why the last attempt failed
  try {
    await withWaitNotice(send());
  } finally {
    bar?.close();
  }
}
