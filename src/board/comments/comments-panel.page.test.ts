/*
 * Runs the real panel in a browser page against a scripted socket, so that a test plays both the
 * user and the service. `open` creates the socket and the panel, aims it at target 7 and answers
 * its first request. The tests then tap, write, answer or cut the connection, and compare the
 * page, the notices and the recorded requests with what they expect. `open` replaces the shared
 * `server` and `panel`, so it has to run before the helpers that use them.
 */
import '../../styles/app.css';
import './comments-panel.ts';
import { describe, expect, onTestFinished, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { INITIAL_FEN } from '../../chess/board-state.ts';
import { fill, html, type Markup } from '../../foundation/markup.ts';
import { ScriptedSocket } from '../../foundation/net/test-socket.ts';
import { ATTACK, part } from '../../ui/form/test-form.ts';
import { snackbar } from '../../ui/notices/snackbar.ts';
import { loadMarkdown } from '../markdown/comment-text.ts';
import type { CommentHolder } from './comment-holder.ts';
import { COMMENT_SEND_TIMEOUT, type UserComment } from './comment-messages.ts';
import type { CommentsPanel } from './comments-panel.ts';

const COUNTS = { num_comments_all: 1, num_comments: 1 };
/**
 * Kept before a test fakes the clock. With the faked `setTimeout`, `taken` would wait until
 * somebody advanced the time.
 */
const realTimeout = setTimeout;
/** Waits until the panel has taken what has happened. */
const taken = () => new Promise<void>((done) => void realTimeout(done));
const main = document.body.appendChild(document.createElement('main'));
let server: ScriptedSocket;
let panel: CommentsPanel;

/** An open panel on target 7, which shows these comments. */
async function open(comments: Partial<UserComment>[] = [], attributes?: Markup): Promise<void> {
  // Has to exist before the panel enters the page, because the panel gets its socket in
  // `connectedCallback`.
  server = new ScriptedSocket();
  vi.spyOn(snackbar, 'showSnackBar').mockImplementation(() => {});
  fill(main, html`<ov-collapsible><comments-panel ${attributes}></comments-panel></ov-collapsible>`);
  panel = part('comments-panel');
  onTestFinished(() => panel.destroy());
  panel.setTarget(7);
  // `setTarget` alone requests nothing. This call sends the request that `list` answers, and
  // remembers that the collapsible is to open when the reply arrives.
  panel.showComments(true);
  await list(comments);
}

/**
 * Answers the pending list request. The ids count up from 1 in the order given, and a comment's
 * own fields replace the usual ones. `more` adds fields to the reply itself, such as `counts`.
 */
function list(comments: Partial<UserComment>[], more = {}): Promise<void> {
  const usual = { comment: 'Fine', username: 'anna', vote_sum: 0, comment_date: '2020-01-01T00:00:00Z' };
  return answer('get-comments', {
    comments: comments.map((one, i) => ({ comment_id: i + 1, ...usual, ...one })),
    ...more,
  });
}

function answer(eventName: string, reply: object): Promise<void> {
  server.answer(eventName, reply);
  return taken();
}

/**
 * Fakes just the timeouts, so promises and animation frames go on as usual. Call it before the
 * step that starts the timeout to be tested.
 */
function fakeClock(): void {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  onTestFinished(() => void vi.useRealTimers());
}

/**
 * Sends the event that the panel's delegator listens for. Unlike a real click, it moves no focus
 * by itself. Where several comments have such a button, it goes to the first in the page.
 */
const tap = (name: string) => part(`.ov-${name}-button`).dispatchEvent(new CustomEvent('tap', { bubbles: true }));
const area = () => part<HTMLTextAreaElement>('textarea');
/** The text in the form; nothing while it is closed. */
const entry = () => (part('.ov-comment-entry-panel').matches('.ov-hidden') ? undefined : area().value);
const header = () => part('.ov-collapsible-header-content').textContent.trim();
/**
 * The arguments of the latest notice: the text at index 0, the options with `timeout` and
 * `actionHandler` at index 1.
 */
const notice = () => vi.mocked(snackbar.showSnackBar).mock.lastCall;
/**
 * A query by role passes over hidden elements, so these are the labels of the buttons that a user
 * can reach.
 */
const buttons = () =>
  page
    .getByRole('button')
    .elements()
    .map((button) => button.ariaLabel)
    .filter(Boolean);

/** Without a key being pressed, as by a paste or dictation. */
function write(text: string): void {
  tap('add-comment');
  // Assigning `value` fires no input event, so the panel has to read the field itself when it
  // needs the text. It also replaces whatever the field held.
  area().value = text;
}

describe('reading', () => {
  test('the comments of others that come after the panel has become write-only are not shown', async () => {
    await open();
    // This request goes out with `onlyMine: false`. When its reply arrives, the panel is
    // write-only, so it drops the list and asks again with `onlyMine: true`. The second `list`
    // answers that request.
    panel.getComments();
    panel.setWriteOnly(true);
    await list([{ comment: 'The answer' }]);
    expect(main.querySelector('comment-holder')).toBeNull();
    expect(server.sent('get-comments').at(-1)?.onlyMine).toBe(true);
    await list([{ comment: 'My guess' }]);
    expect(part('.ov-comment-body').textContent).toContain('My guess');
  });

  test('of quick requests only the last is shown, and one without a reply holds the next back for ten seconds', async () => {
    fakeClock();
    await open();
    // The request for 1 leaves at once. The one for 2 has to wait, and the one for 3 takes its
    // place, so 2 is never sent. The -1 expected below is the whole target, requested by `open`.
    for (const subId of [1, 2, 3]) {
      panel.setSubTarget(subId);
      panel.getComments();
    }
    await list([{}]);
    expect(server.sent('get-comments').map(({ subId }) => subId)).toEqual([-1, 1, 3]);
    const late = server.sent('get-comments').at(-1);
    // The request for 3 is still unanswered, so this one is held back until the timeout has
    // passed.
    panel.getAllComments();
    vi.advanceTimersByTime(COMMENT_SEND_TIMEOUT);
    expect(server.sent('get-comments').at(-1)).toMatchObject({ subId: 3, commentThreshold: -9999 });
    // Answers the request that was given up, by repeating its fields. The newer request is still
    // open, so the list stays empty.
    await list([{}], late);
    expect(main.querySelector('comment-holder')).toBeNull();
  });

  test('neither a late reply nor the best comment of one target shows under the next', async () => {
    await open([{}, { vote_sum: 2 }], html`sort-method="ranking"`);
    expect(panel.getBestComment()?.comment_id).toBe(2);
    // Asks for the counts too, so that the late reply carries some. Were it taken for target 8,
    // the header would change from 0 comments to 1.
    panel.getComments(undefined, true);
    panel.setTarget(8);
    panel.setNumComments(0, 0);
    await list([{}, {}], { counts: COUNTS });
    expect([header(), main.querySelector('comment-holder'), panel.getBestComment()]).toEqual([
      '0 comments',
      null,
      undefined,
    ]);
  });

  test('the header counts the hidden comments, and its button shows them', async () => {
    await open([{}]);
    panel.setNumComments(2, 1);
    expect(header()).toMatch(/^1 comment \(1 hidden/);
    // A real click on a button inside the header. The panel has to catch the tap before the header
    // does, or the list would close instead of showing more.
    await page.getByRole('button', { name: 'Show hidden comments', exact: true }).click();
    expect(server.sent('get-comments').at(-1)).toMatchObject({ commentThreshold: -9999 });
    await list([{}, { comment: 'Rude' }]);
    await expect.element(page.getByText('Rude')).toBeVisible();
  });

  test('all comments of a game stand below a header for each move', async () => {
    await open(
      [3, 3, 5].map((target_subid) => ({ target_subid })),
      html`show-all-for-target="true"`,
    );
    const tapped = vi.fn();
    panel.on('subIdHeaderClicked', tapped);
    // Headers carry a `data-id`, comments don't. Sub-targets 3, 3 and 5 therefore give header 3,
    // two comments, header 5 and one comment.
    const ids = [...part('.ov-comment-list').children].map((child) => child.getAttribute('data-id'));
    part('.ov-comment-subid-header', 1).dispatchEvent(new CustomEvent('tap', { bubbles: true }));
    expect([ids, tapped.mock.calls]).toEqual([['3', null, null, '5', null], [[{ subId: 5 }]]]);
  });

  test('what others write stays text, and their chess blocks become one line', async () => {
    // The line breaks inside the block are removed without a space in their place: "1. e4 ", "e"
    // and "5" become "1. e4 e5". The break before the block stays.
    const comment = `**${ATTACK}** [x](javascript:alert(1))\n[moves start=${INITIAL_FEN}]1. e4 \ne\n5[/moves]`;
    await open([
      { username: ATTACK, comment },
      { comment: '&lt;img src=x&gt; &amp; co', escaped: true },
    ]);
    // The markdown parser is loaded on demand, so the checks wait until no comment is shown as
    // plain text any more.
    await expect.poll(() => main.querySelector('.ov-comment-plain')).toBeNull();
    expect(main.querySelector('.ov-card :is(img[src=x], a[href^=javascript])')).toBeNull();
    expect(part('.ov-username').textContent).toBe(ATTACK);
    expect(part<CommentHolder>('comment-holder').getCommentText()).toMatch(/\n\[moves .*\]1. e4 e5\[\/moves\]$/);
    expect(part('.ov-comment-body', 1).textContent.trim()).toBe('<img src=x> & co');
  });

  test('of a flood of long comments little is drawn until the reader comes near, or asks for more', async () => {
    // Loaded beforehand, so that the first drawing already uses the parser and the number of
    // elements counted below is that of parsed comments.
    await loadMarkdown();
    // 4000 list items in each of 200 comments would be 800,000 elements if everything were drawn
    // at once.
    const long = `${'- a\n'.repeat(4000)}\nThe end`;
    await open(Array.from({ length: 200 }, () => ({ comment: long })));
    expect(main.querySelectorAll('*').length).toBeLessThan(2000);
    const last = part<CommentHolder>('comment-holder', 199);
    expect(last.textContent).toContain('a');
    last.scrollIntoView();
    await expect.poll(() => last.querySelectorAll('li').length).toBe(24);
    last.querySelector<HTMLElement>('.ov-comment-more-button button')?.click();
    expect(last.querySelectorAll('li').length).toBe(60);
    last.scrollIntoView({ block: 'end' });
    await expect.poll(() => last.querySelector('.ov-comment-body > p:last-child')?.textContent).toBe('The end');
    // Even at the end of the text, fewer than 1000 of the 4000 items may be in the page.
    expect(last.querySelectorAll('li').length).toBeLessThan(1000);
  });

  test('the age of a comment grows while the panel stays open', async () => {
    // Fakes the date alone, so timers keep running. The usual comment is from midnight, which
    // makes it 12 hours old now and 36 hours old a day later.
    vi.useFakeTimers({ now: Date.parse('2020-01-01T12:00:00Z'), toFake: ['Date'] });
    onTestFinished(() => void vi.useRealTimers());
    await open([{}]);
    expect(part('.ov-comment-date').textContent).toBe('12 hours ago');
    vi.setSystemTime(Date.parse('2020-01-02T12:00:00Z'));
    // The ages are brought up to date when the page's visibility changes, so the test needs no
    // list request.
    document.dispatchEvent(new Event('visibilitychange'));
    expect(part('.ov-comment-date').textContent).toBe('36 hours ago');
  });

  test('a read-only panel offers and sends nothing', async () => {
    await open([{ modifiable: true }], html`ro="true"`);
    // The panel doesn't listen for votes when it is read-only, so even an event sent straight to
    // the button must not cause a request.
    tap('comment-vote-up');
    panel.copyPGNToComment('1. e4', INITIAL_FEN);
    expect([buttons(), entry(), server.sent('comment-vote')]).toEqual([[], undefined, []]);
  });

  test('a guest who finds no comment reads how to write one', async () => {
    await open([], html`ro="true"`);
    expect(part('.ov-comment-list').textContent).toBe('Please log in to comment.');
  });
});

describe('writing', () => {
  test('a stored comment is announced, counted and fetched', async () => {
    await open([], html`target-type="opening-move" allow-private`);
    const added = vi.fn();
    panel.on('commentAdded', added);
    panel.setTarget('fen', 'e2e4', { moveLalg: 'e2e4' });
    write('See ');
    // The moves are appended to the typed "See ", and the string 'true' turns the board.
    panel.copyPGNToComment('1. e4', 'fen', 'true');
    part('input[name=ov-comments-entry-private]').click();
    tap('comment-submit');
    await answer('add-comment', COUNTS);
    const comment = 'See [moves flip=true start=fen]1. e4[/moves]';
    // The panel was aimed at the sub-target 'e2e4', but the request carries `subId` -1, and the
    // move travels in `targetOpts`.
    const data = { comment, subId: -1, targetType: 8, isPrivate: true, targetOpts: { moveLalg: 'e2e4' } };
    expect(added.mock.calls).toMatchObject([[{ data }]]);
    expect([header(), entry(), server.sent('get-comments').length]).toEqual(['1 comment', undefined, 2]);
  });

  test('a reply quotes every line, above what has been typed', async () => {
    await open([{ comment: 'One\n\nTwo' }]);
    write('No');
    tap('comment-reply');
    tap('comment-submit');
    // The blank line between "One" and "Two" is quoted as well. The quotation goes in front of
    // "No", which was typed before the reply began.
    expect(server.sent('add-comment')).toMatchObject([{ replyId: '1', comment: '@anna:\n> One\n> \n> Two\n\nNo' }]);
  });

  test('a screen reader reads who wrote a comment before the buttons to vote on it', async () => {
    await open([{}]);
    const [author, vote] = document.querySelectorAll('comment-holder :is(a, button)');
    expect([author?.textContent, vote?.ariaLabel]).toEqual(['anna', 'Vote comment up']);
  });

  test('who cancels a reply is back at its button, and who submits one hears it in the list', async () => {
    await open([{}]);
    const reply = page.getByRole('button', { name: 'Reply to comment' });
    await reply.click();
    await page.getByRole('button', { name: 'Cancel' }).click();
    expect(document.activeElement).toBe(reply.element());
    await reply.click();
    await page.getByRole('button', { name: 'Submit' }).click();
    await answer('add-comment', COUNTS);
    // After the submission the focus is no longer in a text field, so the panel may move it to the
    // user's new comment. It does so in an animation frame, hence the poll.
    await list([{}, { comment: 'Agreed', our_comment: true }]);
    await expect.poll(() => document.activeElement?.textContent).toMatch(/^\s*Agreed\s*$/);
  });

  test('a comment that arrives in the list leaves the cursor in the next one', async () => {
    await open();
    write('One');
    tap('comment-submit');
    // Puts the cursor back into the field before the first comment is answered. A focused textarea
    // tells the panel to leave the focus alone.
    write('Two');
    await answer('add-comment', COUNTS);
    await list([{ comment: 'One', our_comment: true }]);
    await expect.poll(() => main.textContent).toMatch(/One/);
    // The panel scrolls and moves the focus in an animation frame. Without this wait, the check
    // could pass before that had happened.
    await new Promise(requestAnimationFrame);
    expect(document.activeElement).toBe(area());
  });

  test('a phone keeps its keyboard closed after a reply that was begun from another field', async () => {
    await open([{}]);
    const other = main.appendChild(document.createElement('input'));
    other.focus();
    tap('comment-reply'); // a finger's tap comes before the focus
    expect(document.activeElement).toBe(area());
    tap('comment-cancel');
    // The focus goes to a button, not back to the input it came from, which would open the
    // keyboard again.
    expect(document.activeElement?.ariaLabel).toBe('Add new comment');
  });

  test('a refused edit comes back, once the text begun since is out of the way', async () => {
    await open([{ modifiable: true }]);
    tap('comment-edit');
    area().value += ' move';
    tap('comment-submit');
    write('Another');
    await answer('add-comment', { errorResult: 'tooLong' });
    // The refused edit must not overwrite "Another", so it waits behind it while the notice tells
    // of the refusal.
    expect([entry(), notice()?.[1]]).toEqual(['Another', { timeout: 6000 }]);
    tap('comment-submit');
    await answer('add-comment', COUNTS);
    // Storing "Another" frees the form for the edit. A refused text isn't sent by itself: it takes
    // the tap below.
    expect(entry()).toBe('Fine move');
    tap('comment-submit');
    const edit = { comment: 'Fine move', editId: '1' };
    expect(server.sent('add-comment')).toMatchObject([edit, { comment: 'Another', editId: 0 }, edit]);
  });

  // Each row has the end of the title, what the user does while the text is back in the form, and
  // how many requests the service gets in all.
  test.each([
    ['is sent again under the id by which the service knows it', () => {}, 2],
    ['is not sent again once it was discarded', () => tap('comment-cancel'), 1],
  ])('a comment whose reply was lost %s', async (_, act, count) => {
    fakeClock();
    await open();
    write('Nice');
    tap('comment-submit');
    server.disconnect();
    // The asynchronous variant also lets promises settle, so the text is back in the form when
    // this returns.
    await vi.advanceTimersByTimeAsync(COMMENT_SEND_TIMEOUT);
    expect(entry()).toBe('Nice');
    act();
    server.connect();
    await taken();
    const sent = server.sent('add-comment');
    // Each request must equal the first in all its fields, so that the service can recognise the
    // repetition.
    expect([entry(), sent]).toEqual([undefined, Array(count).fill(sent[0])]);
  });

  // Leaves target 7 for another problem while the submitted text still waits.
  const goOn = () => {
    panel.reset();
    panel.setTarget(8);
  };
  const change = () => {
    area().value += '?';
  };
  // The undo action brings the text back, but no longer as submitted.
  const cancelAndUndo = () => {
    tap('comment-cancel');
    notice()?.[1]?.actionHandler?.();
  };
  // The last column lists the texts that go out when the connection returns.
  test.each([
    ['waits in the form, and is sent with the next one', () => {}, ['Mine']],
    ['is sent with the next one, also from another problem', goOn, ['Mine']],
    ['waits for another tap once it is changed', change, []],
    ['waits for another tap once it was discarded', cancelAndUndo, []],
  ])('a text submitted without a connection %s', async (_, act, sent) => {
    await open();
    write('Mine');
    server.disconnect();
    tap('comment-submit');
    expect([entry(), notice()?.[0]]).toEqual([
      'Mine',
      'Your comment will be submitted as soon as the connection is back.',
    ]);
    act();
    // Spied on only after `act`, so that just the calls caused by the new connection count: one
    // for each comment sent.
    const hide = vi.spyOn(snackbar, 'hide');
    server.connect();
    await taken();
    // `targetId` stays 7 even when the panel has moved on to 8, because a draft keeps the target
    // it was written about.
    expect(server.sent('add-comment')).toMatchObject(sent.map((comment) => ({ comment, targetId: 7 })));
    expect(hide).toHaveBeenCalledTimes(sent.length); // the notice isn't true any more
  });

  test('a text that the next problem overtakes can still be submitted, and never goes to that problem', async () => {
    await open();
    write('About 7');
    panel.reset();
    // Runs the action of the notice that `reset` has shown, which submits the text left behind.
    notice()?.[1]?.actionHandler?.();
    expect(server.sent('add-comment')).toMatchObject([{ targetId: 7, comment: 'About 7' }]);
    // A refused text returns to its own target: the form stays closed on 8 and shows the text
    // again on 7.
    await answer('add-comment', { errorResult: 'systemDown' });
    panel.setTarget(8);
    expect(entry()).toBeUndefined();
    panel.setTarget(7);
    expect(entry()).toBe('About 7');
  });

  test('a deletion is announced with its text, and a vote shows its sum or why it did not count', async () => {
    await open([{ comment: 'Mine', modifiable: true, not_votable: true }, {}]);
    const deleted = vi.fn();
    panel.on('commentDeleted', deleted);
    // The second tap comes before the first vote is answered, and must not send another.
    for (const _ of ['a tap', 'another']) tap('comment-vote-down');
    expect(server.sent('comment-vote')).toHaveLength(1);
    server.answer('comment-vote', { errorResult: 'alreadyVotedDown' });
    server.tell('comment-vote-result', { targetType: 0, comment_id: 2, vote_sum: -1 });
    // The same comment id under another target type means another comment. If the panel took this
    // message, the sum would be 9 instead of -1.
    server.tell('comment-vote-result', { targetType: 5, comment_id: 2, vote_sum: 9 });
    await expect
      .poll(() => [part('.ov-comment-vote-sum-bad').textContent, notice()?.[0]])
      .toEqual(['-1', 'Already voted that comment down.']);
    tap('comment-delete');
    await answer('delete-comment', COUNTS);
    expect(deleted.mock.calls).toMatchObject([[{ data: { commentId: '1', comment: 'Mine' } }]]);
  });

  test('a comment whose deletion was answered over a lost connection goes from the list, too', async () => {
    await open([{ modifiable: true }]);
    panel.setNumComments(3, 2);
    tap('comment-delete');
    server.disconnect();
    server.connect();
    await taken();
    // The service no longer knows the comment, which here means that the deletion has worked. The
    // panel has to treat this as success.
    await answer('delete-comment', { errorResult: 'noSuchComment' });
    // Such a reply brings no counts, so the header keeps its 2 for now. The panel requests the
    // counts along with the list, and the next reply sets the header to 1.
    expect(header()).toMatch(/^2 comments/);
    await list([], { counts: COUNTS });
    expect([header(), main.querySelector('comment-holder')]).toEqual(['1 comment', null]);
  });
});
