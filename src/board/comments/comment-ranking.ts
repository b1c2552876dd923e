import type { UserComment } from './comment-messages.ts';

const USUAL_RATING = 1500;

const timeOf = (comment: UserComment) => Date.parse(comment.comment_date);
const ratingOf = (comment: UserComment) => comment.commentor_max_rating ?? USUAL_RATING;

/**
 * Returns the best comment, and all comments in the order to show: the user's own, the best, then the others. The
 * oldest comes first in each group.
 */
export function rankComments<Comment extends UserComment>(
  comments: readonly Comment[],
): { best: Comment | undefined; ranked: Comment[] } {
  let best: Comment | undefined;
  let hasSeenOwn = false;
  for (const comment of comments) {
    if (comment.our_comment) {
      hasSeenOwn = true;
      if (!best || timeOf(best) < timeOf(comment)) best = comment;
    } else if (!hasSeenOwn && (!best || beats(comment, best))) best = comment;
  }
  const group = (comment: Comment) => (comment.our_comment ? 0 : comment === best ? 1 : 2);
  return { best, ranked: comments.toSorted((a, b) => group(a) - group(b) || timeOf(a) - timeOf(b)) };
}

function beats(a: UserComment, b: UserComment): boolean {
  return (a.vote_sum - b.vote_sum || ratingOf(a) - ratingOf(b) || a.comment.length - b.comment.length) > 0;
}
