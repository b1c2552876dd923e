/*
 * Keeps the motifs that users make for themselves, and lets only the owner of one read, change or
 * delete it. Other code reaches a tag through a lookup that compares the user id, so a foreign id
 * looks just like one that does not exist. Saving checks everything before it writes, and then
 * returns the fresh list for the type in the request.
 */
import {
  MAX_TAG_DESCRIPTION_LENGTH,
  MAX_TAG_NAME_LENGTH,
  type PersonalTag,
  type PersonalTagsReply,
  type PersonalTagTexts,
} from '../../src/problems/tags/tag-messages.ts';
import { plainForm } from '../accounts/plain-form.ts';
import type { Refusal, Unchecked } from '../answers.ts';
import type { Store } from '../storage/store.ts';
import { recordsWhere } from '../storage/tracking.ts';

/** A motif that a user has made. Nobody else sees it. */
export interface StoredTag {
  id: number;
  userId: number;
  type: number;
  name: string;
  description: string;
}

/** Far above the ids of the motifs that everybody has. */
const FIRST_ID = 1_000_000;
/**
 * Counted per user and type, as save compares it with the tags of one type.
 */
const MAX_TAGS = 200;

/** The motifs that users have made, each for its own user. */
export class PersonalTags {
  /** By id. */
  private readonly _all: Record<string, StoredTag>;
  private readonly _ids: { last: number };

  constructor(store: Store) {
    this._all = store.records('personal-tags');
    this._ids = store.record('personal-tags', { last: FIRST_ID });
  }

  of(userId: number, tagType: unknown): StoredTag[] {
    return recordsWhere(this._all, (tag) => tag.userId === userId && tag.type === typeOf(tagType));
  }

  find(userId: number, id: unknown): StoredTag | undefined {
    // An id may come as text: "1000001" and 1000001 find the same tag.
    const tag = this._all[Number(id)];
    return tag?.userId === userId ? tag : undefined;
  }

  list(userId: number, tagType: unknown): PersonalTag[] {
    return this.of(userId, tagType).map(({ id, name, description }) => ({
      category_id: id,
      tag_name: name,
      tag_desc: description,
    }));
  }

  /** Creates a tag, or changes the one with this `tagId`. */
  save(
    userId: number,
    data: Unchecked<PersonalTagTexts & { tagId?: number }>,
  ): PersonalTagsReply | (Refusal & { tagName?: string }) {
    const name = textOf(data.tagName);
    const description = textOf(data.tagDesc);
    // Leaves out the tag being edited, so that it may keep its name. For a new tag, the missing id
    // becomes NaN, which equals no id, and all stay in.
    const others = this.of(userId, data.tagType).filter(({ id }) => id !== Number(data.tagId));
    const old = this.find(userId, data.tagId);
    if (data.tagId !== undefined && !old) return { errorResult: 'noSuchTag' };
    if (!name) return { errorResult: 'noName' };
    if (name.length > MAX_TAG_NAME_LENGTH || description.length > MAX_TAG_DESCRIPTION_LENGTH) {
      return { errorResult: 'tooLong' };
    }
    if (others.some((other) => plainForm(other.name) === plainForm(name))) {
      return { errorResult: 'duplicateName', tagName: name };
    }
    if (old) Object.assign(old, { name, description });
    else if (others.length >= MAX_TAGS) return { errorResult: 'tooManyTags' };
    else {
      // Counts up before use, so the first id is 1000001. The counter is stored and never goes
      // back, so a deleted tag's id is not given again.
      const id = ++this._ids.last;
      this._all[id] = { id, userId, type: typeOf(data.tagType), name, description };
    }
    return { tagList: this.list(userId, data.tagType) };
  }

  delete(userId: number, ids: unknown[]): void {
    // Ids that are unknown or belong to others are passed over without an error.
    for (const id of ids) if (this.find(userId, id)) delete this._all[Number(id)];
  }
}

/**
 * Whatever is not 1 counts as 0, so a stored type is one of these two.
 */
const typeOf = (tagType: unknown) => (Number(tagType) === 1 ? 1 : 0);
const textOf = (value: unknown) => (typeof value === 'string' ? value.trim() : '');
