/*
 * Tests the parts of the service that deal with other people: the list of players who are online,
 * friendships and blocked players. Each test opens the department it needs on a switchboard of its
 * own and lets callers from `enter` send stanzas to it. What a caller has heard comes back from
 * its next call, so a stanza such as an empty message often serves only to collect the news.
 * Passing the same store to a second switchboard imitates a restart.
 */
import { expect, test } from 'vitest';
import { SERVER } from '../../../src/playing/xmpp/addresses.ts';
import { Store } from '../../storage/store.ts';
import { Switchboard } from '../switchboard.ts';
import { enter } from '../test-caller.ts';
import { blockList } from './block-list.ts';
import { Friends } from './friends.ts';
import { Logins } from './logins.ts';
import { PlayerRatings } from './player-ratings.ts';

test('a list of players hears only of those that it is for', () => {
  const switchboard = new Switchboard();
  switchboard.open('login', new Logins(new PlayerRatings(new Store())));
  const come = (name: string) => {
    const player = enter(switchboard, name, 'login.play.localhost');
    player.take('<presence to="login.play.localhost"><platform>5</platform></presence>');
    return player;
  };
  // Names come out as they stand in the attribute, with a space still written as \20.
  const names = (news: string) => Array.from(news.matchAll(/<login username="([^"]*)"/g), ([, name]) => name);
  const [ann, bob] = [come('ann'), come('bob')];
  // Neither ann nor bob contains "o b", so the list is empty at first. The request stays in force
  // for those who come later.
  expect(names(ann('<logins username_sub="O B " is_bot="False"/>'))).toEqual([]);
  for (const name of ['jo\\20bo', 'joe', 'Robo\\20Bot']) come(name);
  // Capitals and the space at the end of "O B " don't matter: "jo bo" matches, "joe" doesn't.
  // "Robo Bot" would match as well, but is left out as a computer player.
  expect(names(ann())).toEqual(['jo\\20bo']);
  // Without conditions the list has everybody, ann and the computer player included.
  expect(names(bob('<logins/>'))).toEqual(['ann', 'bob', 'jo\\20bo', 'joe', 'Robo\\20Bot']);
});

test('whoever is blocked or a guest asks for a friendship in vain, also when the other comes later', () => {
  const switchboard = new Switchboard();
  switchboard.open(SERVER, new Friends(new Store(), switchboard, (owner, other) => owner === 'ann' && other === 'eve'));
  const [ann, bob, ...others] = ['ann', 'bob', 'eve', 'guest1'].map((name) => enter(switchboard, name, SERVER));
  const ask = '<presence to="ann@localhost" type="subscribe"/>';
  for (const player of [bob, ...others]) player?.take(ask);
  const heard = '<presence from="bob@localhost" type="subscribe"></presence>';
  // The comparison is exact, so the requests of eve, whom ann blocks, and of the guest have left
  // no trace.
  expect(ann?.take('<message/>')).toBe(heard);
  // An open request is told again when ann sends her presence. The next line makes sure that this
  // doesn't bring up the refused ones.
  expect(ann?.take('<presence/>')).toContain(heard);
  expect(ann?.take('<presence/>')).not.toMatch(/eve|guest/);
});

test('a guest’s list of blocked players is kept as long as the guest may come back', () => {
  const store = new Store();
  // Each call builds a new list and switchboard on the same store, as a restart would. `guests`
  // are those who may still come back.
  const start = (guests: string[]) => {
    const list = blockList(
      store,
      guests,
      () => [],
      () => {},
    );
    const switchboard = new Switchboard();
    switchboard.open('blocklist', list);
    return { list, guest: enter(switchboard, 'guest1', 'blocklist.play.localhost') };
  };
  const { guest } = start(['guest1']);
  guest('<block><item jid="eve@localhost"/></block>');
  // A name of 1000 characters is over the limit of 100. The refusal leaves eve on the list, as the
  // check after the restart shows.
  expect(guest(`<block><item jid="${'x'.repeat(1000)}@localhost"/></block>`)).toContain('bad-request');
  const later = start(['guest1']).list;
  expect(later.blocks('guest1', 'eve')).toBe(true);
  later.deleteOf('guest1');
  expect(later.blocks('guest1', 'eve')).toBe(false);
  // The list has to be filled again after deleteOf, or the last check would hold even if a start
  // without guests deleted nothing.
  guest('<block><item jid="eve@localhost"/></block>');
  expect(start([]).list.blocks('guest1', 'eve')).toBe(false);
});

test('whoever is no friend any more hears of it', () => {
  const switchboard = new Switchboard();
  switchboard.open(SERVER, new Friends(new Store(), switchboard, () => false));
  const [ann, bob] = ['ann', 'bob'].map((name) => enter(switchboard, name, SERVER));
  bob?.take('<presence to="ann@localhost" type="subscribe"/>');
  ann?.take('<presence to="bob@localhost" type="subscribed"/>');
  // Bob ends a friendship that ann has already accepted, so she has to hear of it without asking.
  bob?.take('<presence to="ann@localhost" type="unsubscribe"/>');
  expect(ann?.take('<message/>')).toContain('<presence from="bob@localhost" type="unsubscribed">');
});

// Each case names who ends the request, with which stanza, and what must then reach ann's phone,
// which has done nothing itself.
test.each([
  ['accepted', 'tablet', '<presence to="mal@localhost" type="subscribed"/>', 'subscription="both"'],
  [
    'rejected',
    'tablet',
    '<presence to="mal@localhost" type="unsubscribed"/>',
    '<presence from="mal@localhost" type="unsub',
  ],
  [
    'withdrawn',
    'mal',
    '<presence to="ann@localhost" type="unsubscribe"/>',
    '<presence from="mal@localhost" type="unsub',
  ],
])('a request for friendship that was %s is over on each device', (_, who, answer, news) => {
  const switchboard = new Switchboard();
  switchboard.open(SERVER, new Friends(new Store(), switchboard));
  const [phone, tablet, mal] = ['ann', 'ann', 'mal'].map((name) => enter(switchboard, name, SERVER));
  mal?.take('<presence to="ann@localhost" type="subscribe"/>');
  // Ann's answers come from her tablet; only the withdrawal comes from mal.
  (who === 'mal' ? mal : tablet)?.take(answer);
  expect(phone?.take('<message/>')).toContain(news);
});

test('two players who ask each other for friendship are friends', () => {
  const switchboard = new Switchboard();
  switchboard.open(SERVER, new Friends(new Store(), switchboard));
  const [ann, bob] = ['ann', 'bob'].map((name) => enter(switchboard, name, SERVER));
  ann?.take('<presence to="bob@localhost" type="subscribe"/>');
  // A request that meets one in the other direction counts as its acceptance, so nobody has to
  // send "subscribed".
  bob?.take('<presence to="ann@localhost" type="subscribe"/>');
  expect(ann?.take('<message/>')).toContain('<item jid="bob@localhost" name="bob" subscription="both">');
});

test.each(['subscribe', 'subscribed'])(
  'whoever was asked for friendship and then blocked is no friend by "%s"',
  (type) => {
    const switchboard = new Switchboard();
    // Ann blocks everybody here. Her own request to eve must not become a friendship, whether eve
    // accepts it or asks in return.
    switchboard.open(SERVER, new Friends(new Store(), switchboard, (owner) => owner === 'ann'));
    const [ann, eve] = ['ann', 'eve'].map((name) => enter(switchboard, name, SERVER));
    ann?.take('<presence to="eve@localhost" type="subscribe"/>');
    eve?.take(`<presence to="ann@localhost" type="${type}"/>`);
    expect(ann?.take('<message/>')).not.toContain('both');
  },
);

test('a list of friends takes a thousand, and then only changes', () => {
  const switchboard = new Switchboard();
  switchboard.open(SERVER, new Friends(new Store(), switchboard));
  const eve = enter(switchboard, 'eve', SERVER);
  const add = (from: number, count: number) => {
    const items = Array.from({ length: count }, (_, i) => `<item jid="u${from + i}@localhost"/>`);
    return eve.take(`<iq type="set"><query xmlns="jabber:iq:roster">${items.join('')}</query></iq>`);
  };
  // Ten stanzas of 100 names each fill the list with u0 to u999.
  for (let from = 0; from < 1000; from += 100) add(from, 100);
  // u1000 would be entry 1001 and is refused, whereas u999 is on the list already and may still be
  // changed.
  expect(add(1000, 1)).toContain('<resource-constraint');
  expect(add(999, 1)).toContain('<item');
  // A request for friendship would add an entry, too, so the full list must not grow by this way
  // either.
  eve.take('<presence to="ann@localhost" type="subscribe"/>');
  expect(eve.take('<iq type="get"><query xmlns="jabber:iq:roster"/></iq>').match(/<item /g)).toHaveLength(1000);
});
