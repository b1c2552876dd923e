import { UnsentList } from '../../foundation/storage/unsent-list.ts';
import type { Draft } from './comment-drafts.ts';

/** What earlier runs of the app have left, until a panel of this one takes it. */
let leftOver: Draft[] | undefined;

/** The drafts of a panel that have no place in its form. The device keeps them until the server has them. */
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

  /** Hands out a draft, which the device still keeps. */
  take(matches: (draft: Draft) => boolean): Draft | undefined {
    for (const drafts of [this._drafts, leftOver ?? []]) {
      const index = drafts.findIndex(matches);
      if (index >= 0) return drafts.splice(index, 1)[0];
    }
    return undefined;
  }

  /** Has the device keep a draft as it is now, wherever it is. */
  keep(draft: Draft): void {
    this._onDevice.put(draft);
  }

  /** The server has the draft, or its author has given it up. */
  forget(draft: Draft): void {
    this._onDevice.remove(draft);
  }
}
