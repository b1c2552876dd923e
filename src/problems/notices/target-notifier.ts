/*
 * Turns the service's messages about training targets into entries on the page. Once inserted, the
 * element subscribes to four messages and asks for a status. The answer to that request isn't
 * read: the figures come as messages, and each handler passes them to `_report` with its own look.
 * `_report` drops repeated statuses and then adds a notice or updates the list. Everything the
 * element listens to hangs on one abort signal, which `destroy` ends for good.
 */
import { Logger } from '../../foundation/logger.ts';
import { fill, html, htmlToFragment } from '../../foundation/markup.ts';
import { hear } from '../../foundation/net/ask.ts';
import { onMessage, socketOf } from '../../foundation/net/element-socket.ts';
import { postJson } from '../../foundation/net/http.ts';
import { TrainingTargetEvents } from '../training-targets.ts';
import { targetMessages } from './notice-messages.ts';
import { type NoticeType, notices } from './notice-queue.ts';
import { type TargetProgress, type TargetState, targetEntry } from './target-entry.ts';

const log = new Logger('target-notifier');
const TRAINING_TYPES: Record<string, number> = TrainingTargetEvents.TRAINING_TYPE_STRINGS_TO_ID;

/**
 * Shows the progress of the user's training targets: as notices with `notificationType="ephemeral"`, otherwise as a
 * list of the targets of its `trainingType`.
 */
export class TrainingTargetsProgressNotifier extends HTMLElement {
  /** In seconds. */
  static readonly NOTIFICATION_TIMEOUT = 10;
  /**
   * Aborted once and never renewed, so an element can't be used again after `destroy`.
   */
  private readonly _life = new AbortController();
  /**
   * The ids seen since the element was made. Targets of other training types are noted too,
   * because `_report` fills this before it filters.
   */
  private readonly _reported = new Set<number>();
  private _isListening = false;

  connectedCallback(): void {
    // The browser calls this at each insertion, also when the element is moved. A second round of
    // subscriptions would report each message twice.
    if (this._isListening) return;
    this._isListening = true;
    const socket = socketOf(this);
    const on = (name: keyof typeof targetMessages, take: (progress: TargetProgress) => void) =>
      hear(socket, targetMessages, name, take, this._life.signal);
    on('target-complete', (progress) => this.processTargetComplete(progress));
    on('target-progress', (progress) => this.processTargetProgress(progress));
    on('target-missed-deadline', (progress) => this.processTargetMissedDeadline(progress));
    on('target-period-reset', (progress) => this.processTargetReset(progress));
    onMessage(socket, 'connectionStarted', () => void this.getTargetStatus(), this._life.signal);
    // A socket that is already connected has sent its `connectionStarted`, so the first request
    // can't wait for it.
    if (socket.connectionStarted) void this.getTargetStatus();
  }

  destroy(): void {
    this._life.abort();
  }

  processTargetComplete(progress: TargetProgress): void {
    this._report(progress, { className: 'ov-progress-complete', isOver: true }, 'success');
  }

  processTargetProgress(progress: TargetProgress): void {
    this._report(progress, { className: 'ov-progress-ongoing' }, 'progress');
  }

  processTargetMissedDeadline(progress: TargetProgress): void {
    this._report(progress, { className: 'ov-progress-missed', isOver: true }, 'error');
  }

  processTargetReset(progress: TargetProgress): void {
    // Without a state and a type, the heading gets no class of its own and a notice has no type.
    this._report(progress);
  }

  newTargetCreated(): void {
    void this.getTargetStatus();
  }

  /** Asks the service to report all targets again. */
  async getTargetStatus(): Promise<void> {
    // Without the attribute this is NaN, which JSON writes as null.
    const fields = { userId: Number.parseInt(this.getAttribute('userId') ?? '', 10) };
    const trainingType = TRAINING_TYPES[this.getAttribute('trainingType') ?? 'tactics'];
    const request = { eventName: 'target-status-request', data: { fields, trainingType, subType: -1 } };
    try {
      await postJson('/api/training_targets_status', request);
      // The element may have been destroyed during the request. Otherwise the panel appears even
      // if no target is reported.
      if (!this._life.signal.aborted) this.render();
    } catch (error) {
      // Callers don't wait for the result, so a failure ends here, in the log. The next connection
      // asks again.
      log.error(error, 'error getting training target status');
    }
  }

  /** Adds the empty list, unless it is there. */
  render(): void {
    if (!this._list) fill(this, html`<div class="ov-progress-notification-messages-panel" role="status"></div>`);
  }

  private get _list(): Element | null {
    return this.querySelector('.ov-progress-notification-messages-panel');
  }

  private _report(progress: TargetProgress, state: TargetState = {}, type?: NoticeType): void {
    const { targetId, requestStatusOnly, trainingType } = progress;
    // Must be read before the id is added, or even the first status would count as a repeat. Two
    // statuses for id 3 show once, but a message with `requestStatusOnly` false gets through each
    // time.
    const wasReported = this._reported.has(targetId);
    this._reported.add(targetId);
    if (requestStatusOnly && wasReported) return;
    const entry = targetEntry(progress, state);
    if (this.getAttribute('notificationType') === 'ephemeral') {
      notices.add({ content: entry, seconds: TrainingTargetsProgressNotifier.NOTIFICATION_TIMEOUT, type });
      return;
    }
    // A message can come before the status request has finished, when there is no list yet.
    this.render();
    if (String(trainingType) !== this.getAttribute('trainingType')) return;
    // The id comes from the service and may hold characters that mean something in a selector.
    // Replacing the entry found keeps its place in the list.
    const before = this.querySelector(`#ov-target-progress-${CSS.escape(String(targetId))}`);
    if (before) before.replaceWith(htmlToFragment(entry));
    else this._list?.append(htmlToFragment(entry));
  }
}

// Elements that are already in the page come to life at this call, so it has to follow the class
// and its constants.
customElements.define('training-targets-progress-notifier', TrainingTargetsProgressNotifier);
