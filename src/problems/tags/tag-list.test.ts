/*
 * Feeds hand-made tag records to arrangeTags and checks what comes back: which tags are shown, in
 * what order, and with which label and state classes. A record is built by aTag from a category
 * and its votes for and against, with further fields laid over it. The cases stay on the edges of
 * the rules, so a changed threshold or sort step shows up here.
 */
import { expect, test } from 'vitest';
import { arrangeTags, EXTRA_MOVE } from './tag-list.ts';
import type { TagRecord } from './tag-messages.ts';
import { aTag } from './test-tags.ts';

/**
 * Labels and the hiding of general motifs read modifier_array; modifier_ids plays no part in
 * arrangeTags.
 */
const KNIGHT = { modifier_ids: [2], modifier_array: [{ id: 2, name: 'Knight' }] };
const labels = (tags: TagRecord[], useModifiers = true) => arrangeTags(tags, useModifiers).map(({ label }) => label);

test.each<[string, TagRecord, string | undefined]>([
  ['with a majority', aTag(1, [3, 1]), 'ov-active-tag ov-non-user-tag'],
  ['with a majority of one', aTag(1, [1, 0]), 'ov-active-tag ov-pending-tag ov-non-user-tag'],
  ['in dispute', aTag(1, [2, 2]), 'ov-inactive-tag ov-non-user-tag'],
  ['in dispute, with a single supporter', aTag(1, [1, 1]), undefined],
  ['three votes down', aTag(1, [2, 5]), 'ov-inactive-tag ov-non-user-tag'],
  ['four votes down', aTag(1, [2, 6]), undefined],
  ['of the user', aTag(1, [1, 0], { tag_user: 7 }), 'ov-user-tag'],
  ['of the user, without a majority', aTag(1, [2, 2], { tag_user: 7 }), undefined],
  ['that suggests a move', aTag(EXTRA_MOVE, [2, 0], { sugg_move: '3.Nf7' }), 'ov-active-tag'],
])('a tag %s shows as %3$s', (_, tag, stateClasses) => {
  // A row without classes stands for a hidden tag, so its expected list is empty. With 2 for and 5
  // against the sum is -3 and the tag still shows; 2 and 6 give -4 and it goes.
  expect(arrangeTags([tag], true).map((shown) => shown.stateClasses)).toEqual(stateClasses ? [stateClasses] : []);
});

test('the user’s own tags come first, then those with the most votes, then the alphabet decides', () => {
  const tags = [
    aTag(5, [2, 0], { tag_name: 'b' }),
    aTag(4, [2, 0], { tag_name: 'B' }),
    aTag(3, [3, 0]),
    aTag(2, [2, 0], { tag_name: 'b' }),
    aTag(1, [1, 0], { tag_user: 7 }),
  ];
  arrangeTags(tags, true);
  // Reads the input array, because the sort happens in place. Three votes beat two, "B" sorts
  // before "b", and the two tags labelled "b" fall back to their categories, 2 before 5.
  expect(tags.map(({ category_id }) => category_id)).toEqual([1, 3, 4, 2, 5]);
});

test('labels name the modifiers, or the move that is suggested', () => {
  const tags = [aTag(1, [2, 0], KNIGHT), aTag(EXTRA_MOVE, [1, 0], { sugg_move: '3...Bxf3' })];
  expect(labels(tags)).toEqual(['Motif 1 [Knight]', 'Extra:3...Bxf3']);
  // Without modifiers the first tag is dropped altogether, not shown with a shorter label.
  expect(labels(tags, false)).toEqual(['Extra:3...Bxf3']);
});

test('a motif hides the more general ones above it, as far as they have the same modifiers', () => {
  const place = (group_id: number, category_id: number, parent_id = 0) => ({ group_id, category_id, parent_id });
  const attack = aTag(1, [9, 0], { parent_array: [place(10, 1)] });
  const fork = aTag(2, [3, 0], { parent_array: [place(20, 2, 10)] });
  const royalFork = aTag(3, [1, 0], { parent_array: [place(30, 3, 20)] });
  // Hiding goes one step up per tag: node 30 leads to 20 and hides motif 2, whose node leads to 10
  // and hides motif 1. Motif 2 still does so although it is hidden itself.
  expect(labels([attack, fork, royalFork])).toEqual(['Motif 3']);
  // With modifier 2 the key looked up for the parent is "2,2", which no tag has, so motif 2 stays.
  expect(labels([attack, fork, { ...royalFork, ...KNIGHT }])).toEqual(['Motif 2', 'Motif 3 [Knight]']);
  // One that is not worth showing hides nothing.
  expect(labels([attack, aTag(2, [1, 1], { parent_array: [place(20, 2, 10)] })])).toEqual(['Motif 1']);
  // The places of a tag may name the motifs above it themselves.
  expect(labels([attack, aTag(3, [1, 0], { parent_array: [place(30, 3, 20), place(10, 1)] })])).toEqual(['Motif 3']);
});
