/*
 * Checks the text of one summary row, starting from the raw JSON of a reply.
 */
import { expect, test } from 'vitest';
import { readReply } from '../../foundation/net/read-reply.ts';
import { type Figures, infoFields } from './info-rows.ts';

// Rank 25 of 200 gives (200 - 25) / 200 = 87.5%. A null rank still has text, but missing figures
// give null.
test.each([
  ['{"active_rank":25,"total_active":200}', '25/200 (87.5%)'],
  ['{"active_rank":null,"total_active":200}', 'Inactive/200'],
  ['{}', null],
])('of the figures %s the rank reads %s', (reply, text) => {
  const row = infoFields('ratingSummaryStatsPanel').find((each) => 'name' in each && each.name === 'Active Rank');
  expect(row && 'dataFn' in row && row.dataFn(readReply(reply) as Figures)).toBe(text);
});
