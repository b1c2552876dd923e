/*
 * Runs the tagging panel in a real browser page, with a test driver in place of the server. Tests
 * open the panel of target 7, press its buttons, read the messages it sent and answer them by
 * hand, so they decide in which order replies come and which ones are lost. The helper hear plays
 * the server, tap uses the panel's buttons, and press those of an open dialog. The bare import is
 * what loads the panel's code, since a type import leaves nothing to run.
 */
import './tagging-panel.ts';
import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { QUEUE_ID } from '../../foundation/net/requests.ts';
import { WebSocketClient } from '../../foundation/net/socket.ts';
import { nextFrame } from '../../foundation/page/test-frame.ts';
import { snackbar } from '../../ui/notices/snackbar.ts';
import { PanelDriver } from '../panels/test-panel.ts';
import type { PersonalTag, TagRecord } from './tag-messages.ts';
import type { TaggingPanel } from './tagging-panel.ts';
import { aTag } from './test-tags.ts';

/**
 * Markup used as a name, description and move. Tests expect to read it back letter by letter,
 * which fails if it is ever inserted as HTML.
 */
const EVIL = '<img src=x onerror=alert(1)>';
/**
 * The category 0 is falsy, so a test with it fails where code takes 0 for a missing category.
 */
const [PIN, EXTRA_MOVE] = [0, 31];

const MY_TAGS: PersonalTag[] = [
  { category_id: 100, tag_name: EVIL, tag_desc: EVIL },
  { category_id: 101, tag_name: 'Mine' },
];

type Sent = Record<string, unknown>;

/** The panel of problem 7, open. */
function open(attributes: Record<string, string> = {}, tags: TagRecord[] = [aTag(PIN, [2, 0])]) {
  const driver = new PanelDriver<TaggingPanel>('tagging-panel', attributes);
  driver.section.expand();
  driver.panel.setTargetId(7);
  driver.panel.processTags(tags);
  // Filters anew on each call and keeps the order of sending, so an index such as [1] means the
  // second message of that name.
  const sent = (name: string): Sent[] =>
    driver.sent.filter(({ eventName }) => eventName === name).map(({ data }) => data);
  return {
    ...{ driver, panel: driver.panel, sent },
    tags: () => driver.texts('.ov-tag-label, .ov-no-tags'),
    hear: (name: string, reply: Sent) => {
      // Finds the request that the reply belongs to. If one vote was sent twice under the same id,
      // the newer message counts. For messages without a tagVoteId both sides are undefined, which
      // picks the latest request of that name.
      const request = sent(name).findLast(({ tagVoteId }) => tagVoteId === reply.tagVoteId);
      // The request's queue id is copied into the reply, as the panel's side needs it to match the
      // two. Fields of the reply come last and win.
      driver.server.tell(`${name}-result`, { [QUEUE_ID]: request?.[QUEUE_ID], ...reply });
      // Waits for a new task, so promise callbacks that the reply set off have run before the test
      // goes on.
      return new Promise((taken) => setTimeout(taken));
    },
    // The name matches as a part, so "Vote up" finds a button whose accessible name also holds the
    // count.
    tap: (name: string) => page.getByRole('button', { name }).first().click(),
  };
}

const dialogs = () => [...document.querySelectorAll('ov-dialog:not(.ov-hidden)')].map(({ textContent }) => textContent);

/** Presses a button of the open dialog. A closed one is in the way until it has faded. */
async function press(name: string): Promise<void> {
  await expect.poll(() => document.querySelector('ov-dialog > [inert]')).toBeNull();
  // The exact name matters here: "Create" would otherwise match "Create tag" as well.
  await page.getByRole('dialog').getByRole('button', { name, exact: true }).click();
}

test('a vote is about what the list shows, and only the reply to the last one changes it', async () => {
  const { panel, sent, tags, hear, tap } = open({ 'target-type': 'gtm' });
  panel.setSubTargetId(12);
  await tap('Vote up');
  const [first] = sent('tag-vote');
  // The list on show was loaded before the move to place 12, so the vote still goes to the whole
  // target, -1.
  expect(first).toMatchObject({ tagId: PIN, targetId: 7, subId: -1, targetType: 1, forAgainst: 1, suggMove: '' });
  await hear('tag-vote', { tagVoteId: first?.tagVoteId, tags: [] });
  expect(tags()).toEqual(['Motif 0+2 -0']); // the panel has moved on

  // A new list belongs to the place set by now, so the next votes carry 12.
  panel.processTags([aTag(PIN, [3, 0])]);
  await tap('Vote up');
  await tap('Vote down');
  const [, second, third] = sent('tag-vote');
  expect([second, third]).toMatchObject([{ subId: 12 }, { subId: 12, forAgainst: -1 }]);
  // The replies come in reverse. The last vote's reply sets the count to 5, and the late one with
  // 4 must not replace it.
  for (const [vote, count] of [
    [third, 5],
    [second, 4],
  ] as const) {
    await hear('tag-vote', { tagVoteId: vote?.tagVoteId, tags: [aTag(PIN, [count, 0])] });
  }
  // Panels can hear replies to votes that others have sent; an unknown id changes nothing.
  await hear('tag-vote', { tagVoteId: 'somebody else’s', tags: [] });
  expect(tags()).toEqual(['Motif 0+5 -0']);
});

test('a refused vote hides none that was accepted before it, also from a problem that is being retried', async () => {
  const { driver, panel, sent, tags, hear, tap } = open();
  // Taken before any vote. It must hold the new count at the end, so the panel has to update the
  // list it handed out instead of swapping in another.
  const retried = panel.getTagList();
  for (const button of ['Vote up', 'Vote up', 'Vote down']) await tap(button);
  // Hiding the panel doesn't end its votes: the replies below still count.
  panel.hide();
  const [first, second, ...more] = sent('tag-vote');
  expect(more).toEqual([]); // the second of two taps on one button
  await hear('tag-vote', { tagVoteId: first?.tagVoteId, tags: [aTag(PIN, [3, 0])] });
  // The accepted vote isn't shown yet, because a later one is still unanswered.
  expect(tags()).toEqual(['Motif 0+2 -0']);
  await hear('tag-vote', { tagVoteId: second?.tagVoteId, errorResult: 'alreadyVoted', forAgainst: 1 });
  await driver.answer({ tags: [aTag(PIN, [3, 0])] });
  expect(tags()).toEqual(['Motif 0+3 -0']);
  expect(retried).toMatchObject([{ for_votes: 3 }]);
});

test('a refused vote is explained by the panel that has sent it, while it still shows the same', async () => {
  const { panel, sent, hear, tap } = open({}, [aTag(EXTRA_MOVE, [2, 0], { sugg_move: EVIL })]);
  // This panel has no open vote, so a refusal without an id can't be its own and opens no dialog.
  await hear('tag-vote', { errorResult: 'alreadyVoted', forAgainst: 1 });
  expect(dialogs()).toEqual([]);
  await tap('Vote up');
  // Again without an id, but now one vote is open, and the refusal is taken as the answer to it.
  await hear('tag-vote', { errorResult: 'needsPrompt', tagId: EXTRA_MOVE, tag_name: 'Needs More Moves...' });
  await expect.element(page.getByText('You have not voted recently')).toBeVisible();
  await press('Vote down');
  // A vote from the dialog has to carry the suggested move along, since the category alone doesn't
  // say which move is meant.
  expect(sent('tag-vote')[1]).toMatchObject({ suggMove: EVIL, forAgainst: -1, fromDescriptionDialog: true });
  await hear('tag-vote', { errorResult: 'alreadyVoted', forAgainst: -1 });
  await expect.element(page.getByText('You have already voted that tag down.')).toBeVisible();
  await press('Ok');
  await tap('Vote up');
  // Once the panel is hidden, the reason for a refusal no longer concerns what is on the screen.
  panel.hide();
  await hear('tag-vote', { errorResult: 'systemDown' });
  expect(dialogs().join()).not.toContain('System down');
});

test('of several questions for tags only the newest is sent after the first, and only its answer shows', async () => {
  const { driver, panel, sent, tags } = open();
  const answer = (count: number) => driver.answer({ tags: [aTag(PIN, [count, 0])] });
  const ask = (place: number) => {
    panel.setSubTargetId(place);
    panel.refreshTags();
  };
  // Place 1 is asked about at once. Place 2 waits and is then replaced by 3, so it is never sent.
  for (const place of [1, 2, 3]) ask(place);
  const first = { targetId: 7, subId: 1, targetType: 0, onlyMyTags: false, useModifiers: null };
  expect(sent('get-tags')).toMatchObject([first]);
  await answer(8);
  expect(sent('get-tags')).toMatchObject([first, { subId: 3 }]);
  // The user moves on while the question about place 3 is open, so its answer must leave the list
  // at 2 votes.
  panel.setSubTargetId(4);
  await answer(8);
  expect(tags()).toEqual(['Motif 0+2 -0']);
  // Back at place 3 the panel has to ask again, as the dropped answer wasn't kept.
  ask(3);
  await answer(9);
  expect(tags()).toEqual(['Motif 0+9 -0']);
});

test('a vote whose reply was lost is sent again, and leads to the tags as they are now', async () => {
  const { driver, sent, hear, tap } = open();
  await tap('Vote up');
  // The connection goes after the vote was sent but before its reply, so the panel can't know
  // whether it counted.
  driver.server.disconnect();
  driver.server.connect();
  await expect.poll(() => sent('tag-vote')).toHaveLength(2);
  // The refusal means that the first sending did count. It brings no tags, so the panel asks for
  // them and shows no dialog.
  await hear('tag-vote', { tagVoteId: sent('tag-vote')[0]?.tagVoteId, errorResult: 'alreadyVoted', forAgainst: 1 });
  await expect.poll(() => sent('get-tags')).toMatchObject([{ targetId: 7 }]);
  expect(document.querySelector('ov-dialog')).toBeNull();
});

test('a vote that the user has already given on another device leads to the tags as they are now', async () => {
  const { driver, sent, tags, hear, tap } = open();
  await tap('Vote up');
  await hear('tag-vote', { tagVoteId: sent('tag-vote')[0]?.tagVoteId, errorResult: 'alreadyVoted', forAgainst: 1 });
  await driver.answer({ tags: [aTag(PIN, [3, 0])] });
  expect(tags()).toEqual(['Motif 0+3 -0']);
});

test('a guest reads what a motif means and changes nothing', async () => {
  const { sent, tap, driver } = open({ ro: 'true', modifiers: 'true', v3: 'true' });
  expect(driver.texts('.ov-tagging-actions > :not(.ov-hidden)')).toEqual([]);
  // Clicked by script, because a locator would wait for the disabled button to become enabled.
  driver.panel.querySelector<HTMLElement>('.ov-categoryVoteUp')?.click();
  await tap('Motif 0');
  // The dialog's title goes by the category, 0, and not by the name in the record, "Motif 0".
  await expect.element(page.getByRole('dialog', { name: 'Pin' })).toBeVisible();
  expect(driver.texts('ov-dialog ov-button')).toEqual(['Cancel']);
  expect(sent('tag-vote')).toEqual([]);
});

test('a motif is found in the tree, read about and added with its modifiers', async () => {
  const { driver, sent, hear, tap } = open({ modifiers: 'true', v3: 'true' });
  vi.spyOn(WebSocketClient, 'init').mockReturnValue(driver.socket); // the modifiers come over the default one
  await tap('Add tag');
  await expect.poll(() => sent('get-tag-tree')).toHaveLength(1);
  const motif = (id: number, label: string) => ({ id: `n${id}`, label, category_id: id, children: [] });
  const folder = { id: 'f', label: 'Folder', children: [motif(PIN, 'Pin'), motif(5000, 'Fork')] };
  const tree = { id: 'root', label: '', children: [folder, { ...motif(9, EVIL), tag_desc: EVIL, group_id: 1 }] };
  // An answer with another id belongs to an earlier question and must not open the dialog.
  await hear('get-tag-tree', { getTagListId: 'older', tags: tree });
  expect(dialogs()).toEqual([]);
  await hear('get-tag-tree', { getTagListId: sent('get-tag-tree')[0]?.getTagListId, tags: tree });
  const evil = page.getByText(EVIL).element() as HTMLElement;
  // Two clicks in a row without waiting in between must still lead to a single dialog.
  for (let taps = 2; taps > 0; taps--) evil.click(); // before the texts about the motifs have come
  await expect.poll(() => driver.texts('.ov-tag-description')).toEqual([EVIL]);
  expect(dialogs()).toHaveLength(1);
  await press('Cancel');
  await page.getByText('Folder').click(); // a folder is no motif, so only its arrow reacts
  await page.getByRole('checkbox').click();
  // Sent as Folder, then the markup name, with Pin before Fork inside; the tree sorts each level
  // by label.
  expect(driver.texts('.ov-tree-label')).toEqual([EVIL, 'Folder', 'Fork', 'Pin']);
  await page.getByText('Fork').click();
  // Found by its name: the tables know no such category.
  await expect.element(page.getByText('One piece attacks two or more')).toBeVisible();
  await press('Modifiers');
  await hear('get-modifiers-list', {
    modifiers: [
      { modifier_id: 3, modifier_name: 'Rook', modifier_parent_id: 2 },
      { modifier_id: 4, modifier_name: EVIL, modifier_parent_id: 1 },
    ],
  });
  // The order follows modifier_parent_id, 1 before 2, not the order of the reply.
  expect(driver.texts('tag-modifier-chooser li')).toEqual([EVIL, 'Rook']);
  await page.getByRole('option', { name: 'Rook' }).click();
  await press('Use');
  await expect.element(page.getByText('Modifiers: Rook')).toBeVisible();
  await press('Add tag');
  // The chosen modifier goes out as the string "3", although its record has a number.
  expect(sent('tag-vote')).toMatchObject([
    { tagId: 5000, modifierIds: ['3'], forAgainst: 1, fromDescriptionDialog: true },
  ]);
  await expect.poll(dialogs).toEqual([]);
});

test('the plain list offers the motifs of the older edition, and a suggestion asks for its move', async () => {
  const { driver, sent, tap } = open();
  await tap('Add tag');
  await expect.poll(() => sent('get-tag-list')).toHaveLength(1);
  const entry = (category_id: number, tag_name: string, tag_user_id = -1) => ({ category_id, tag_name, tag_user_id });
  const tags = [entry(EXTRA_MOVE, 'Old name'), entry(4, 'Smothered'), entry(99, EVIL, 7)];
  // Told directly, because this reply is called tag-list-result and hear would make it
  // get-tag-list-result.
  driver.server.tell('tag-list-result', { getTagListId: sent('get-tag-list')[0]?.getTagListId, tags });
  // The value 7 puts the last entry first, and the other two, both -1, follow by name. Categories
  // 31 and 4 show names other than those sent, while 99 keeps its own.
  await expect.poll(() => driver.texts('.ov-add-tag-item')).toEqual([EVIL, 'Mate - Smother', 'Needs More Moves...']);
  await page.getByText('Needs More').click();
  await page.getByLabelText('Suggested move').fill('3.Nf7');
  await press('Add tag');
  expect(sent('tag-vote')).toMatchObject([{ tagId: EXTRA_MOVE, suggMove: '3.Nf7', modifierIds: [] }]);
});

test('a list of motifs that comes when the user has left the view stays closed', async () => {
  const { driver, sent, tap } = open();
  await tap('Add tag');
  await expect.poll(() => sent('get-tag-list')).toHaveLength(1);
  driver.section.style.display = 'none';
  // Gives the page two frames to notice that the section is out of view.
  for (let frames = 0; frames < 2; frames++) await nextFrame();
  // The id is the right one, so nothing but the hidden view keeps the dialog closed.
  driver.server.tell('tag-list-result', { getTagListId: sent('get-tag-list')[0]?.getTagListId, tags: [] });
  // A fixed wait, since polling for "no dialogs" would succeed at once, before a late one could
  // open.
  await new Promise((done) => setTimeout(done, 50));
  expect(dialogs()).toEqual([]);
});

/** The list of the user's own motifs, open. */
async function openPersonalTags(tags: PersonalTag[]) {
  // The attribute brings up the button for personal tags, which is hidden without it.
  const { driver, ...panel } = open({ favourites: 'true' });
  await panel.tap('Manage personal tags');
  await expect.poll(() => panel.sent('get-custom-tags')).toHaveLength(1);
  await panel.hear('get-custom-tags', { tags });
  return { ...panel, rows: () => driver.texts('.ov-tagging-custom-tags-table tbody tr') };
}

test('a new personal tag has a name of its own', async () => {
  // A native alert would block the page and with it the test.
  const alert = vi.spyOn(window, 'alert').mockImplementation(() => {});
  const notice = vi.spyOn(snackbar, 'showLongToast');
  const { rows, sent, hear } = await openPersonalTags([]);
  expect(rows()).toEqual(['No tags.']);
  await press('Create tag');
  await press('Create');
  expect(notice).toHaveBeenLastCalledWith('Choose tag name');
  // A name of spaces counts as none, so the notice comes a second time and nothing is sent.
  await page.getByLabelText('Tag name').fill(' ');
  await press('Create');
  expect(notice).toHaveBeenCalledTimes(2);
  await page.getByLabelText('Tag name').fill(EVIL);
  // Enter and the button after it must lead to one message between them, or the tag would be
  // created twice.
  await userEvent.keyboard('{Enter}');
  await press('Create');
  expect(sent('create-custom-tag')).toHaveLength(1);
  await hear('create-custom-tag', { errorResult: 'duplicateName', tagName: EVIL });
  expect(alert).toHaveBeenCalledExactlyOnceWith(`Tag already exists:${EVIL}`);
  // After the refusal the dialog is still open with its text, and the button works again.
  await press('Create');
  await hear('create-custom-tag', { tagList: MY_TAGS });
  // A tag without a description gets a dash in its place, hence "Mine-".
  expect(rows()).toEqual([`${EVIL}${EVIL}`, 'Mine-']);
});

test('the first ticked personal tag is edited, and all of them are deleted', async () => {
  const { rows, sent, hear, panel } = await openPersonalTags(MY_TAGS);
  // The first checkbox ticks all rows, as the ids 100 and 101 in the deletion show. Editing takes
  // just the first of them.
  await page.getByRole('checkbox').first().click();
  await press('Edit');
  await expect.element(page.getByLabelText('Tag name')).toHaveValue(EVIL);
  await press('Save');
  expect(sent('edit-custom-tag')).toMatchObject([{ tagId: 100, tagName: EVIL, tagDesc: EVIL, tagType: 0 }]);
  await press('Cancel');
  await press('Delete tag(s)');
  await expect.element(page.getByText(`Confirm removal of tags: ${EVIL},Mine`)).toBeVisible();
  await press('Delete');
  expect(sent('delete-custom-tags')).toMatchObject([{ tagIds: [100, 101], tagType: 0 }]);
  await hear('delete-custom-tags', { tagList: [] });
  expect(rows()).toEqual(['No tags.']);
  panel.hide(); // the next problem has come
  await expect.poll(dialogs).toEqual([]);
});

test('a changed personal tag changes the problem’s list, too, and a refused change shows what others have changed', async () => {
  const { rows, sent, hear } = await openPersonalTags(MY_TAGS);
  await page.getByRole('checkbox').first().click();
  await press('Edit');
  await page.getByLabelText('Tag name').fill('');
  // Typed key by key, since a length limit on a field doesn't cut a value set by script. Eight
  // times eight characters make 64, of which 60 are sent.
  await userEvent.type(page.getByLabelText('Tag name'), 'Too long'.repeat(8));
  await press('Save');
  expect(sent('edit-custom-tag')).toMatchObject([{ tagName: 'Too long'.repeat(8).slice(0, 60) }]);
  await hear('edit-custom-tag', { errorResult: 'noSuchTag' });
  // The refusal made the panel ask for the personal tags again; this answer lacks the tag that is
  // gone.
  await hear('get-custom-tags', { tags: MY_TAGS.slice(1) });
  expect(rows()).toEqual(['Mine-']);
  // The problem's own list may show the changed tag as well, so it is requested anew.
  expect(sent('get-tags')).toMatchObject([{ targetId: 7 }]);
});
