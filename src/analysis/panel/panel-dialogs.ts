import { onEnd } from '../../foundation/lifetime.ts';
import type { DialogElement } from '../../ui/notices/dialog.ts';

/** The open dialogs of a panel, at most one of each kind. */
export class PanelDialogs {
  private readonly _open = new Map<string, DialogElement>();

  /** The dialogs close when `life` ends. */
  constructor(life: AbortSignal) {
    onEnd(life, () => {
      for (const dialog of this._open.values()) dialog.close(true);
    });
  }

  /** Opens a dialog, unless one of its kind is open. */
  open(kind: string, create: () => DialogElement): void {
    if (this._open.get(kind)?.closed ?? true) this._open.set(kind, create());
  }
}
