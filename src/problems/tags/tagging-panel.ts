import './tagging-panel.css';
import { whenNear } from '../../foundation/component/lazy.ts';
import { translate } from '../../foundation/i18n/translate.ts';
import { EventDelegator } from '../../foundation/input/delegator.ts';
import { onEnd } from '../../foundation/lifetime.ts';
import { Logger } from '../../foundation/logger.ts';
import { fill, html, type MarkupText, trusted } from '../../foundation/markup.ts';
import { ask } from '../../foundation/net/ask.ts';
import { socketOf } from '../../foundation/net/element-socket.ts';
import { LatestReply } from '../../foundation/net/latest-reply.ts';
import { OneAtATime } from '../../foundation/net/one-at-a-time.ts';
import type { RequestError } from '../../foundation/net/requests.ts';
import { whenIdle } from '../../foundation/util/next-turn.ts';
import { preload } from '../../ui/chunks.ts';
import { DialogElement } from '../../ui/notices/dialog.ts';
import { loadMotifs } from '../motifs/load-motifs.ts';
import { type DescriptionSource, noticeMissing, type TagContext } from './tag-dialog.ts';
import { arrangeTags, type ShownTag, suggestionStrings } from './tag-list.ts';
import { panelMarkup, tagsMarkup } from './tag-markup.ts';
import {
  type TagChoice,
  type TagRecord,
  type TagTarget,
  tagMessages,
  type Vote,
  type VoteRefusal,
} from './tag-messages.ts';
import { refusalText } from './vote-refusals.ts';

const log = new Logger('tagging');
const WHOLE_TARGET = -1;

/**
 * The motifs with which users have tagged a problem or a position of a game, with their votes. Users can vote, add
 * motifs, suggest moves and keep their own motifs. With `ro="true"` the panel is read-only.
 */
export class TaggingPanel extends HTMLElement {
  static readonly TACTIC_TYPE = 0;
  static readonly POSITIONAL_TYPE = 1;
  static readonly PROBLEM_TARGET = 0;
  static readonly GTM_TARGET = 1;
  /** After this time, in ms, an unanswered request for tags no longer holds back the next one. */
  static readonly TAGGING_SEND_TIMEOUT = 10_000;

  private readonly _life = new AbortController();
  private readonly _taps = new EventDelegator(this._life.signal);
  private readonly _lists = new OneAtATime(TaggingPanel.TAGGING_SEND_TIMEOUT, this._life.signal);
  private readonly _lastVote = new LatestReply();
  private _tagType: number = TaggingPanel.TACTIC_TYPE;
  private _target: TagTarget = { targetId: undefined, subId: WHOLE_TARGET, targetType: TaggingPanel.PROBLEM_TARGET };
  /** The target of the tags in the list. `_target` may be another one by now. */
  private _listedTarget = this._target;
  private _tags: TagRecord[] = [];
  private _shown: ShownTag[] = [];
  /** Ends the dialogs that were last opened from the panel. */
  private _visit = new AbortController();

  /** The texts before a suggested move, by category. */
  static get suggestionStrings(): Record<number, string> {
    return suggestionStrings();
  }

  connectedCallback(): void {
    if (this.firstElementChild) return;
    if (this.getAttribute('target-type') === 'gtm') this.setTargetType(TaggingPanel.GTM_TARGET);
    this.classList.add('ov-elev--z1');
    fill(this, panelMarkup({ isReadOnly: this._isReadOnly, hasPersonalTags: this._is('favourites') }));
    this._listenToTaps();
    const sight = whenNear(this, '0%', preloadDescriptions);
    onEnd(this._life.signal, () => sight.disconnect());
    // Closes the panel's dialogs when it is hidden, alone or with its view. None opens later, when a slow answer comes.
    const size = new ResizeObserver(() => this.offsetWidth > 0 || this._visit.abort());
    size.observe(this);
    onEnd(this._life.signal, () => size.disconnect());
  }

  destroy(): void {
    this._life.abort();
    this._visit.abort();
  }

  /** Requests the tags of the current target. */
  refreshTags(): void {
    const request = {
      ...this._target,
      onlyMyTags: this.classList.contains('ov-tagging-write-only'),
      useModifiers: this.getAttribute('modifiers'),
    };
    const reply = this._lists.of(() => ask(socketOf(this), tagMessages, 'get-tags', request));
    reply.then(
      ({ tags, ...target }) => {
        if (tags && this._isCurrent({ ...request, ...target })) this._update(tags);
      },
      (error) => log.warn(error, 'got no tags'),
    );
  }

  hide(): void {
    this.classList.add('ov-hidden');
  }

  show(): void {
    this.classList.remove('ov-hidden');
  }

  setTargetId(targetId: number | string, subId = WHOLE_TARGET): void {
    this._target = { ...this._target, targetId, subId };
  }

  /** Sets the position of the game, by its place there. */
  setSubTargetId(subId: number): void {
    this._target = { ...this._target, subId };
  }

  setTagType(type: number): void {
    this._tagType = type;
  }

  setTargetType(targetType: number): void {
    this._target = { ...this._target, targetType };
  }

  /** In this mode users see only their own tags, for example while a game is rated. */
  setWriteOnly(isWriteOnly: boolean): void {
    this.classList.toggle('ov-tagging-write-only', isWriteOnly);
  }

  setWriteOnlyMessage(message: MarkupText): void {
    fill(this.querySelector('.ov-tagging-write-only-message') as Element, trusted(message));
  }

  /** The tags shown last, in their order. */
  getTagList(): TagRecord[] {
    return this._tags;
  }

  /** Shows the tags of the current target. Sorts the list. */
  processTags(tags: TagRecord[]): void {
    this._tags = tags;
    this._listedTarget = this._target;
    this._shown = arrangeTags(tags, this._is('modifiers'));
    this._draw(this.querySelector('.ov-tag-list') as Element);
  }

  /** Draws the list. If a vote has moved the focused tag, the focus moves with it. */
  private _draw(list: Element): void {
    const focused = list.querySelector(':focus');
    const name = focused && nameOf(focused.closest('.ov-tag'));
    fill(list, tagsMarkup(this._shown, this._isReadOnly));
    if (!focused) return;
    const tag = [...list.querySelectorAll('.ov-tag')].find((each) => nameOf(each) === name);
    tag?.querySelector<HTMLElement>(focused.className ? `.${focused.className}` : 'button')?.focus();
  }

  /**
   * Shows new tags. Changes the list itself, because a vote may be answered when the user has already retried the
   * problem, which has the same list.
   */
  private _update(tags: TagRecord[]): void {
    this._tags.splice(0, this._tags.length, ...tags);
    this.processTags(this._tags);
  }

  private get _isReadOnly(): boolean {
    return this._is('ro');
  }

  private _is(attribute: string): boolean {
    return this.getAttribute(attribute) === 'true';
  }

  private _isCurrent({ targetId, subId, targetType }: TagTarget): boolean {
    const current = this._target;
    // Ids can come as text.
    return (
      String(targetId) === String(current.targetId) &&
      Number(subId) === current.subId &&
      targetType === current.targetType
    );
  }

  private _listenToTaps(): void {
    const onTag = (selector: string, act: (tag: TagRecord) => unknown) =>
      this._taps.delegate(this, 'tap', selector, ({ currentTarget }) => {
        const item = currentTarget.closest('.ov-tag') as Element;
        const shown = this._shown[[...(item.parentElement as Element).children].indexOf(item)];
        return shown && act(shown.tag);
      });
    onTag('.ov-categoryVoteUp', (tag) => this._vote(this._voteOn(tag, 1)));
    onTag('.ov-categoryVoteDown', (tag) => this._vote(this._voteOn(tag, -1)));
    onTag('.ov-non-user-tag .ov-tag-label-text', (tag) => this._explain(tag, this._voteOn(tag, 1)));
    this._taps.delegate(this, 'tap', '.ov-add-tag-button', () => this._add());
    this._taps.delegate(this, 'tap', '.ov-manage-custom-tags-button', () => this._managePersonalTags());
  }

  /** A vote on a tag in the list. It is for the target that the list shows, not for the current one. */
  private _voteOn(tag: TagRecord, forAgainst: 1 | -1): Vote {
    const { category_id: tagId, sugg_move: suggMove = '', modifier_ids: modifierIds = [] } = tag;
    const vote = { tagId, forAgainst, suggMove, modifierIds, fromDescriptionDialog: false };
    return { ...this._listedTarget, tagType: this._tagType, ...vote };
  }

  /** Sends a vote. Several votes can be pending. Only the outcome of the last one changes the list. */
  private async _vote(vote: Vote): Promise<void> {
    if (this._isReadOnly) return;
    const answered = ask(socketOf(this), tagMessages, 'tag-vote', vote).then(
      ({ tags }) => tags,
      (error: RequestError) => void this._refused(vote, error),
    );
    void this._lastVote.of(answered).then((tags) => {
      // There are none if the vote was refused, perhaps because of another device, or if its first reply was lost.
      if (!tags) this.refreshTags();
      else if (this._isCurrent(vote)) this._update(tags);
    });
    await answered;
  }

  private _refused(vote: Vote, { message, msg }: RequestError): void {
    // Don't bother users who have gone on to another problem.
    if (!this._isCurrent(vote) || this.classList.contains('ov-hidden') || this._life.signal.aborted) return;
    const { tagId = vote.tagId, tag_name = '', modifier_ids, modifier_array, forAgainst } = msg as Partial<VoteRefusal>;
    if (message === 'needsPrompt') {
      const reason = translate(
        'You have not voted recently on this tag, please review the description to make sure it applies.',
      );
      this._explain({ category_id: tagId, tag_name, modifier_ids, modifier_array }, vote, reason);
    } else {
      const { title, text } = refusalText(message, forAgainst);
      const { life } = this._beginVisit();
      const dialog = DialogElement.showInfo(text, title);
      onEnd(life, () => dialog.close());
    }
  }

  // The dialogs. Their code and the texts about the motifs load when they are needed, or when the panel is in sight.

  /** Closes the dialogs that were opened before, and returns the context for new ones. */
  private _beginVisit(): TagContext {
    this._visit.abort();
    this._visit = new AbortController();
    const descriptions: DescriptionSource = this._is('v3') ? 'tree' : this._is('v2') ? 'list' : 'tactics';
    return {
      socket: socketOf(this),
      tagType: this._tagType,
      targetType: this._target.targetType,
      useModifiers: this._is('modifiers'),
      descriptions,
      life: this._visit.signal,
      add: (tagId, { modifierIds = [], suggMove = '' } = {}) =>
        this._vote({
          ...this._target,
          tagId,
          tagType: this._tagType,
          forAgainst: 1,
          fromDescriptionDialog: true,
          modifierIds,
          suggMove,
        }),
    };
  }

  private _add(): void {
    if (this._isReadOnly) return;
    const context = this._beginVisit();
    import('./add-tag.ts').then(({ addTag }) => addTag(context)).catch(noticeMissing);
  }

  /** Shows what a motif means, and lets the user vote after reading it. */
  private _explain(tag: TagChoice, vote: Vote, reason?: string): void {
    const context = this._beginVisit();
    const decide = (forAgainst: 1 | -1) => this._vote({ ...vote, forAgainst, fromDescriptionDialog: true });
    import('./tag-description.ts')
      .then(({ explainTag }) =>
        explainTag(context, tag, this._isReadOnly ? undefined : decide, reason ? html`<p>${reason}</p>` : undefined),
      )
      .catch(noticeMissing);
  }

  private _managePersonalTags(): void {
    const { socket, tagType, life } = this._beginVisit();
    import('./personal-tags.ts')
      .then(
        ({ PersonalTags }) =>
          life.aborted || new PersonalTags(socket, tagType, life, () => this.refreshTags()).manage(),
      )
      .catch(noticeMissing);
  }
}

/** Users who see the motifs may soon tap one. Over a slow connection, its description would take seconds. */
function preloadDescriptions(): void {
  const load = () => Promise.all([import('./tag-description.ts'), loadMotifs()]);
  whenIdle(() => load().catch((error) => log.warn(error, 'could not preload the motifs')));
  preload('pgn-viewer');
}

const nameOf = (tag: Element | null) => tag?.querySelector('.ov-tag-label-text')?.textContent;

customElements.define('tagging-panel', TaggingPanel);
