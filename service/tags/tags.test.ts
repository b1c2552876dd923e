/*
 * Checks tagging from the client's side: votes and their sums, the prompt to read a description,
 * suggested moves, refusals, limits, personal tags and the tree of motifs. Before each test a new
 * service starts with one problem whose solution proves a fork, and two users connect, so that a
 * vote by one can be looked at by the other. The helpers send a complete, valid request, and a
 * test overrides only the fields that it is about.
 */
import { afterEach, beforeEach, expect, test } from 'vitest';
import type { WebSocketClient } from '../../src/foundation/net/socket.ts';
import { Attempts } from '../masters/attempts.ts';
import { Tactics } from '../problems/tactics.ts';
import { type Service, startService } from '../server.ts';
import { Store } from '../storage/store.ts';
import { connect } from '../test-client.ts';
import { Tags } from './tags.ts';

/**
 * Black's king steps to e7 and the rook gives check from a7. The suggested moves below have to fit
 * this line.
 */
const FORK = { position: '4k3/8/8/8/8/8/8/R3K3 b - - 0 1', prevmove: 'e8e7', moves: 'a1a7', motifs: ['Fork'] };
/**
 * Text that a page would run if it were inserted as markup. The service must hand it back
 * unchanged, as plain text.
 */
const EVIL = '<img src=x onerror=alert(1)>';
/**
 * A subId of -1 stands for the problem as a whole.
 */
const TARGET = { targetId: 1, subId: -1, targetType: 0, tagType: 0 };
/**
 * The id 0 is a real motif, so these tests also fail if code takes 0 for a missing id.
 */
const [PIN, EXTRA_MOVE] = [0, 31];

interface Tag {
  category_id: number;
  tag_name: string;
  vote_sum: number;
  sugg_move: string;
  modifier_array: { name: string }[];
}
interface Node {
  label: string;
  category_id?: number;
  children: Node[];
}

let service: Service;
let anna: WebSocketClient;
let berta: WebSocketClient;

beforeEach(async () => {
  service = await startService({ tactics: [FORK] });
  [anna, berta] = [await connect(service, 'anna'), await connect(service, 'berta')];
});

afterEach(async () => {
  for (const socket of [anna, berta]) socket.close();
  await service.close();
});

/**
 * Votes as if from the description, so that the prompt does not get in the way unless a test asks
 * for it.
 */
const vote = (socket: WebSocketClient, tagId: number, more = {}) =>
  socket.sendPromise<{ tags: Tag[] }>(
    { ...TARGET, tagId, forAgainst: 1, fromDescriptionDialog: true, modifierIds: [], suggMove: '', ...more },
    'tag-vote',
  );
const list = async (socket: WebSocketClient, more = {}) => {
  const { tags } = await socket.sendPromise<{ tags: Tag[] }>({ ...TARGET, ...more }, 'get-tags');
  // Makes one short text per tag, such as "Pin Knight 1". Only empty texts are dropped, so a sum
  // of 0 stays visible, as in "Pin 0".
  return tags.map(({ tag_name, vote_sum, sugg_move, modifier_array }) =>
    [tag_name, ...modifier_array.map(({ name }) => name), sugg_move, vote_sum].filter((each) => each !== '').join(' '),
  );
};
const create = (socket: WebSocketClient, tagName: string, more = {}) =>
  socket.sendPromise<{ tagList: { category_id: number; tag_name: string }[] }>(
    { tagType: 0, tagName, tagDesc: 'Mine', ...more },
    'create-custom-tag',
  );

test('a proven motif stands before anybody has voted, and everybody votes once on a tag', async () => {
  // Nobody has voted yet: the 2 comes from the proof alone.
  expect(await list(anna)).toEqual(['Fork 2']);
  const reply = await vote(anna, PIN, { tagVoteId: 'ov-7' });
  expect(reply).toMatchObject({ tagVoteId: 'ov-7', tags: [{ category_id: 0, tag_user: -1 }, { tag_name: 'Fork' }] });
  await expect(vote(anna, PIN)).rejects.toMatchObject({ message: 'alreadyVoted', msg: { forAgainst: 1 } });
  await vote(berta, PIN);
  // Tags with stored votes come before those that are only proven, though the sums are equal.
  expect(await list(berta)).toEqual(['Pin 2', 'Fork 2']);
  // The new vote replaces anna's old one: berta's +1 and anna's -1 make 0, not 1.
  await vote(anna, PIN, { forAgainst: -1 });
  expect(await list(berta)).toEqual(['Pin 0', 'Fork 2']);
  expect(await list(berta, { onlyMyTags: true })).toEqual(['Pin 0']);
  // Another subId has its own votes, but the proven motif shows there too.
  expect(await list(berta, { subId: 3 })).toEqual(['Fork 2']);
});

test('a vote from the list asks for a look at the description, until the user has voted on that motif', async () => {
  const quick = { fromDescriptionDialog: false };
  // The modifier is sent as text here and as a number below, and both must reach the same tag.
  await vote(anna, PIN, { modifierIds: ['2'] });
  expect(await list(anna)).toContain('Pin Knight 1');
  const asks = { message: 'needsPrompt', msg: { tagId: PIN, tag_name: 'Pin', modifier_ids: [2] } };
  await expect(vote(berta, PIN, { ...quick, modifierIds: [2] })).rejects.toMatchObject(asks);
  // This vote is on the plain motif, yet it also opens the way for the one with a modifier,
  // because the prompt depends on the motif alone.
  await vote(berta, PIN);
  await vote(berta, PIN, { ...quick, modifierIds: [2] });
  expect(await list(anna)).toEqual(['Pin Knight 2', 'Pin 1', 'Fork 2']);
});

test('suggested moves are tags of their own', async () => {
  // Possible only after the solution, when the king on e7 is in check.
  await vote(anna, EXTRA_MOVE, { suggMove: '1...Kf6' });
  await vote(anna, EXTRA_MOVE, { suggMove: '2.Kd2' });
  expect(await list(berta)).toContain('Needs More Moves... 1...Kf6 1');
  // A suggestion needs no look at the description, even on a first vote.
  await vote(berta, EXTRA_MOVE, { suggMove: '2.Kd2', fromDescriptionDialog: false });
  expect(await list(anna)).toContain('Needs More Moves... 2.Kd2 2');
});

test('of the stored suggestions, those that are moves are shown, and get votes also if they have a blank', () => {
  const store = new Store();
  const games = { findOpen: () => undefined };
  const tags = new Tags(store, new Tactics(store, [FORK]), new Attempts(store), games, () => true);
  const suggest = (move: string) => ({ category: EXTRA_MOVE, modifiers: [], move, votes: {} });
  // The key joins the targetType, targetId and subId of TARGET. Writing here directly stores texts
  // that a vote would refuse.
  store.records('tags')['0 1 -1'] = ['Berta cheats', '2. Kd2'].map(suggest);
  const data = { ...TARGET, tagId: EXTRA_MOVE, forAgainst: 1, suggMove: '2. Kd2' };
  tags.answers()['tag-vote']({ data, session: { userId: 1 } } as never);
  // The text that is no move is left out. The empty one belongs to the proven fork, with its 2
  // votes.
  expect(tags.list(1, TARGET).map(({ sugg_move, for_votes }) => [sugg_move, for_votes])).toEqual([
    ['2. Kd2', 1],
    ['', 2],
  ]);
});

test.each([
  ['a problem that does not exist', { targetId: 9 }, 'noSuchTarget'],
  ['a motif that does not exist', { tagId: 4999 }, 'noSuchTag'],
  ['a modifier that does not exist', { modifierIds: [99] }, 'noSuchTag'],
  ['a tag that nobody has given, downwards', { forAgainst: -1 }, 'noSuchTag'],
  ['another place of a problem than the whole', { subId: 3 }, 'noSuchTarget'],
  ['a game that does not exist', { targetType: 1, targetId: 9999, subId: 0 }, 'noSuchTarget'],
  ['a suggestion without a move', { tagId: EXTRA_MOVE }, 'noSuchMove'],
  ['a suggestion that is no move', { tagId: EXTRA_MOVE, suggMove: 'Berta cheats' }, 'noSuchMove'],
  ['a suggested move that nobody can play', { tagId: EXTRA_MOVE, suggMove: '2.Kd4' }, 'noSuchMove'],
])('no vote counts for %s', async (_, request, code) => {
  // The row's fields replace those of a valid vote, so the refusal comes from them.
  await expect(vote(anna, PIN, request)).rejects.toThrow(code);
  // A refused vote must not leave even an empty tag behind.
  expect(await list(anna)).toEqual(['Fork 2']);
});

test('nobody can fill the tags of a problem for all who open it', async () => {
  // The bits of the number choose the modifiers: 5 is 101 in binary and gives 1 and 3, while 0
  // gives none. Different numbers below 64 thus make different tags.
  const some = (i: number) => ({ modifierIds: [1, 2, 3, 4, 5, 6].filter((id) => (i >> (id - 1)) & 1) });
  // The numbers 0 to 49 fill the fifty places; 50 would be the next.
  for (let i = 0; i < 50; i++) await vote(anna, PIN, some(i));
  await expect(vote(anna, PIN, some(50))).rejects.toThrow('tooManyTags');
  // Number 0 is the plain pin. Once anna's vote on it has turned negative, berta can add the tag
  // that was refused before.
  await vote(anna, PIN, { ...some(0), forAgainst: -1 });
  await vote(berta, PIN, some(50));
});

test('a guest sees the tags and changes nothing', async () => {
  const guest = await connect(service);
  expect(await list(guest)).toEqual(['Fork 2']);
  for (const attempt of [vote(guest, PIN), create(guest, 'Mine')]) await expect(attempt).rejects.toThrow('notLoggedIn');
  guest.close();
});

test('a personal tag is seen, used and changed by its owner alone', async () => {
  const { tagList } = await create(anna, EVIL);
  const id = tagList[0]?.category_id as number;
  // The blanks around the name are cut off before the comparison, and the reply holds the trimmed
  // name.
  await expect(create(anna, ` ${EVIL} `)).rejects.toMatchObject({ message: 'duplicateName', msg: { tagName: EVIL } });
  // Its maker knows what the tag means, so no prompt comes.
  const { tags } = await vote(anna, id, { fromDescriptionDialog: false });
  expect(tags[0]).toMatchObject({ tag_name: EVIL, tag_desc: 'Mine', group_id: 1 });
  expect(await list(berta)).toEqual(['Fork 2']);
  await expect(vote(berta, id)).rejects.toThrow('noSuchTag');

  const change = (socket: WebSocketClient, name: string) =>
    socket.sendPromise({ tagType: 0, tagName: name, tagDesc: '', tagId: id }, 'edit-custom-tag');
  const remove = (socket: WebSocketClient) => socket.sendPromise({ tagType: 0, tagIds: [id] }, 'delete-custom-tags');
  await expect(change(berta, 'Stolen')).rejects.toThrow('noSuchTag');
  // Deleting a foreign tag is no error but does nothing; the reply is berta's own empty list.
  expect(await remove(berta)).toEqual({ tagList: [] });
  await change(anna, 'My idea');
  // The vote refers to the id, so it survives the new name.
  expect(await list(anna)).toContain('My idea 1');
  expect(await remove(anna)).toEqual({ tagList: [] });
  // The vote on the deleted tag no longer shows, as its motif cannot be found.
  expect(await list(anna)).toEqual(['Fork 2']);
});

test('the tree of motifs has the user’s own first, and says which more general motifs a tag implies', async () => {
  await create(anna, 'My idea');
  const ask = { tagType: 0, targetType: 0 };
  const { tags: root } = await anna.sendPromise<{ tags: Node }>({ ...ask, getTagListId: 'ov-1' }, 'get-tag-tree');
  expect(root.children.map(({ label }) => label)).toEqual(['My idea', 'Non-mate Motifs', 'Checkmate Motifs']);
  // Searches depth first and returns the first node with this label, or undefined.
  const find = (name: string, node = root): Node | undefined =>
    node.label === name ? node : node.children.map((child) => find(name, child)).find(Boolean);
  const [fork, family] = [find('Fork'), find('Family Fork')];
  expect(find('Fork by Knight')).toBeUndefined();
  const { tags } = await vote(anna, family?.category_id as number);
  // The motif itself comes first, then the more general ones upwards, so the fork is second.
  expect(tags[0]).toMatchObject({ parent_array: [{}, { category_id: fork?.category_id }, {}] });
  const reply = await anna.sendPromise<{ tags: object[] }>(ask, 'get-tag-list', 'tag-list-result');
  // A user id of -1 marks a motif that everybody has.
  expect(reply.tags).toContainEqual({ category_id: PIN, tag_name: 'Pin', tag_user_id: -1 });
});
