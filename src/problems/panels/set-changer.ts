import './set-changer.css';
import { applyMixins, EventAggregator } from '../../foundation/events.ts';
import { translate } from '../../foundation/i18n/translate.ts';
import { EventDelegator } from '../../foundation/input/delegator.ts';
import { onEnd } from '../../foundation/lifetime.ts';
import { Logger } from '../../foundation/logger.ts';
import { fill } from '../../foundation/markup.ts';
import { onMessage, socketOf } from '../../foundation/net/element-socket.ts';
import { ENDGAMES, type ProblemKind, TACTICS } from '../problem-kinds.ts';
import type { SetChange } from '../records.ts';
import { type SetTreeNode, type SetTreeReply, setTreeRequest } from './panel-messages.ts';
import { failureNote, note, RETRY_BUTTON } from './panel-note.ts';

const log = new Logger('set-changer');

/** The tree of the problem sets of its `set-type`. A tap on one makes it the current set. It ends when it leaves the page. */
export class SetChanger extends HTMLElement {
  private readonly _life = new AbortController();
  private _request: ReturnType<typeof setTreeRequest> | undefined;

  constructor() {
    super();
    this.initAggregator();
  }

  connectedCallback(): void {
    if (this._request) return;
    const { signal } = this._life;
    const socket = socketOf(this);
    const taps = new EventDelegator();
    taps.delegate(this, 'tap', RETRY_BUTTON, () => this.show());
    onEnd(signal, () => taps.destroy());
    this._request = setTreeRequest(socket, (reply) => this._treeArrived(reply), signal);
    onMessage(socket, 'update-problem-set-result', (change: SetChange) => this._setChanged(change), signal);
    this.show();
  }

  disconnectedCallback(): void {
    queueMicrotask(() => {
      if (!this.isConnected) this.destroy(); // else it was only moved
    });
  }

  /** Asks for the sets anew. */
  show(): void {
    this.classList.remove('ov-hidden');
    fill(this, note(translate('Loading...')));
    this._request?.send({ problemSetType: this._kind.type });
  }

  hide(): void {
    this.classList.add('ov-hidden');
  }

  /** Asks the service for another set. "problemSetChanged" follows. */
  changeProblemSet(problemSetId: number | string, getNextAfterChange = false): void {
    const data = { problemType: this._kind.singular, problemSetId, getNextAfterChange };
    socketOf(this).send({ eventName: 'update-problem-set', data });
  }

  destroy(): void {
    this._life.abort();
  }

  private get _kind(): ProblemKind {
    return Number(this.getAttribute('set-type')) === ENDGAMES.type ? ENDGAMES : TACTICS;
  }

  private _treeArrived(reply: SetTreeReply | undefined): void {
    const root = reply?.[`${this._kind.singular}SetsTree`];
    if (root) void this._showTree(root);
    else fill(this, failureNote());
    if (reply?.errorResult) window.alert(`error:${reply.errorResult}`);
  }

  private async _showTree(root: SetTreeNode): Promise<void> {
    try {
      const { showSetTree } = await import('./views/set-tree.ts');
      showSetTree(this, root, (id) => this.changeProblemSet(id), this._life.signal);
    } catch (error) {
      log.error(error, 'could not show the sets');
      fill(this, failureNote());
    }
  }

  private _setChanged(change: SetChange): void {
    if (change.errorResult) window.alert(`error:${change.errorResult}`);
    else if (change.problemType === this._kind.type) this.fire('problemSetChanged', change);
  }
}

export interface SetChanger extends EventAggregator<{ problemSetChanged: SetChange }> {}
applyMixins(SetChanger, EventAggregator);
customElements.define('set-changer', SetChanger);
