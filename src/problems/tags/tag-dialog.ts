import { translate } from '../../foundation/i18n/translate.ts';
import { onEnd } from '../../foundation/lifetime.ts';
import { Logger } from '../../foundation/logger.ts';
import type { WebSocketClient } from '../../foundation/net/socket.ts';
import { DialogElement } from '../../ui/notices/dialog.ts';
import type { DialogConfig, OpenDialog } from '../../ui/notices/dialog-config.ts';
import { snackbar } from '../../ui/notices/snackbar.ts';
import type { Vote } from './tag-messages.ts';

const log = new Logger('tags');

/**
 * The texts that describe the motifs: those of the tree, or the older ones with ("list") or without ("tactics")
 * positional motifs.
 */
export type DescriptionSource = 'tree' | 'list' | 'tactics';

/** What the dialogs need to know about the panel that opens them. */
export interface TagContext {
  socket: WebSocketClient;
  tagType: number;
  targetType: number;
  useModifiers: boolean;
  descriptions: DescriptionSource;
  /** Ends when the user opens something else from the panel, or when the panel hides. */
  life: AbortSignal;
  /** Adds a tag to the panel's current target. */
  add(tagId: number, details?: Partial<Pick<Vote, 'modifierIds' | 'suggMove'>>): void;
}

/**
 * Opens a dialog that closes at the latest when `life` ends. A phone has room for only one, so `origin`, the dialog
 * from which this one opens, is hidden meanwhile. It returns unless it has been closed.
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

/** Tells the user that the code or the texts of a dialog could not be loaded. */
export function noticeMissing(error: unknown): void {
  log.error(error, 'could not open a dialog');
  snackbar.showLongToast(translate('This part of the app could not be loaded.'));
}
