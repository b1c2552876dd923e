/*
 * Tests the playing service over its XMPP connection, in two ways. Some tests log players in to a
 * real service, which is started anew for each test. Others give serveXmpp an event emitter
 * instead of a socket, so that they can move the clock, look at what is sent and hold back
 * answers. A player from the outer `enter` is a function that sends frames and resolves with what
 * has been heard since its last call, or with 'closed'; called without frames, it only collects
 * the news.
 */
import { EventEmitter, once } from 'node:events';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { WebSocket } from 'ws';
import { Faults } from '../faults.ts';
import type { Service } from '../server.ts';
import { Store } from '../storage/store.ts';
import { connect, post, register, startWithoutProblems } from '../test-client.ts';
import { serveXmpp } from './connection.ts';
import { Lobby } from './lobby.ts';
import { Switchboard } from './switchboard.ts';
import { logIn } from './test-login.ts';

let service: Service;
beforeEach(async () => {
  service = await startWithoutProblems();
});
afterEach(async () => {
  // Real timers and functions come back first, so that the service doesn't have to close while the
  // clock stands still.
  vi.useRealTimers();
  vi.restoreAllMocks();
  await service.close();
});

const enter = (name: string) => logIn(service, name);

/**
 * `component` may have a name in front: "g1@gameroom" addresses the game g1 at
 * gameroom.play.localhost.
 */
const ask = (component: string, content: string) => `<iq type="set" to="${component}.play.localhost">${content}</iq>`;
const seek = (attributes: string) => ask('seeker', `<create rated="False" ${attributes}/>`);
const ROSTER = '<iq type="get"><query xmlns="jabber:iq:roster"/></iq>';

// The second and third frame are well-formed XML, but define entities or nest 20,000 levels deep,
// so being well-formed is not enough to be accepted.
test.each([
  ['no XML', 'hello'],
  ['definitions of its own', '<!DOCTYPE a [<!ENTITY b "c">]><presence>&b;</presence>'],
  ['elements nested without end', `<presence>${'<a>'.repeat(20_000)}${'</a>'.repeat(20_000)}</presence>`],
  ['a huge text', `<message to="ann@localhost"><body>${'a'.repeat(100_000)}</body></message>`],
])('a frame with %s ends its connection, and no other', async (_, frame) => {
  const [ann, eve] = [await enter('ann'), await enter('eve')];
  expect(await eve(frame)).toBe('closed');
  // Empty rather than 'closed': ann is still connected and has heard nothing of it.
  expect(await ann()).toBe('');
});

test('a flood of messages reaches others little by little, and whole', async () => {
  const [ann, eve] = [await enter('ann'), await enter('eve')];
  const numbers = Array.from({ length: 70 }, (_, i) => String(i));
  const start = performance.now();
  await eve(...numbers.map((n) => `<message to="ann@localhost" type="chat"><body>${n}</body></message>`));
  // The time is measured for the sender: eve's own call takes longer, because the service slows
  // down how fast it hears her.
  expect(performance.now() - start).toBeGreaterThan(500);
  // All 70 numbers in their order: a message that is dropped, doubled or overtaken fails.
  expect(Array.from((await ann()).matchAll(/<body>(\d+)/g), ([, n]) => n)).toEqual(numbers);
});

test('a connection that sends faster than it is heard ends before its frames fill the memory', () => {
  // The clock stands still, so frames that have to wait for their turn go on waiting.
  vi.useFakeTimers();
  const socket = Object.assign(new EventEmitter(), { ping() {}, send() {}, close() {}, terminate: vi.fn() });
  const identify = () => undefined;
  const options = { switchboard: new Switchboard(), identify, store: new Store(), faults: new Faults() };
  const unhandled = serveXmpp(socket, options);
  for (let i = 0; i < 60; i++) socket.emit('message', '<open/>');
  expect(socket.terminate).not.toHaveBeenCalled();
  // Sixty small frames may wait, but not another million characters on top of them.
  socket.emit('message', 'x'.repeat(1_000_000));
  expect(socket.terminate).toHaveBeenCalled();
  socket.emit('close');
  // Once the connection has closed, its waiting frames must no longer be counted.
  expect(unhandled()).toBe(0);
});

test('a connection that confirms no message ends before they fill the memory', () => {
  const switchboard = new Switchboard();
  const socket = Object.assign(new EventEmitter(), { ping() {}, send() {}, close() {}, terminate: vi.fn() });
  const identify = () => ({ name: 'eve', isGuest: false });
  serveXmpp(socket, { switchboard, identify, store: new Store(), faults: new Faults() });
  // The login is in the form of SASL PLAIN: an empty first part, the name and the session,
  // separated by null characters and encoded as Base64. `identify` returns eve whatever it says.
  socket.emit('message', `<auth>${btoa('\0eve\0sid')}</auth>`);
  socket.emit('message', '<iq type="set"><bind/></iq>');
  const [eve] = switchboard.callersOf('eve');
  // The emitter never answers a ping, so each followed message stays unconfirmed. As the check
  // precedes the call, 1000 open messages are allowed, and number 1001 ends the connection.
  for (let i = 0; i < 1001; i++) {
    expect(socket.terminate).not.toHaveBeenCalled();
    eve?.follow?.(vi.fn(), vi.fn());
  }
  expect(socket.terminate).toHaveBeenCalled();
});

test('a device that has been signed out hears no more messages, also when it says nothing', async () => {
  const [ann, bob] = [await enter('ann'), await enter('bob')];
  await post(service, '/api/logout', {}, `vovo2.sid=${ann.sid}`);
  // Listening starts before bob writes, or the event could be missed. Whichever comes first
  // decides: a message would mean that the signed-out device still hears.
  const next = Promise.race(['message', 'close'].map((name) => once(ann.socket, name).then(() => name)));
  await bob('<message to="ann@localhost" type="chat"><body>for Ann only</body></message>');
  expect(await next).toBe('close');
});

test('a phone that gives no sign of life any more loses its connection', () => {
  vi.useFakeTimers();
  const socket = Object.assign(new EventEmitter(), { ping() {}, send() {}, close() {}, terminate: vi.fn() });
  serveXmpp(socket, {
    switchboard: new Switchboard(),
    identify: () => undefined,
    store: new Store(),
    faults: new Faults(),
  });
  vi.advanceTimersByTime(15_000);
  // Any frame starts the 20 seconds anew. Without that, the connection would end 5 seconds from
  // here, and not after the 19,999 + 1 milliseconds that follow.
  socket.emit('message', '<open/>');
  vi.advanceTimersByTime(19_999);
  expect(socket.terminate).not.toHaveBeenCalled();
  vi.advanceTimersByTime(1);
  expect(socket.terminate).toHaveBeenCalled();
});

test('a phone whose timers rest in the background keeps its connection by its answers', () => {
  vi.useFakeTimers();
  const [send, terminate] = [vi.fn(), vi.fn()];
  const socket = Object.assign(new EventEmitter(), { ping() {}, send, close() {}, terminate });
  const identify = () => ({ name: 'ann', isGuest: false });
  serveXmpp(socket, { switchboard: new Switchboard(), identify, store: new Store(), faults: new Faults() });
  socket.emit('message', `<auth>${btoa('\0ann\0sid')}</auth>`);
  socket.emit('message', '<iq type="set"><bind/></iq>');
  // Every 10 seconds the service sends a ping as a stanza, and the phone merely answers it. It
  // sends nothing by a timer of its own.
  for (let i = 0; i < 3; i++) {
    vi.advanceTimersByTime(10_000);
    expect(send.mock.lastCall?.[0]).toMatch(/from="ping\.play\.localhost".*<d ss=/);
    socket.emit('message', '<message to="ping.play.localhost"><d/></message>');
  }
  // Almost 50 seconds have passed by now, far more than a silent connection gets, but less than 20
  // since the last answer.
  vi.advanceTimersByTime(19_999);
  expect(terminate).not.toHaveBeenCalled();
});

test('a full disk delays a login and a message, but neither is lost or counts twice', async () => {
  vi.useFakeTimers();
  vi.spyOn(console, 'error').mockReturnValue();
  const write = vi.fn();
  const store = new Store({ read: () => [], write });
  // Both callbacks write to a list of the store, so what they do depends on the disk.
  const heard = store.list<string>('heard');
  const switchboard = new Switchboard();
  switchboard.open('login', {
    meet: ({ name }) => heard.push(name),
    hear: ({ caller }) => heard.push(`${caller.name}!`),
  });
  const socket = Object.assign(new EventEmitter(), { ping() {}, send() {}, close: vi.fn(), terminate() {} });
  serveXmpp(socket, { switchboard, identify: () => ({ name: 'ann', isGuest: false }), store, faults: new Faults() });
  socket.emit('message', `<auth>${btoa('\0ann\0sid')}</auth>`);
  for (const frame of ['<iq type="set"><bind/></iq>', '<message to="login.play.localhost"/>']) {
    // Writing fails from before the frame arrives until three seconds later. Then it works again,
    // and another five seconds leave time for a new attempt.
    write.mockImplementation(() => {
      throw new Error('full');
    });
    socket.emit('message', frame);
    await vi.advanceTimersByTimeAsync(3000);
    write.mockReset();
    await vi.advanceTimersByTimeAsync(5000);
  }
  // One entry for the login and one for the message: nothing is missing, and no failed attempt has
  // left a second one.
  expect(Array.from(heard)).toEqual(['ann', 'ann!']);
  // Ann is connected just once, and the service hasn't closed her socket because of the failures.
  expect([switchboard.callersOf('ann').length, socket.close.mock.calls.length]).toEqual([1, 0]);
});

test('what somebody has sent just before leaving is heard in its turn, and only then have they left', () => {
  const events: string[] = [];
  const switchboard = new Switchboard();
  switchboard.open('login', { hear: () => events.push('heard'), forget: () => events.push('left') });
  const socket = Object.assign(new EventEmitter(), { ping() {}, send() {}, close() {}, terminate() {} });
  const turns: (() => void)[] = [];
  const identify = () => ({ name: 'ann', isGuest: false });
  // Keeps the work instead of doing it, so that the socket can close while all frames are still
  // waiting.
  const inTurn = (work: () => void) => turns.push(work);
  serveXmpp(socket, { switchboard, identify, store: new Store(), faults: new Faults(), inTurn });
  const bind = '<iq type="set"><bind/></iq>';
  for (const frame of [`<auth>${btoa('\0ann\0sid')}</auth>`, bind, '<message to="login.play.localhost"/>'])
    socket.emit('message', frame);
  socket.emit('close');
  expect(events).toEqual([]);
  // The loop also reaches work that is added while it runs.
  for (const work of turns) work();
  expect(events).toEqual(['heard', 'left']);
});

test('a fault of the service ends only the connection that met it', async () => {
  const logged = vi.spyOn(console, 'error').mockReturnValue();
  // Replacing the method on the prototype also reaches the lobby of the service that is already
  // running.
  vi.spyOn(Lobby.prototype, 'ask').mockImplementation(() => {
    throw new Error('broken');
  });
  const [ann, eve] = [await enter('ann'), await enter('eve')];
  expect(await eve(seek('init_time="60"'))).toBe('closed');
  // Ann's connection goes on, and the fault is logged exactly once.
  expect([await ann(), logged.mock.calls.length]).toEqual(['', 1]);
});

test('a guest, too, has to promise only once that he plays without an engine', async () => {
  // Without a cookie this starts a new guest. With the cookie of the first answer it is the same
  // guest again.
  const start = (cookie?: string) => post(service, '/api/get_mobile_load_data', {}, cookie);
  const { cookie } = await start();
  const hasPromised = async () => JSON.parse((await start(cookie)).data.playingConfig).agreedNoEngine;
  expect(await hasPromised()).toBe(false);
  const app = new WebSocket(`${service.url.replace('http', 'ws')}/ws/`, { headers: { cookie } });
  // The first message shows that the service is ready for this connection before the app sends
  // anything.
  await once(app, 'message');
  const data = { dontShowType: 'ov-playing-no-engine-agreement', dontShow: true };
  app.send(JSON.stringify({ eventName: 'set-dont-show', data }));
  // The test doesn't wait for an answer to the event, so it asks until the promise is stored.
  await expect.poll(hasPromised).toBe(true);
});

test('others get only what they can read of a message, a presence or a seek', async () => {
  const [ann, eve] = [await enter('ann'), await enter('eve')];
  // Eve's presence reaches ann only if they are friends. The empty call after this drops what ann
  // has heard of the friendship itself.
  await ann('<presence to="eve@localhost" type="subscribe"/>');
  await eve('<presence to="ann@localhost" type="subscribed"/>');
  await ann();
  await eve(
    '<presence> <show>away</show> <!-- out --> </presence>',
    '<message to="ann@localhost" type="chat" xmlns:x="y"><x:y/><body>1&#1; &lt; 2\uFFFD</body><paused/></message>',
    seek('init_time="60" direct="ann" extra="{&#0;}" colour="Red"'),
  );
  // White space and the comment are gone from the presence. In the message, the control character
  // and the unknown element have vanished, "<" is written as a number and U+FFFD has become a
  // question mark. Nothing follows `extra` in the seek, so the invalid colour isn't passed on.
  const heard = await ann();
  expect(heard).toContain('><show>away</show></presence>');
  expect(heard).toContain(
    '><body>1 &#60; 2?</body><paused xmlns="http://jabber.org/protocol/chatstates"></paused><info',
  );
  expect(heard).toContain('direct="ann" extra="{}">');
});

test('a child whose parent does not want it gets no messages, and sends none', async () => {
  await register(service, 'mother', 'secret');
  const child = await connect(service, 'child');
  const mother = { parentUsername: 'mother', parentPassword: 'secret' };
  await child.sendPromise(mother, 'set-parent-control');
  const restriction = { preferenceName: 'parent_control_game_communications_disabled', preferenceValue: true };
  const [ann, phone] = [await enter('ann'), await enter('child')];
  const tell = (name: string) => `<message to="${name}@localhost" type="chat"><body>Hi</body></message>`;
  // The first message has to arrive, or the silence at the end would prove nothing about the
  // restriction.
  await ann(tell('child'));
  expect(await phone()).toContain('Hi');
  await child.sendPromise({ ...restriction, ...mother }, 'set-preference', 'preference-changed');
  child.close();
  await ann(tell('child'));
  // The calls run one after the other: the child writes first, then ann looks. Neither finds
  // anything, not even an error.
  expect([await phone(tell('ann')), await ann()]).toEqual(['', '']);
});

test('a message to somebody who is offline, or has switched chat off, comes back as lost', async () => {
  const ann = await enter('ann');
  const answer = () => ann('<message to="bob@localhost" type="chat"><body>Hi</body></message>');
  const refusal = /type="error" from="bob@localhost".*<recipient-unavailable>/;
  expect(await answer()).toMatch(refusal);
  const [bob, app] = [await enter('bob'), await connect(service, 'bob')];
  // While bob is connected and has chat on, ann gets no error and he gets the text.
  expect([await answer(), await bob()]).toEqual(['', expect.stringContaining('Hi')]);
  const off = { preferenceName: 'chat_enabled', preferenceValue: false };
  await app.sendPromise(off, 'set-preference', 'preference-changed');
  app.close();
  // Bob's phone is still connected, yet ann gets the same refusal as when he was offline.
  expect(await answer()).toMatch(refusal);
});

test('a message that its writer has sent long ago comes back, unless it has arrived already', async () => {
  const [ann, bob] = [await enter('ann'), await enter('bob')];
  // `hours` is how long ago the writer claims to have sent the message; the time is given in
  // seconds.
  const send = (id: number, hours: number) => {
    const time = Date.now() / 1000 - hours * 3600;
    return ann(
      `<message to="bob@localhost" type="chat" id="${id}"><body>Coffee?</body><request time="${time}"/></message>`,
    );
  };
  await send(1, 0);
  expect(await bob()).toContain('Coffee?');
  // Both claim to be two hours old. Number 1 has arrived before, so ann gets its receipt; number 2
  // hasn't, and comes back with its text.
  expect([await send(1, 2), await send(2, 2)]).toEqual([
    expect.stringMatching(/<received .*id="1"/),
    expect.stringMatching(/type="error" from="bob@localhost" id="2".*<body>Coffee\?</),
  ]);
  // Bob gets neither the repeated message nor the late one.
  expect(await bob()).toBe('');
});

test('a message to a phone on a dead line comes back, unless the phone has connected again', async () => {
  const [ann, bob] = [await enter('ann'), await enter('bob')];
  const answer = () => ann('<message to="bob@localhost" type="chat"><body>Hi</body></message>');
  /** Loses a message to a phone whose connection then ends. Resolves with what `hearer` gets next. */
  const lose = async ({ socket }: typeof bob, hearer: typeof bob) => {
    // Listening starts before the line is cut, so that the next message can't slip by.
    const next = once(hearer.socket, 'message');
    socket.terminate();
    return String(await next);
  };
  // A paused socket reads nothing and so confirms nothing, while the service still takes it for
  // connected. That is why ann hears of no error at first.
  bob.socket.pause();
  expect(await answer()).toBe('');
  const again = await enter('bob');
  // Bob has a second connection by now, so the lost message goes there and not back to ann.
  expect(await lose(bob, again)).toContain('<body>Hi</body>');
  again.socket.pause();
  expect(await answer()).toBe('');
  // This time no other connection of bob is left, so the message returns to its writer.
  expect(await lose(again, ann)).toMatch(
    /type="error" from="bob@localhost".*<body>Hi<\/body>.*<recipient-unavailable>/,
  );
});

test('a message that is sent again is passed on or returned once, even after a restart of the service', () => {
  const store = new Store();
  // The switchboard keeps what it must remember in the store. Replacing it by a new one on the
  // same store is the restart further down.
  let switchboard = new Switchboard(undefined, store);
  const enter = (name: string) => {
    const send = vi.fn();
    const pings: unknown[] = [];
    // Pings are collected and not answered, so a message counts as arrived only when a test calls
    // `answer`, which returns the latest token.
    const ping = (token: unknown) => void pings.push(token);
    const socket = Object.assign(new EventEmitter(), { ping, send, close() {}, terminate() {} });
    const identify = () => ({ name, isGuest: false, mayChat: true, readsChat: true });
    serveXmpp(socket, { switchboard, identify, store, faults: new Faults() });
    socket.emit('message', `<auth>${btoa(`\0${name}\0sid`)}</auth>`);
    socket.emit('message', '<iq type="set"><bind/></iq>');
    const write = () =>
      socket.emit('message', '<message to="bob@localhost" type="chat" id="1"><body>Hi</body><request/></message>');
    const hear = () => send.mock.calls.splice(0).join();
    // Drops what the login itself has sent.
    hear();
    return { write, hear, leave: () => socket.emit('close'), answer: () => socket.emit('pong', pings.pop()) };
  };
  const [returned, passedOn, arrived] = [
    /type="error".* id="1".*<body>Hi</,
    /type="chat".*<body>Hi</,
    /<received .*id="1"/,
  ];
  let [ann, bob] = [enter('ann'), enter('bob')];
  const tablet = enter('ann');
  ann.write();
  // Ann leaves before bob, whose phone has confirmed nothing, so the connection that wrote the
  // message can't be told of its loss.
  for (const { leave } of [ann, bob]) leave();
  ann = enter('ann');
  ann.write();
  // Sending the same id again brings back the error that ann has missed.
  expect(ann.hear()).toMatch(returned);

  bob = enter('bob');
  ann.write();
  ann.leave();
  ann = enter('ann');
  ann.write();
  // Ann has written twice, over two connections, but bob gets the message once. Until he confirms
  // it, she hears nothing.
  expect([ann.hear(), bob.hear().match(/Hi/g)]).toEqual(['', ['Hi']]);
  bob.answer();
  // The receipt goes to ann's present connection, though the message was first passed on for an
  // earlier one.
  expect(ann.hear()).toMatch(arrived);
  switchboard = new Switchboard(undefined, store);
  [ann, bob] = [enter('ann'), enter('bob')];
  ann.write();
  // The new switchboard still knows that the message has arrived: ann gets the receipt again, and
  // bob gets no second copy.
  expect([ann.hear(), bob.hear()]).toEqual([expect.stringMatching(arrived), expect.not.stringMatching(passedOn)]);
  // Ann's tablet, connected all the time, didn't write the message and hears nothing of its fate.
  expect(tablet.hear()).toBe('');
});

// `frame` takes a number so that the challenge after the block differs from the one before. `ends`
// counts the cancellations that the tablet must get: one for an open challenge, none for a
// message.
test.each<[what: string, frame: (minutes: number) => string, ends: number]>([
  ['messages', () => '<message to="ann@localhost" type="chat"><body>Hi</body></message>', 0],
  ['challenges to her', (minutes) => seek(`init_time="${60 * minutes}" direct="ann"`), 1],
  ['challenges to her that last', (days) => seek(`init_time="${86_400 * days}" persist="True" direct="ann"`), 1],
  ['challenges to everybody', (minutes) => seek(`init_time="${60 * minutes}"`), 1],
])('whoever blocks somebody on her phone is spared his %s on her tablet, too', async (_, frame, ends) => {
  const [phone, tablet, bob] = [await enter('ann'), await enter('ann'), await enter('bob')];
  await tablet(ask('seeker', '<seek/>'));
  await bob(frame(3));
  // Bob has to get through before the block, or his later silence would mean nothing.
  expect(await tablet()).toContain('from="bob@localhost');
  await phone(ask('blocklist', '<block><item jid="bob@localhost"/></block>'));
  expect((await tablet()).match(/<seek-canceled/g) ?? []).toHaveLength(ends);
  // Bob isn't told that he is blocked: his frame is answered without an error.
  expect(await bob(frame(4))).not.toContain('error');
  expect(await tablet(ask('seeker', '<seek/>'))).not.toContain('bob@localhost');
});

// In a plain object, "__proto__" as a key would set the prototype, and "constructor" would be
// found without ever being stored. Friends and blocked players are kept by name, so both must
// behave like ordinary names.
test('names that every object knows are names like all others', async () => {
  const [proto, ann] = [await enter('__proto__'), await enter('ann')];
  await proto('<presence to="ann@localhost" type="subscribe"/>', ask('blocklist', '<block><item jid="b@c"/></block>'));
  await ann(
    '<presence to="__proto__@localhost" type="subscribed"/>',
    '<presence to="constructor@localhost" type="unsubscribe"/>',
  );
  // Ending a friendship with "constructor" that never existed must not leave an entry.
  expect((await ann(ROSTER)).match(/<item .*?>/g)).toEqual([
    '<item jid="__proto__@localhost" name="__proto__" subscription="both">',
  ]);
  // Only the name before the @ counts: "b@c" is stored as b at the service's own host.
  expect(await proto(ask('blocklist', '<blocklist/>'))).toContain('<item jid="b@localhost">');
});

// The last two positions depend on whose turn it is. With White to move, the rook on a1 already
// attacks the king on a8. With Black to move, the queen on b7, guarded by the king on c6, gives
// mate.
test.each([
  ['no time', 'init_time="-5" per_move_time="Infinity"'],
  ['no position', 'init_time="60" start_pos="8/8"'],
  ['two white kings', 'init_time="60" start_pos="K6K/8/8/8/8/8/8/R7 w - - 0 1"'],
  ['a pawn on the first rank', 'init_time="60" start_pos="k7/8/8/8/8/8/8/P6K w - - 0 1"'],
  ['a king to take', 'init_time="60" start_pos="k7/8/8/8/8/8/8/R6K w - - 0 1"'],
  ['a mate', 'init_time="60" start_pos="k7/1Q6/2K5/8/8/8/8/8 b - - 0 1"'],
])('a seek with %s is refused', async (_, attributes) => {
  const ann = await enter('ann');
  expect(await ann(seek(attributes))).toContain('<bad-seek>');
});

test('nobody fills the lists of others with his challenges', async () => {
  const [ann, bob] = [await enter('ann'), await enter('bob')];
  // The times run from 60 to 89 seconds, so no seek repeats another. Twenty are kept, and those
  // beyond are refused.
  expect(await ann(...Array.from({ length: 30 }, (_, i) => seek(`init_time="${60 + i}"`)))).toContain('<bad-seek>');
  expect((await bob(ask('seeker', '<seek/>'))).match(/<seek /g)).toHaveLength(20);
});

test('whoever is away can be challenged to a long game only, and finds the challenge when he comes', async () => {
  const ann = await enter('ann');
  await service.signIn('bob');
  // Five minutes need an opponent who is there. The next challenge gives three days (3 × 86,400 =
  // 259,200 seconds) and is marked to persist, so it waits for bob.
  expect(await ann(seek('direct="bob" init_time="300"'))).toContain('not online');
  await ann(seek('direct="bob" init_time="259200" persist="True"'));
  const bob = await enter('bob');
  expect(await bob(ask('seeker', '<seek/>'))).toContain('from="ann@localhost" init_time="259200"');
});

test('whoever has accepted one of two challenges hears of the other again when the game is over', async () => {
  const [ann, bob, cid] = [await enter('ann'), await enter('bob'), await enter('cid')];
  for (const challenger of [bob, cid]) await challenger(seek('direct="ann" init_time="300"'));
  // A seek id is the challenger's address and a number, here bob's first. This call also collects
  // both challenges, which ann hasn't looked at yet.
  expect(await ann(ask('seeker', '<accept seek_id="bob@localhost/1"/>'))).toContain('from="cid@localhost"');
  expect(await ann()).not.toContain('<seek ');
  await bob(ask('g1@gameroom', '<resign/>'));
  // Bob's resignation ends the game, and cid's challenge, which is still open, is announced to ann
  // once more.
  expect(await ann()).toContain('from="cid@localhost"');
});

test('a guest who logs in during a game plays on, and the opponent hears who it is', async () => {
  // Two requests without a cookie give two guests, each with a name and session of its own.
  const guests = await Promise.all([1, 2].map(() => post(service, '/api/get_mobile_load_data')));
  const [ann, bob] = await Promise.all(guests.map(({ data }) => logIn(service, data.playingUsername, data.sid)));
  await ann?.(seek('init_time="300" colour="White"'));
  const { playingUsername, sid: guestSid } = guests[0]?.data ?? {};
  await bob?.(ask('seeker', `<accept seek_id="${playingUsername}@localhost/1"/>`), ask('gameroom', '<games/>'));
  // The sign-in link is opened with the guest's session, which ties the new name to the running
  // game. The redirect isn't followed, because the cookie is read from the first answer.
  const options = { headers: { cookie: `vovo2.sid=${guestSid}` }, redirect: 'manual' } as const;
  const { headers } = await fetch(await service.signInLink('ann b'), options);
  // Bob hears the new name in the form of addresses, where a space is written as \20.
  expect(await bob?.()).toContain('white="ann\\20b"');
  const [, sid] = /vovo2.sid=(\w+)/.exec(headers.get('set-cookie') ?? '') ?? [];
  const user = await logIn(service, 'ann\\20b', sid);
  // The guest started the game as White. That the move is accepted shows that the signed-in user
  // has taken over that side.
  expect(await user(ask('g1@gameroom', '<move>e2e4</move>'))).not.toContain('<error');
  expect(await bob?.()).toContain('e2e4');
});

test('a game with nothing but an increment starts with it on the clocks', async () => {
  const [ann, bob] = [await enter('ann'), await enter('bob')];
  await ann(seek('init_time="0" per_move_time="5"'));
  const heard = await bob(ask('seeker', '<accept seek_id="ann@localhost/1"/>'), ask('gameroom', '<games/>'));
  // Zero seconds would be lost at once, so both clocks begin with one increment: 0 + 5 = 5.
  expect(heard).toContain('white-time="5" black-time="5"');
});
