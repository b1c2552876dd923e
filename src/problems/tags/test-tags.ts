import type { TagRecord } from './tag-messages.ts';

/** A tag with so many votes for and against it. */
export function aTag(category_id: number, votes: [up: number, down: number], more: Partial<TagRecord> = {}): TagRecord {
  const [for_votes, against_votes] = votes;
  const counts = { vote_sum: for_votes - against_votes, for_votes, against_votes };
  return { category_id, tag_name: `Motif ${category_id}`, ...counts, tag_user: -1, ...more };
}
