import { translate } from '../../foundation/i18n/translate.ts';
import { onEnd } from '../../foundation/lifetime.ts';
import { Logger } from '../../foundation/logger.ts';
import type { WebSocketClient } from '../../foundation/net/socket.ts';
import { DialogElement } from '../../ui/notices/dialog.ts';
import type { DialogConfig, OpenDialog } from '../../ui/notices/dialog-config.ts';
import { Snackbar, snackbar } from '../../ui/notices/snackbar.ts';
import type { Vote } from './tag-messages.ts';

const log = new Logger('tags');

/** Which texts describe the motifs of a panel: those of the tree, or an older edition with or without the positional ones. */
export type DescriptionSource = 'tree' | 'list' | 'tactics';

/** What the dialogs know of the panel that opens them. */
export interface TagContext {
  socket: WebSocketClient;
  tagType: number;
  targetType: number;
  useModifiers: boolean;
  descriptions: DescriptionSource;
  /** Ends with the next thing that the user opens from the panel, and when the panel hides. */
  life: AbortSignal;
  /** Gives a tag to what the panel shows now. */
  add(tagId: number, details?: Partial<Pick<Vote, 'modifierIds' | 'suggMove'>>): void;
}

/**
 * Opens a dialog that closes at the latest when `life` ends. A phone has room for one: the dialog that has led here makes
 * way for it, and returns unless it has been closed.
 */
export function openDialog(conf: DialogConfig, life: AbortSignal, origin?: OpenDialog): DialogElement {
  origin?.hide(true);
  const dialog = DialogElement.create({
    ...conf,
    closeCallback: (closed) => {
      conf.closeCallback?.(closed);
      origin?.show(true);
    },
  });
  onEnd(life, () => dialog.close());
  return dialog;
}

/** Tells the user that a dialog's code or texts could not be fetched. */
export function noticeMissing(error: unknown): void {
  log.error(error, 'could not open a dialog');
  snackbar.showToast(translate('This part of the app could not be loaded.'), Snackbar.ERROR_TIMEOUT);
}
