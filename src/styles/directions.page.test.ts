/*
 * Measures where the browser places characters and moves when text runs from right to left, with
 * the app's style sheets loaded. One test looks at the two ends of an Arabic text in four kinds of
 * element, the other at moves inside a Hebrew sentence.
 */
import { expect, test } from 'vitest';
import './app.css';
import '../board/comments/comment-holder.css';
import '../books/moves/book-move-list.css';
import '../books/reader/book-base.css';
import '../playing/chat/chat-panel.css';
import { fill, html } from '../foundation/markup.ts';

test.each(['ov-move-comment', 'ov-comment-body', 'book', 'ov-chat-message-text'])(
  'in Arabic, the full stop of a text in "%s" is at its left',
  (className) => {
    const text = html`شكرا e4 جيد.`;
    const isLine = className === 'ov-chat-message-text';
    // The line begins with Latin letters. Without a direction of its own, the Arabic text would
    // follow that line, and its full stop would land at the right.
    fill(document.body, html`Anna: <span class="${className}">${isLine ? text : html`<p>${text}</p>`}</span>`);
    const node = document.querySelector(isLine ? `.${className}` : 'p')?.firstChild as Text;
    // A range around one character gives its place on the screen, which differs from its place in
    // the string when directions are mixed.
    const leftOf = (at: number) => {
      const range = document.createRange();
      range.setStart(node, at);
      range.setEnd(node, at + 1);
      return range.getBoundingClientRect().left;
    };
    expect(leftOf(node.length - 1)).toBeLessThan(leftOf(0));
  },
);

test('in a Hebrew sentence of a book, moves stand in their order from left to right', () => {
  const move = (notation: string) => html`<span class="ov-move-notation">${notation}</span>`;
  const moves = html`<book-move-list data-type="inline">${['1.e4', 'e5'].map(move)}</book-move-list>`;
  fill(document.body, html`<div class="book"><p>אחרי ${moves} הלבן עומד טוב.</p></div>`);
  const [first, second] = [...document.querySelectorAll('.ov-move-notation')].map((each) =>
    each.getBoundingClientRect(),
  );
  expect(first?.left).toBeLessThan(second?.left ?? 0);
});
