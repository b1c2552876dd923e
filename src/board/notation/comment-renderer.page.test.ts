/*
 * Throws random comments at the move list's renderer and lets the browser parse the result, to
 * show that a comment can make no elements or attributes beyond those of rich text, boards and
 * embedded games. The pieces are fragments of HTML, entities, markdown and chess forms, which
 * become dangerous or confusing in combination. The same check runs before the markdown parser is
 * loaded and after it, as the two take different paths.
 */
import { expect, test } from 'vitest';
import { oneOf, readMoves, seeded } from '../../chess/test-games.ts';
import { htmlToFragment, type Markup } from '../../foundation/markup.ts';
import { loadMarkdown } from '../markdown/comment-text.ts';
import { MoveListRenderer } from './move-list-renderer.ts';

const PIECES = [
  ...['<img src=x onerror=a>', '</span>', '</pgn-viewer>', '<!--', '<', '>', '"', "'", '" onclick="a', '`', '```'],
  ...['&lt;b&gt;', '&amp;lt;b&amp;gt;', '&#60;b&#62;', '&quot;', '&', '&mdash;', '\\', '\\N', '\\\\Q', '$&', '$`'],
  ...['[', ']', '![', '](', ')', '[a](', '![a](', '[a]', '\n\n[a]: ', '[a](/b "', '")', ' "\\N # [#]")', '*', '~~'],
  ...['javascript:a', 'java&#9;script:a', '&#1;javascript:a', 'data:text/html,a', 'tel:1', 'http://a.org/', 'a@b.org'],
  ...['[moves]', '[moves start=', '[/moves]', '[fen]', '[/fen]', '\n[pgn]', '[/pgn]', '[%fmt ', '[%clk 1]', ':)'],
  ...[' #', '[#]', '\uE000', '\0', ' ', '\n', '\n\n', '\n> ', '\n- ', '\n1. ', '\n## ', '\n    ', 'a|b\n-|-\n', 'e4'],
];

/** The attributes that each element may have. */
const ALLOWED: Record<string, RegExp> = {
  span: /^(class|translate|data-move-id|data-comment-id)$/,
  a: /^(href|title|target|rel)$/,
  img: /^(src|alt|title|referrerpolicy|loading)$/,
  p: /^class$/,
  code: /^class$/,
  ol: /^start$/,
  'chess-board': /^(class|fen|data-comment-board-id|disable.*|never-active|coords.*|(board|piece)style)$/,
  'pgn-viewer': /^(class|flip|lazy-load|data-id|use-game-header|(board|buttons|controls|move-list)-.*)$/,
};
/**
 * These elements may stand in a comment, but without attributes: they have no entry in `ALLOWED`,
 * so a single attribute makes them intruders.
 */
const BARE = /^(em|strong|s|br|hr|h\d|ul|li|pre|blockquote|table|thead|tbody|tr|th|td)$/;

/** What a browser finds in the markup of one move that should not be there. */
function intruders(markup: Markup): string[] {
  const page = htmlToFragment(markup);
  const isExpected = (element: Element) => {
    const allowed = ALLOWED[element.localName];
    // The base address makes a relative link count as http, so that "/b" passes while
    // "javascript:a" and "data:" keep their own protocol and are reported.
    const address = URL.parse(element.getAttribute('href') ?? element.getAttribute('src') ?? '', 'http://a.org');
    return (
      (allowed || BARE.test(element.localName)) &&
      element.getAttributeNames().every((name) => allowed?.test(name)) &&
      (!address || /^https?:$/.test(address.protocol)) &&
      !element.parentElement?.matches('pgn-viewer, chess-board, code') &&
      (element.closest('.ov-move-comment') || element.matches('span[class^="ov-move"]'))
    );
  };
  const found = [...page.querySelectorAll('*')].filter((element) => !isExpected(element));
  // One move is one top-level node. A second one means that a comment has closed the element
  // around it, even if what follows is plain text.
  return [...found, ...[...page.childNodes].slice(1)].map((node) => node.nodeName);
}

test('random comments make only the elements of rich text, before the parser has come and after', async () => {
  const move = readMoves('1. e4').getFirstMove();
  const renderer = new MoveListRenderer();
  // The fixed seed makes a failure repeatable, and the comment that caused it is given as the
  // message of the assertion.
  const dice = seeded(7);
  const attack = (count: number) => {
    for (let i = 0; i < count; i++) {
      const comment = Array.from({ length: 1 + dice(14) }, () => oneOf(PIECES, dice)).join('');
      move.setPostCommentArray([comment]);
      expect(intruders(renderer.getMoveHTML(move)), comment).toEqual([]);
    }
  };
  // This round must come first: once loaded, the parser stays for the rest of the page's life.
  attack(300);
  await loadMarkdown();
  attack(3000);
});
