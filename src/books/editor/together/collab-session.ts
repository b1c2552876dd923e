// How several people write one book at the same time.
//
// What somebody has written stays when another author, who hasn't seen it yet, deletes or replaces the text around it.
// An undo takes back only the user's own changes. What is written without a connection, or just before the page closes,
// arrives later. In the end, all editors show the same book.
//
// The way of a change, from the keyboard to the other editors:
//
// 1. The editor shows it at once. `unconfirmed-steps.ts` collects its steps, and this file sends them. If the service
//    doesn't confirm them soon, `../unsent/unsent-saver.ts` stores them on the device.
// 2. `service/books/shared-text.ts` accepts steps only if they are based on the latest version of the book, and all
//    editors are told which steps it has accepted. Otherwise, the sender first receives what it has missed, and then
//    sends its steps again.
// 3. In the other editors, `rebase.ts` reverts the user's own unconfirmed steps, applies the received ones, and repeats
//    the user's on top of them, as `apply-step.ts` adapts them. If that changes or moves a line in which a keyboard is
//    composing a word, the editor shows it only after the end of the word.
// 4. Then `rebase.ts` also corrects what steps can't express: `restore-text.ts` gives text and cursors a new paragraph if
//    theirs is gone, and `merge-games.ts` merges games that both sides have changed.
//
// Besides, `undo-history.ts` keeps others' text in an undo, and `replace-book.ts` keeps it in an import. After a long
// absence, or if a step doesn't fit, the service sends the whole book, and `document-diff.ts` finds the steps that lead to
// it.
//
// All this relies on parts of ProseMirror that the library doesn't declare: how its undo history keeps steps, and how
// positions are found again after a step was reverted and repeated. Only `undo-history.ts`, `step-log.ts` and
// `prosemirror-internals.ts` use them.
//
// After a change, run `npm run fuzz`: up to three people write books over bad connections, and no word may be lost.

import type { Node } from 'prosemirror-model';
import { EditorState, type Plugin, type Transaction } from 'prosemirror-state';
import { Step } from 'prosemirror-transform';
import { Logger } from '../../../foundation/logger.ts';
import { readReply } from '../../../foundation/net/read-reply.ts';
import { adaptSteps } from './adapt-steps.ts';
import { stepsBetween } from './document-diff.ts';
import { Draft } from './draft.ts';
import { isEqual } from './merge-pgn.ts';
import { markReceived } from './prosemirror-internals.ts';
import { rebase, repairRebase, withoutUndone } from './rebase.ts';
import { UnconfirmedPlugin } from './unconfirmed-steps.ts';

/** Steps to be sent to the service, which are based on this version of the document. */
export interface OwnSteps {
  version: number;
  steps: readonly Step[];
  clientID: string | number;
}

/** Steps that the service has accepted, and the version after them. */
export interface TakenSteps {
  version: number;
  steps: { step: unknown; client_id: string | number }[];
}

/** The version that an editor has, if it wants the steps since, and its id. */
export interface KnownText extends Pick<OwnSteps, 'clientID'> {
  version?: number;
}

/** A document to begin with, and the steps of an earlier page that weren't confirmed. */
export interface BegunText extends Partial<OwnSteps> {
  document: Node;
  version: number;
}

/** The part of the editor that the session needs. */
interface CollabHost {
  getState(): EditorState;
  /** Shows a new state, which is the result of these transactions, and calls `sendOwn`. */
  show(state: EditorState, transactions: readonly Transaction[]): void;
  /** Whether a state with others' changes can't be shown yet. Call `goOn` when it can. */
  mustWait(state: EditorState): boolean;
  /** Whether a message would be sent at once. */
  isConnected(): boolean;
  send(steps: OwnSteps): void;
  /**
   * Requests all steps since a version; pass the reply to `resume`. Without a version, or if the service doesn't know
   * the steps any more, it sends the whole document: pass that to `merge`.
   */
  reload(known: KnownText): void;
}

/** A merged state that isn't shown yet, and the service's document below it. */
interface Merged {
  draft: Draft;
  confirmed: Node;
}

const MAX_STEPS = 500;
const log = new Logger('book-merge');

/**
 * Keeps an editor's document in step with the service's, and so with those of all other editors. The service accepts
 * steps only if they are based on its current version, and tells all editors which ones it has accepted.
 */
export class CollabSession {
  private readonly _ownId: string | number;
  /** The id for the unconfirmed steps. Those of an earlier page keep its id, because the service may have them already. */
  private _clientId!: string | number;
  private readonly _host: CollabHost;
  /** How many steps the next message may have: fewer after one that was too long. */
  private _mostSteps = MAX_STEPS;
  /**
   * Steps that arrived while a reply to `reload` was pending, or that can't be shown yet. Some may be newer than the
   * reply.
   */
  private _held: TakenSteps[] | undefined;
  /** Shows what only waits for `goOn`. A later request makes it obsolete: its reply has all of that. */
  private _showWaiting: (() => void) | undefined;
  /** The service's document at `version`, without the unconfirmed steps. */
  private _confirmed!: Node;

  constructor(clientId: string, host: CollabHost) {
    this._ownId = clientId;
    this._host = host;
  }

  get version(): number {
    return this._own.version;
  }

  /** Whether this editor has changes that the service hasn't confirmed. */
  get hasUnconfirmed(): boolean {
    return this._own.steps.length > 0;
  }

  private get _own() {
    return UnconfirmedPlugin.getState(this._host.getState()) ?? { version: 0, steps: [] };
  }

  /**
   * Makes the state for a document. If it has steps of an earlier page, call `catchUp` once it is shown: the reply
   * tells by that page's id which of them the service has accepted.
   */
  begin(plugins: readonly Plugin[], { document, version, steps = [], clientID }: BegunText): EditorState {
    this._mostSteps = MAX_STEPS;
    this._hold(undefined);
    this._confirmed = document;
    this._clientId = clientID ?? this._ownId;
    const state = EditorState.create({ doc: document, plugins });
    const begun = state.apply(state.tr.setMeta(UnconfirmedPlugin, { version, steps: [] }));
    const { tr } = begun;
    for (const step of steps) tr.step(step);
    return begun.apply(tr.setMeta('addToHistory', false));
  }

  /** What another page needs to continue in place of this one. */
  get unconfirmed(): Required<BegunText> {
    const { version, steps } = this._own;
    return {
      document: this._confirmed,
      version,
      steps: steps.map(({ step }) => step),
      clientID: this._clientId,
    };
  }

  /** Sends the unconfirmed steps. Call it after each transaction. */
  sendOwn(): void {
    if (this.isTooLong) this._leaveOutUndone();
    else if (this.hasUnconfirmed && !this._held && this._host.isConnected()) {
      // The rest is sent when these are confirmed. After hours offline, one message for all steps would be too long.
      const steps = this._own.steps.slice(0, this._mostSteps).map(({ step }) => step);
      this._host.send({ version: this.version, steps, clientID: this._clientId });
    }
  }

  /** Call this if the last message was too long for the service. Sends fewer steps. */
  sendLess(): void {
    if (!this.hasUnconfirmed) return;
    this._mostSteps = Math.floor(Math.min(this._own.steps.length, this._mostSteps) / 2);
    this.sendOwn();
  }

  /** Whether a single change is too long for the service. It holds up all later ones until the user undoes it. */
  get isTooLong(): boolean {
    return this._mostSteps === 0;
  }

  /** Removes steps that were undone from those to be sent. If there were any, sends the others. */
  private _leaveOutUndone(): void {
    const { steps, version } = this._own;
    if (withoutUndone(steps).length < steps.length) this._show(this._rebase(0, [], version));
  }

  /** Applies steps of any editor, including this one. Ignores steps that the document already has. */
  receive(taken: TakenSteps): void {
    const { version, steps } = taken;
    this._held?.push(taken);
    if (this._held || this.version >= version) return;
    const own = this._own.steps;
    const asReply = (step: Step | undefined) => step && readReply(JSON.stringify(step));
    const isOwn = (i: number) =>
      steps[i]?.client_id === this._clientId && isEqual(steps[i]?.step, asReply(own[i]?.step));
    const firstOther = steps.findIndex((_, i) => !isOwn(i));
    const confirmed = firstOther < 0 ? steps.length : firstOther;
    let merged: Merged;
    try {
      const { schema } = this._host.getState();
      const others = steps.slice(confirmed).map(({ step }) => Step.fromJSON(schema, step));
      merged = this._rebase(confirmed, others, this.version + steps.length);
    } catch (error) {
      log.error(error, 'received steps do not fit, so the whole book is requested');
      this._hold([]);
      this._host.reload({ clientID: this._clientId });
      return;
    }
    if (this._host.mustWait(merged.draft.getState()))
      this._hold([taken], () => this.resume({ version: this.version, steps: [] }));
    else this._show(merged);
  }

  /** Shows what had to wait. */
  goOn(): void {
    this._showWaiting?.();
  }

  private _hold(steps: TakenSteps[] | undefined, showWaiting?: () => void): void {
    this._held = steps;
    this._showWaiting = showWaiting;
  }

  /**
   * Applies others' steps before our unconfirmed ones. The oldest `taken` of ours are left out, because the service has
   * accepted them. Throws if the steps don't fit.
   */
  private _rebase(taken: number, others: readonly Step[], version: number): Merged {
    const own = this._own.steps.slice(taken);
    const base = this._withFirst(taken);
    // Our steps may not fit on top of others' at first. That state must not be shown, least of all by a board.
    const draft = new Draft(this._host.getState());
    const { tr, doc } = draft.getState();
    const result = others.length > 0 || this.isTooLong ? rebase(draft.getState(), own, others) : undefined;
    const isSame = result ? result.base.eq(base) : own.length > 0 || doc.eq(base);
    if (!isSame) throw new Error('The unconfirmed steps do not lead to this document');
    const { transaction, unconfirmed } = result ?? { transaction: tr, unconfirmed: own };
    draft.dispatch(transaction.setMeta(UnconfirmedPlugin, { version, steps: unconfirmed }));
    if (result && own.length > 0) repairRebase(result, draft);
    return { draft, confirmed: result?.theirs.doc ?? (own.length > 0 ? base : doc) };
  }

  private _show({ draft, confirmed }: Merged): void {
    this._mostSteps = MAX_STEPS;
    this._confirmed = confirmed;
    this._host.show(draft.getState(), draft.transactions);
    // The earlier page may still be open, and go on writing with its id.
    if (!this.hasUnconfirmed) this._clientId = this._ownId;
  }

  /**
   * Requests what others have done meanwhile. Call it after each reconnection, because the service doesn't send that by
   * itself.
   */
  catchUp(): void {
    this._hold([]);
    this._host.reload({ version: this.version, clientID: this._clientId });
  }

  /** Applies the reply to `reload` with all steps since a version, including this editor's own. */
  resume({ version, steps }: TakenSteps): void {
    const held = this._held ?? [];
    this._hold(undefined);
    const missed = steps.slice(Math.max(0, steps.length - (version - this.version)));
    for (const taken of [...this._inTurns({ version, steps: missed }), ...held]) this.receive(taken);
    this.sendOwn();
  }

  /**
   * Splits steps wherever our own follow others'. An earlier page may have received others' steps and then sent its own
   * on top of them, but left us an older state. So the parts must be applied one after the other.
   */
  private _inTurns({ version, steps }: TakenSteps): TakenSteps[] {
    const isOwn = (i: number) => steps[i]?.client_id === this._clientId;
    const starts = steps.flatMap((_, i) => (i === 0 || (isOwn(i) && !isOwn(i - 1)) ? i : []));
    return starts.map((start, i) => {
      const end = starts[i + 1] ?? steps.length;
      return { version: version - steps.length + end, steps: steps.slice(start, end) };
    });
  }

  /**
   * Replaces the document by the service's, with the unconfirmed edits on top. `ownVersion` is the version after the last
   * steps of this editor that the service has accepted.
   */
  merge(document: Node, version: number, ownVersion = 0): void {
    const taken = Math.max(0, Math.min(this._own.steps.length, ownVersion - this.version));
    const base = this._withFirst(taken);
    const held = this._held ?? [];
    this._hold(undefined);
    let merged: Merged;
    try {
      merged = this._rebase(taken, stepsBetween(base, document), version);
    } catch (error) {
      log.error(error, 'unconfirmed steps do not fit, so the documents are compared');
      merged = this._compare(base, document, version);
    }
    if (this._host.mustWait(merged.draft.getState())) {
      this._hold(held, () => this.merge(document, version, ownVersion));
      return;
    }
    this._show(merged);
    for (const news of held) this.receive(news);
  }

  /**
   * Merges the service's document with ours by comparing both with `base`, the document before both sides' changes. So it
   * works even if unconfirmed steps can't be reverted or repeated.
   */
  private _compare(base: Node, document: Node, version: number): Merged {
    const draft = new Draft(this._host.getState());
    const { doc } = draft.getState();
    const apply = (steps: readonly Step[]) => steps.reduce((tr, step) => tr.step(step), draft.getState().tr);
    const own = adaptSteps(base, stepsBetween(base, doc), stepsBetween(base, document));
    const received = markReceived(apply(stepsBetween(doc, document)), { repeated: new Map() });
    draft.dispatch(received.setMeta(UnconfirmedPlugin, { version, steps: [] }));
    draft.dispatch(apply(own).setMeta('addToHistory', false));
    return { draft, confirmed: document };
  }

  /** The service's document with the first `count` unconfirmed steps. */
  private _withFirst(count: number): Node {
    const { steps } = this._own;
    return steps.slice(0, count).reduce((doc, { step }) => step.apply(doc).doc ?? doc, this._confirmed);
  }
}
