import { UnsentList } from '../../foundation/storage/unsent-list.ts';
import type { Draft } from './comment-drafts.ts';

/** Drafts that earlier runs of the app have left, until a panel takes them. */
let leftOver: Draft[] | undefined;

/** A panel's drafts that aren't in its form. The device stores all drafts until the service has them. */
export class WaitingDrafts {
  private readonly _drafts: Draft[] = [];
  private readonly _onDevice = new UnsentList<Draft>('unsent-comments', ({ id }) => id);

  constructor() {
    leftOver ??= this._onDevice.all;
  }

  add(draft: Draft): void {
    this._drafts.push(draft);
    this.keep(draft);
  }

  /** Removes a draft from the list and returns it. It stays on the device. */
  take(matches: (draft: Draft) => boolean): Draft | undefined {
    for (const drafts of [this._drafts, leftOver ?? []]) {
      const index = drafts.findIndex(matches);
      if (index >= 0) return drafts.splice(index, 1)[0];
    }
    return undefined;
  }

  /** Stores the current state of a draft on the device, wherever the draft is. */
  keep(draft: Draft): void {
    this._onDevice.put(draft);
  }

  /** Deletes a draft from the device: the service has it, or the user has discarded it. */
  forget(draft: Draft): void {
    this._onDevice.remove(draft);
  }
}
