/*
 * Opens a dialog with a progress bar while a request is under way, then shows the outcome in the
 * same element. The caller has already started the request and passes its promise, with texts for
 * the failures it can explain.
 */
import { translate } from '../../foundation/i18n/translate.ts';
import { Logger } from '../../foundation/logger.ts';
import { fill, html, type Markup, type MarkupText } from '../../foundation/markup.ts';
import type { RequestError } from '../../foundation/net/requests.ts';
import { LinearProgressElement } from '../../ui/controls/linear-progress.ts';
import { DialogElement } from '../../ui/notices/dialog.ts';

interface Work {
  title: MarkupText;
  waiting: string;
  barClass: string;
  reply: Promise<Markup>;
  /** Explains a failure, by the service's error code. */
  failures: Record<string, (error: RequestError) => MarkupText>;
}

const logger = new Logger('opening-training-ui');

/** Shows in a dialog that the service is working, and then its reply, or why there is none. */
export function showProgress(work: Work, dialogClass = '', okLabel?: string): void {
  const { title, waiting, barClass, reply, failures } = work;
  const bar = LinearProgressElement.create({ closed: false }, barClass);
  const content = html`<div role="status" class="ov-ot-analyse-moves-dialog-msg">${waiting}${bar}</div>`;
  const dialog = DialogElement.showInfo(content, title, dialogClass, okLabel);
  const show = (text: MarkupText) => {
    // Looked up only once the outcome is there; without the element, nothing is shown.
    const place = dialog.querySelector('[role=status]');
    if (place) fill(place, html`${text}`);
  };
  reply.then(show, (error: RequestError) => {
    logger.error(error, 'the server did not do its work');
    // The error's message serves as the key. One without an entry, such as an unforeseen failure,
    // gets the general text.
    show(failures[error.message]?.(error) ?? translate('The server did not answer. Please try again.'));
  });
}
