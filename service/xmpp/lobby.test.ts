import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { Accounts } from '../accounts/accounts.ts';
import { Store } from '../storage/store.ts';
import { FinishedGames } from './games/finished-games.ts';
import type { Rooms } from './games/rooms.ts';
import { finishedGame } from './games/test-games.ts';
import { Lobby } from './lobby.ts';
import type { PlayerRatings } from './people/player-ratings.ts';
import { Switchboard } from './switchboard.ts';
import { enter } from './test-caller.ts';

/**
 * Three days, in seconds.
 */
const DAYS = 'init_time="259200"';

let games: string[];
/** The name of the player who has White in the latest game. */
let white: string | undefined;
let played: FinishedGames;
let running: { record: object }[];
let blocked: string[];
let ratings: Record<string, number>;
let formulas: Record<string, string>;
let store: Store;
beforeEach(() => {
  vi.useFakeTimers();
  games = [];
  running = [];
  blocked = [];
  ratings = {};
  formulas = {};
  store = new Store();
  played = new FinishedGames(store);
});
afterEach(() => vi.useRealTimers());

/**
 * Opens a lobby on the store of the running test. `running`, `blocked`, `ratings` and `formulas`
 * are looked up with each call, so a test can also replace them after this. `played` is handed
 * over as it is now.
 */
function open() {
  const switchboard = new Switchboard();
  const lobby = new Lobby({
    accounts: { byName: () => ({}) } as unknown as Accounts,
    changed: () => {},
    formulaOf: (name) => formulas[name],
    ratings: { of: (name: string) => ratings[name] ?? 1500 } as unknown as PlayerRatings,
    rooms: {
      finished: played,
      gamesOf: () => running,
      isAwaited: () => false,
      start: (...players: string[]) => {
        white = players[0];
        // The names are sorted, so a pair reads "ann-bob" whoever has White.
        games.push(players.slice(0, 2).sort().join('-'));
      },
    } as unknown as Rooms,
    store,
    switchboard,
    blocks: (owner, other) => blocked.includes(`${owner}-${other}`),
  });
  switchboard.open('seeker', lobby);
  return { lobby, enter: (name: string) => enter(switchboard, name, 'seeker.play.localhost') };
}

const create = (terms: string) => `<create rated="False" ${terms}/>`;
const accept = (number: number, name = 'ann') => `<accept seek_id="${name}@localhost/${number}"/>`;

test('whoever comes hears of the challenges to him alone, but not in the middle of a game with a clock', () => {
  const { enter } = open();
  const ann = enter('ann');
  ann(create(`${DAYS} persist="True" direct="bob"`));
  ann(create(DAYS));
  // Ann's second challenge is open to everybody, and Bob doesn't hear of it unasked.
  expect(enter('bob')().match(/<seek .*?direct="bob"/g)).toHaveLength(1);
  expect(enter('eve')()).toBe('');
  // A game of five minutes is enough to keep even the direct challenge from Bob.
  running = [{ record: { initTime: 300, perMoveTime: 0, maxTime: 0 } }];
  expect(enter('bob')()).toBe('');
});

test('a device that connects hears of the formula before the challenges that it may decline by it', () => {
  const { enter } = open();
  enter('ann')(create(`${DAYS} direct="bob"`));
  formulas.bob = 'rating < 1600';
  // The anchor at the start requires that the formula is the very first thing Bob hears.
  expect(enter('bob')()).toMatch(/^<formula>rating &#60; 1600<\/formula><seek /);
});

test('whoever is challenged hears whether it is by the opponent of his last game', () => {
  const { enter } = open();
  const [ann, bob, cid] = [enter('ann'), enter('bob'), enter('cid')];
  // Ann is the opponent in g0 and Cid in g1. Both games have the same finish time, so the order in
  // which they are added decides.
  for (const [id, black] of ['ann', 'cid'].entries()) {
    played.add(finishedGame(`g${id}`, 'bob', black));
  }
  const isLast = (challenger: typeof ann) => {
    challenger(create('init_time="60" direct="bob"'));
    return bob().includes('last_opponent="True"');
  };
  expect([ann, cid].map(isLast)).toEqual([false, true]);
});

test('a challenge to a long game outlives its maker’s absence and the service; others end with them', () => {
  const { enter } = open();
  const ann = enter('ann');
  ann(create(`${DAYS} persist="True"`));
  ann(create('init_time="60" persist="True"'));
  // This one takes 259,100 seconds and is not marked to persist. Of the three, only the first is
  // both long and persistent.
  ann(create(DAYS.replace('2592', '2591')));
  ann.leave();
  const bob = open().enter('bob');
  expect(bob('<seek/>').match(/seek_id="[^"]*" from="[^"]*" init_time="\d+"/g)).toEqual([
    'seek_id="ann@localhost/1" from="ann@localhost" init_time="259200"',
  ]);
  bob(create('init_time="60"'));
  bob(accept(1));
  // Nothing is left for Cid after another restart: Ann's challenge has become a game, and Bob's
  // short one is not shown while he is away.
  expect([games, open().enter('cid')('<seek/>')]).toEqual([['ann-bob'], '']);
});

// The limit is two minutes. One second less brings the challenges back, one second more ends them,
// and a restart in between doesn't start the wait afresh.
test.each<[end: string, seconds: number, restarts: boolean, isBack: boolean]>([
  ['returns with them', 119, false, true],
  ['returns with them after a restart of the service', 119, true, true],
  ['ends when they stay away', 121, false, false],
  ['ends when they stay away, over a restart of the service', 121, true, false],
])('a challenge whose maker is gone can’t be accepted, and %s', (_, seconds, restarts, isBack) => {
  let service = open();
  const [ann, bob] = [service.enter('ann'), service.enter('bob')];
  ann(create('init_time="60" direct="bob"'));
  ann(create('init_time="120"'));
  bob('<seek/>');
  ann.leave();
  expect(bob().match(/user offline/g)).toHaveLength(2);
  // The challenges still exist, as they may return, but nobody can accept them in the meantime.
  for (const number of [1, 2]) expect(bob(accept(number))).toContain('<item-not-found>');
  expect(bob('<seek/>')).toBe('');
  if (restarts) service = open();
  const other = restarts ? service.enter('bob') : bob;
  vi.advanceTimersByTime(1000 * seconds);
  // Ann's return comes before Bob's question. Both must give the same answer: her challenges are
  // there for both of them, or for neither.
  const heard = service.enter('ann')();
  for (const text of [heard, other('<seek/>')]) expect(text.includes('from="ann@')).toBe(isBack);
  other(accept(2));
  expect(games).toEqual(isBack ? ['ann-bob'] : []);
});

test('a challenge stays as it is when its maker is back before the service notices that the old line is dead', () => {
  const { enter } = open();
  const [ann, bob] = [enter('ann'), enter('bob')];
  ann(create('init_time="60" direct="bob"'));
  bob();
  enter('ann');
  // Her new connection is already there, so the end of the old one must not count as her absence.
  ann.leave();
  expect(bob()).toBe('');
});

test.each<[why: string, who: string, terms: string, prepare: () => void]>([
  ['he has made it himself', 'ann', '', () => {}],
  ['his rating is outside its range', 'bob', 'min_rating="1600"', () => {}],
  ['his rating has left its range', 'bob', 'max_rating="1600"', () => Object.assign(ratings, { bob: 1700 })],
  ['it is for somebody else', 'bob', 'direct="cid"', () => {}],
  ['its maker has blocked him', 'bob', '', () => blocked.push('ann-bob')],
  ['he has blocked its maker', 'bob', '', () => blocked.push('bob-ann')],
  ['he is a guest', 'guest1', '', () => {}],
])('nobody takes up a challenge when %s', (_why, who, terms, prepare) => {
  const { enter } = open();
  enter('cid');
  const ann = enter('ann');
  const other = who === 'ann' ? ann : enter(who);
  ann(create(`init_time="60" ${terms}`));
  // This happens between the challenge and its acceptance. Bob's 1500 fits a maximum of 1600 at
  // first, and his 1700 no longer does, so the conditions must be checked again when he accepts.
  prepare();
  expect(other(accept(1))).toContain('<not-allowed>');
  expect(games).toEqual([]);
});

test('nobody ends the challenges of others, and a blocked challenger is not heard', () => {
  const { enter } = open();
  const [ann, bob] = [enter('ann'), enter('bob')];
  ann(create('init_time="60"'));
  expect(bob('<cancel seek_id="ann@localhost/1"/>')).toContain('<item-not-found>');
  blocked.push('bob-ann');
  // Ann is told why her challenge ended, while Bob doesn't learn that there was one.
  expect(ann(create('init_time="60" direct="bob"'))).toContain('>blocked</seek-canceled>');
  expect(bob()).toBe('');
});

test('a user who blocks somebody gets no game from their challenges to each other', () => {
  const { lobby, enter } = open();
  const [ann, bob] = [enter('ann'), enter('bob')];
  ann(create('init_time="60" direct="bob"'));
  bob(create('init_time="60" direct="ann"'));
  // Bob follows open challenges from here on, so he also hears of the end of Ann's third one.
  bob('<seek/>');
  ann(create('init_time="60"'));
  bob();
  lobby.separate('ann', 'bob');
  // Only the end of Bob's own challenge gives the block as its reason. For Ann's two, he reads
  // what he would read if she had withdrawn them.
  expect(bob().match(/[^>]*<\/seek-canceled>/g)).toEqual([
    'userSelfCancelled</seek-canceled>', // as if she had thought better of it
    'blocked</seek-canceled>',
    'userSelfCancelled</seek-canceled>',
  ]);
  expect([bob(accept(1)), ann(accept(2, 'bob'))].map((answer) => answer.includes('item-not-found'))).toEqual([
    true,
    true,
  ]);
});

test('two users see each other’s open challenges again as soon as nobody blocks the other', () => {
  const { lobby, enter } = open();
  const [ann, bob] = [enter('ann'), enter('bob')];
  ann(create('init_time="60"'));
  bob(create('init_time="60"'));
  for (const user of [ann, bob]) user('<seek/>');
  blocked.push('bob-ann');
  lobby.reunite('ann', 'bob');
  // One block is lifted, but Bob's still stands, so neither hears anything yet.
  expect([ann(), bob()]).toEqual(['', '']);
  blocked = [];
  lobby.reunite('bob', 'ann');
  expect([ann(), bob()].map((news) => news.match(/from="\w+/g))).toEqual([['from="bob'], ['from="ann']]);
});

test('a guest challenges only guests and computer players by name', () => {
  const { enter } = open();
  const [guest] = ['guest1', 'guest2', 'ann', 'Pawn'].map(enter);
  const answers = ['ann', 'guest2', 'Pawn'].map((name) => guest?.(create(`init_time="60" direct="${name}"`)));
  // Only the user Ann is out of reach for a guest. Another guest and the computer player Pawn are
  // not.
  expect(answers.map((answer) => answer?.includes('<bad-seek>'))).toEqual([true, false, false]);
});

test('a game with a clock ends both players’ other challenges to such games', () => {
  const { enter } = open();
  const [ann, bob] = [enter('ann'), enter('bob')];
  for (const terms of ['init_time="60"', 'init_time="120"', DAYS]) ann(create(terms));
  bob(create('init_time="60"'));
  bob(accept(1));
  // Number 1 became the game, and 2 and 4 ended with it. Ann's number 3 has days to run and stays.
  expect(enter('cid')('<seek/>').match(/seek_id="[^"]*"/g)).toEqual(['seek_id="ann@localhost/3"']);
});

test('two players who accept each other’s challenges get one game, and neither is refused', () => {
  const { enter } = open();
  const [ann, bob, cid] = [enter('ann'), enter('bob'), enter('cid')];
  ann(create('init_time="60" direct="bob"'));
  bob(create('init_time="60" direct="ann"'));
  bob(accept(1));
  running = [{ record: { white: 'ann', black: 'bob', initTime: 60, perMoveTime: 0, maxTime: 0 } }];
  // Ann's acceptance has crossed with Bob's. Her game with him is already running, so she gets no
  // error and no second game.
  expect(ann(accept(2, 'bob'))).not.toContain('<error');
  expect(games).toEqual(['ann-bob']);
  cid(create('init_time="60" direct="ann"'));
  cid('<cancel seek_id="cid@localhost/3"/>');
  // No game with Cid is running, so here an ended challenge is an error as usual.
  expect(ann(accept(3, 'cid'))).toContain('<item-not-found>');
});

test('whoever follows challenges hears of the end of each, also when it no longer fits', () => {
  const { enter } = open();
  const [ann, bob] = [enter('ann'), enter('bob')];
  bob('<seek rating_max="1600"/>');
  ann(create('init_time="60"'));
  // Ann no longer fits Bob's limit of 1600 when her challenge ends. He has seen it, so he must
  // hear of its end all the same.
  ratings.ann = 1700;
  ann('<cancel seek_id="ann@localhost/1"/>');
  expect(bob()).toMatch(/<seek .*<seek-canceled /);
});

test('whoever does not want them sees no challenges of computer players', () => {
  const { enter } = open();
  const [pawn, bob, cid] = ['Pawn', 'bob', 'cid'].map(enter);
  pawn?.(create('init_time="60"'));
  expect([bob?.('<seek bot_seeks="false"/>'), cid?.('<seek/>')]).toEqual(['', expect.stringContaining('from="Pawn@')]);
  // The wish must hold for challenges made later too, not just for the list that Bob asked for.
  pawn?.(create('init_time="120"'));
  expect([bob?.(), cid?.()]).toEqual(['', expect.stringContaining('from="Pawn@')]);
});

test('a computer player leaves a challenge to the people who look at it, each for a while', () => {
  const { lobby, enter } = open();
  const [ann, bob] = [enter('ann'), enter('bob')];
  ann('<seek/>');
  ann(create('init_time="60"'));
  const left = () => lobby.chanceLeft('ann@localhost/1');
  enter('Pawn')('<seek/>');
  enter('guest1')('<seek/>'); // can't accept it
  // Ann's own look at the list doesn't count, and neither do those of a computer player and a
  // guest.
  expect(left()).toBe(0);
  vi.advanceTimersByTime(20_000);
  bob('<seek/>');
  // Bob gets the full 30 seconds from his own look, although the challenge is 20 seconds old by
  // then.
  expect(left()).toBe(30_000);
  vi.advanceTimersByTime(30_000);
  expect(left()).toBe(0);
});

test('two players take turns with White, unless their challenge says otherwise', () => {
  const { enter } = open();
  const [ann, bob] = [enter('ann'), enter('bob')];
  // Stores a game in which `last` had White, then has Ann challenge and Bob accept. Each round
  // makes one challenge and one game, so the next challenge has the number `games.length + 1`.
  const next = (last: string, terms = '') => {
    played.add(finishedGame(`g${games.length}`, last, last === 'ann' ? 'bob' : 'ann'));
    ann(create(`init_time="60" ${terms}`));
    bob(accept(games.length + 1));
    return white;
  };
  // In the third round it would be Ann's turn with White, but she asks for Black, so Bob has White
  // twice running.
  expect([next('ann'), next('bob'), next('bob', 'colour="Black"')]).toEqual(['bob', 'ann', 'bob']);
});
