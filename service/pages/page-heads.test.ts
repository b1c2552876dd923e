/*
 * Runs describePage in two ways: through a started service, whose pages are fetched by address,
 * and directly, with a stubbed finder whose title and summary contain markup.
 */
import { expect, onTestFinished, test } from 'vitest';
import { startWithoutProblems } from '../test-client.ts';
import { describePage } from './page-heads.ts';

const HEAD = /<title>(.*?)<\/title>\s*<meta name="description" content="(.*?)">/;

test('each page that can be searched for has a title and a description', async () => {
  const service = await startWithoutProblems({ pages: `${process.cwd()}/` }); // the pages as they are before a build
  onTestFinished(() => service.close());
  for (const [path, title, description] of [
    ['/', 'Deriri', 'Train chess'],
    ['/settings', 'Deriri', 'Train chess'],
    ['/chess-tactics/12', 'Chess Tactics – Deriri', 'Find the best move'],
    ['/chess-books', 'Books – Deriri', 'Interactive chess books'],
    ['/chess-books/any-title/book/1', 'Six Ways to Mate – Books – Deriri', 'Six patterns'],
    ['/blog/2', 'Ten problems before breakfast – Blog – Deriri', ''],
    ['/blog/99', 'Blog – Deriri', 'Short articles'],
  ] as const) {
    const page = await (await fetch(service.url + path)).text();
    // The prefix needs at least one more character after it, so the empty one of "/blog/2" still
    // demands a description.
    expect(HEAD.exec(page)?.slice(1)).toEqual([title, expect.stringMatching(`^${description}.+`)]);
  }
});

test("an author's words stay words", () => {
  // As a plain replacement string, "$&" would insert the matched text again.
  const find = () => ({ tag: 'chess-books', title: '</title><script>$&', summary: `"><script>${'x'.repeat(1000)}` });
  const page = describePage(
    '<title>Deriri</title>\n<meta name="description" content="">',
    '/chess-books/x/book/7',
    find,
  );
  // The summary is cut to 300 characters before it is escaped, and escaping lengthens it, hence
  // the limit of 400.
  expect(page).toMatch(
    /^<title>[^<>]*script&gt;\$&amp; – Books – Deriri<.title>\s<meta name="description" content="[^<>"]{0,400}">$/,
  );
});
