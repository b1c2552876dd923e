import { english } from '../../foundation/i18n/english.ts';
import { translate } from '../../foundation/i18n/translate.ts';
import type { TagRecord } from './tag-messages.ts';

/** The two categories that suggest a move: one after the end of the solution, or a different one for the opponent. */
export const EXTRA_MOVE = 31;
export const DIFFERENT_MOVE = 32;

const SUGGESTIONS: Readonly<Record<number, string>> = english({ [EXTRA_MOVE]: 'Extra', [DIFFERENT_MOVE]: 'Diff' });

/** A tag that a panel shows. */
export interface ShownTag {
  tag: TagRecord;
  label: string;
  /** The classes for the state of its votes, and for the user's own tags. */
  stateClasses: string;
}

/** The texts before a suggested move, by category. */
export function suggestionStrings(): Record<number, string> {
  return Object.fromEntries(Object.entries(SUGGESTIONS).map(([id, text]) => [id, translate(text)]));
}

/** The text of a tag, with its suggested move or its modifiers. */
function tagLabel(tag: TagRecord, useModifiers: boolean): string {
  const { category_id: id, tag_name, sugg_move = '' } = tag;
  if (id in SUGGESTIONS) return `${translate(SUGGESTIONS[id])}:${sugg_move}`;
  const modifiers = modifiersOf(tag, useModifiers).map(({ name }) => translate(name));
  return translate(tag_name) + (modifiers.length > 0 ? ` [${modifiers.join(', ')}]` : '');
}

/** Sorts the tags of a target in place, and returns those that are worth showing. */
export function arrangeTags(tags: TagRecord[], useModifiers: boolean): ShownTag[] {
  const labels = new Map(tags.map((tag) => [tag, tagLabel(tag, useModifiers)]));
  const label = (tag: TagRecord) => labels.get(tag) as string;
  tags.sort(
    (a, b) =>
      Number(b.tag_user > 0) - Number(a.tag_user > 0) ||
      b.vote_sum - a.vote_sum ||
      Number(label(a) > label(b)) - Number(label(a) < label(b)) ||
      a.category_id - b.category_id,
  );
  const implied = impliedTags(tags, useModifiers);
  return tags
    .filter((tag) => isVisible(tag) && !implied.has(tag) && (useModifiers || !tag.modifier_array?.length))
    .map((tag) => ({ tag, label: label(tag), stateClasses: stateClasses(tag) }));
}

const modifiersOf = ({ modifier_array = [] }: TagRecord, useModifiers: boolean) => (useModifiers ? modifier_array : []);

/** Whether to show a tag. Without a majority, it needs at least two votes for it, and must not be the user's own. */
function isVisible({ vote_sum, for_votes, tag_user }: TagRecord): boolean {
  return vote_sum > 0 || (for_votes >= 2 && vote_sum >= -3 && tag_user === -1);
}

/** The more general motifs above the visible ones, if they have the same modifiers. These needn't be shown. */
function impliedTags(tags: readonly TagRecord[], useModifiers: boolean): Set<TagRecord | undefined> {
  const keyOf = (id: number, tag: TagRecord) => [id, ...modifiersOf(tag, useModifiers).map(({ id }) => id)].join();
  const byKey = new Map(tags.map((tag) => [keyOf(tag.category_id, tag), tag]));
  const places = new Map(tags.flatMap(({ parent_array = [] }) => parent_array).map((place) => [place.group_id, place]));
  const implied = tags.filter(isVisible).flatMap((tag) =>
    (tag.parent_array ?? []).map(({ category_id, parent_id }) => {
      const parent = category_id === tag.category_id ? places.get(parent_id)?.category_id : category_id;
      const general = parent === undefined ? undefined : byKey.get(keyOf(parent, tag));
      return general === tag ? undefined : general;
    }),
  );
  return new Set(implied);
}

function stateClasses({ category_id, vote_sum, tag_user }: TagRecord): string {
  if (tag_user !== -1) return 'ov-user-tag';
  const state = [vote_sum > 0 ? 'ov-active-tag' : 'ov-inactive-tag'];
  if (vote_sum === 1) state.push('ov-pending-tag');
  if (!(category_id in SUGGESTIONS)) state.push('ov-non-user-tag');
  return state.join(' ');
}
