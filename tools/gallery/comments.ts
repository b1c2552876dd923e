/*
 * Shows comment panels that load from the service, and below them single cards with made-up data.
 * The two panels differ in their target: one has a problem's number, the other a position with a
 * move. The cards bypass the service and get their data directly, so they appear without a reply
 * from it.
 */
import '../../src/board/comments/comments-panel.ts';
import type { CommentHolder } from '../../src/board/comments/comment-holder.ts';
import type { UserComment } from '../../src/board/comments/comment-messages.ts';
import type { CommentsPanel } from '../../src/board/comments/comments-panel.ts';
import { INITIAL_FEN } from '../../src/chess/board-state.ts';
import { html } from '../../src/foundation/markup.ts';
import { HOUR } from '../../src/foundation/time/units.ts';
import { addSection } from './section.ts';

/**
 * Each card names only what sets it apart; the remaining fields are filled in where the cards are
 * created.
 */
const CARDS: Partial<UserComment>[] = [
  { vote_sum: 12, comment: 'The quiet **Kh1** is the point: after 1... Qxf2 there is no check :)' },
  { vote_sum: -1, comment: '@anna:\n> The quiet Kh1 is the point\n\nWhy not 1. Rxe8+ at once?', modifiable: true },
  {
    username: 'Donaudampfschifffahrtsgesellschaftskapitän',
    content_id: 3,
    not_votable: true,
    comment: `# From a book\n- a list\n- https://example.org\n\n[moves start=${INITIAL_FEN}]1. e4 e5 2. Nf3[/moves]`,
  },
];

/** Shows all kinds of cards, and panels with the service's comments. To write a comment, sign in to the app first. */
export function show(page: Element): void {
  // The attributes are part of the markup, so the panel has them before its target is set by the
  // caller.
  const panel = (title: string, attributes = html``) => {
    const markup = html`<ov-collapsible icon="comment"><comments-panel ${attributes}></comments-panel></ov-collapsible>`;
    return addSection(page, title, markup).querySelector('comments-panel') as CommentsPanel;
  };
  const problem = panel('A problem');
  problem.setTarget(1);
  const opening = panel('An opening move', html`target-type="opening-move" sort-method="ranking" allow-private`);
  opening.setTarget(INITIAL_FEN, 'e2e4');
  opening.setHeaderAnnotation(html`on <b>1. e4</b>`);
  // Comments are requested last, when both panels have their targets and the opening panel has its
  // header.
  for (const each of [problem, opening]) each.getComments(undefined, true);

  const cards = addSection(page, 'Cards', html`<div class="ov-comment-list"></div>`).lastElementChild as Element;
  CARDS.forEach((card, i) => {
    // The ages grow by powers of five: the cards are 1, 5 and 25 hours old.
    const comment_date = new Date(Date.now() - 5 ** i * HOUR).toISOString();
    const holder = cards.appendChild(document.createElement('comment-holder')) as CommentHolder;
    // The card is spread last, so its fields replace the defaults: the third card keeps its own
    // long username, while the first two are by "anna".
    holder.setCommentData({ comment_id: i, username: 'anna', comment: '', vote_sum: 0, comment_date, ...card });
  });
}
