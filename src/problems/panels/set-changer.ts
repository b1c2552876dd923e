/*
 * Loads the tree of tactic or endgame sets over the socket, draws it with a view that is imported
 * on demand, and asks for a change when a set is tapped. The first connection to the page starts
 * the listener and the first load; a failed load leaves a note from which the user can try again.
 * A finished change is announced by the listener for `update-problem-set`, not by the promise of
 * the request. One abort signal ends the listener and is handed to the drawn tree.
 */
import './set-changer.css';
import { EventElement } from '../../foundation/component/event-element.ts';
import { translate } from '../../foundation/i18n/translate.ts';
import { onEnd } from '../../foundation/lifetime.ts';
import { Logger } from '../../foundation/logger.ts';
import { fill } from '../../foundation/markup.ts';
import { ask, hear } from '../../foundation/net/ask.ts';
import { socketOf } from '../../foundation/net/element-socket.ts';
import { LatestReply } from '../../foundation/net/latest-reply.ts';
import type { RequestError } from '../../foundation/net/requests.ts';
import type { WebSocketClient } from '../../foundation/net/socket.ts';
import { withWaitNotice } from '../../ui/notices/long-wait.ts';
import { ENDGAMES, type ProblemKind, TACTICS } from '../problem-kinds.ts';
import { problemMessages } from '../problem-messages.ts';
import type { SetChange } from '../records.ts';
import { failureNote, note } from './panel-note.ts';
import type { SetTreeNode, SetTreeReply } from './panel-records.ts';

const log = new Logger('set-changer');

/**
 * The tree of the problem sets of its `set-type`. A tap on a set makes it the current one. Removing the element from
 * the page destroys it.
 */
export class SetChanger extends EventElement<{ problemSetChanged: SetChange }> {
  /**
   * Aborted by `destroy` and not renewed, so a destroyed element stays dead even if it is put back
   * into the page.
   */
  private readonly _life = new AbortController();
  private readonly _tree = new LatestReply();
  private _socket: WebSocketClient | undefined;

  connectedCallback(): void {
    // Moving the element connects it again. Without this check it would listen twice, and one
    // change would fire two events.
    if (this._socket) return;
    const { signal } = this._life;
    this._socket = socketOf(this);
    onEnd(signal, () => this._tree.forget());
    hear(this._socket, problemMessages, 'update-problem-set', (change) => this._setChanged(change), signal);
    this.show();
  }

  disconnectedCallback(): void {
    // A move disconnects and reconnects the element within the same script, so the check has to
    // wait until that script is done.
    queueMicrotask(() => {
      if (!this.isConnected) this.destroy(); // otherwise it was only moved
    });
  }

  /** Shows and loads the tree of sets. */
  show(): void {
    // Undoes `hide`, but also asks for the tree anew on each call, which is what the retry in the
    // failure note relies on.
    this.classList.remove('ov-hidden');
    fill(this, note(translate('Loading...')));
    const request = ask(socketOf(this), problemMessages, 'get-problem-set-tree', { problemSetType: this._kind.type });
    this._tree.of(withWaitNotice(request)).then(
      (reply) => this._treeArrived(reply),
      ({ message }: RequestError) => {
        this._fail();
        window.alert(`error:${message}`);
      },
    );
  }

  hide(): void {
    this.classList.add('ov-hidden');
  }

  /** Asks the service to change the set. "problemSetChanged" fires when that is done. */
  changeProblemSet(problemSetId: number | string, getNextAfterChange = false): void {
    // The request names the kind by a word, while `_setChanged` compares a number: set type 1
    // sends "endgame" and waits for a `problemType` of 1.
    const data = { problemType: this._kind.singular, problemSetId, getNextAfterChange };
    const change = ask(socketOf(this), problemMessages, 'update-problem-set', data);
    // Just the failure is handled here, because a success reaches `_setChanged` through the
    // listener.
    withWaitNotice(change).catch(({ message }: RequestError) => window.alert(`error:${message}`));
  }

  override destroy(): void {
    this._life.abort();
  }

  private get _kind(): ProblemKind {
    // A missing attribute becomes 0 through `Number(null)`. Whatever is not the endgame number
    // counts as tactics.
    return Number(this.getAttribute('set-type')) === ENDGAMES.type ? ENDGAMES : TACTICS;
  }

  private _treeArrived({ tacticSetsTree, endgameSetsTree }: SetTreeReply): void {
    const root = this._kind === TACTICS ? tacticSetsTree : endgameSetsTree;
    // A reply that lacks the tree of this kind gets the failure note, but no alert.
    if (root) void this._showTree(root);
    else this._fail();
  }

  private _fail(): void {
    this.replaceChildren(failureNote(() => this.show()));
  }

  private async _showTree(root: SetTreeNode): Promise<void> {
    try {
      // Both a failed download of the view and an error while drawing end in the `catch`, so the
      // user gets a retry instead of an endless loading note.
      const { showSetTree } = await import('./views/set-tree.ts');
      showSetTree(this, root, (id) => this.changeProblemSet(id), this._life.signal);
    } catch (error) {
      log.error(error, 'could not show the sets');
      this._fail();
    }
  }

  private _setChanged(change: SetChange): void {
    // The listener can hear replies about the other kind, which must not be passed on. Refusals
    // are left to the rejected request, which shows the alert.
    if (!change.errorResult && change.problemType === this._kind.type) this.fire('problemSetChanged', change);
  }
}

customElements.define('set-changer', SetChanger);
