/*
 * Checks which comment `rankComments` picks as best and in which order it returns them all.
 */
import { expect, test } from 'vitest';
import type { UserComment } from './comment-messages.ts';
import { rankComments } from './comment-ranking.ts';

const OWN = { our_comment: true };
/**
 * Takes one digit only, because the zero before it is fixed.
 */
const day = (number: number) => ({ comment_date: `2020-01-0${number}T00:00:00Z` });

// Each row gives the rule, the comments, the id of the best and the ids in order. In the last row,
// the own comment is from day 3 and the best from day 9, so the own one leads the list without
// becoming best.
test.each<[string, Partial<UserComment>[], number, number[]]>([
  ['votes count first', [{ commentor_max_rating: 2500 }, {}, { vote_sum: 1 }], 2, [2, 0, 1]],
  ['then the rating, 1500 when there is none', [{ comment: 'Longer' }, { commentor_max_rating: 1600 }], 1, [1, 0]],
  ['then the length', [{ commentor_max_rating: 1500 }, { comment: 'Longer' }], 1, [1, 0]],
  ['of equal ones the first stays best', [day(2), day(1)], 0, [0, 1]],
  ['the newest own one is best', [{}, OWN, { vote_sum: 9 }, OWN], 3, [1, 3, 0, 2]],
  ['an older own one only goes first', [{}, { vote_sum: 1, ...day(9) }, OWN], 1, [2, 1, 0]],
])('%s', (_rule, given, best, order) => {
  // Ids are positions and each comment is a day newer than the one before, unless the row
  // overrides it.
  const comments = given.map((comment, i) => ({
    ...{ comment_id: i, comment: 'Fine', username: 'anna', vote_sum: 0 },
    ...day(i + 1),
    ...comment,
  }));
  const ranking = rankComments(comments);
  expect([ranking.best?.comment_id, ranking.ranked.map((comment) => comment.comment_id)]).toEqual([best, order]);
});
