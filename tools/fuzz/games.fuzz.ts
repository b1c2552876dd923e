// Online games between two users with three devices, whose clocks run faster than real ones. Connections are cut,
// requests get lost, pages reload, devices sleep, players stay away, and the service starts again.
import { expect, vi } from 'vitest';
import type { GameRecord } from '../../service/xmpp/games/game.ts';
import { type Dice, oneOf, weighted } from '../../src/chess/test-games.ts';
import { STARTS } from '../../src/playing/game/test-starts.ts';
import type { PlayingUI } from '../../src/playing/playing-ui.ts';
import { test } from '../../test/e2e/journey.ts';
import { enterPlaying } from '../guest-player.ts';
import { agree } from './agreement.ts';
import { eachSeed } from './each-seed.ts';
import { speedUp } from './fast-time.ts';
import { Host } from './host.ts';
import { PATIENCE_MS } from './phone.ts';
import { PlayerPhone } from './player-phone.ts';

// The service's clocks stop while its computer sleeps. On a busy machine, fast time would look like that.
vi.mock(import('../../service/awake-time.ts'), () => ({
  awakeTime: () => performance.now() / 1000,
  noteAttempt: () => {},
}));

const GAMES = 2;
const DAY_S = 86_400;
/** The most steps of a game, before ann resigns. */
const STEPS = 100;
const PACE = { factor: 4, start: Date.now() };
/** What the players say, apart from the numbers. */
const WORDS = /word\d+\./g;
/** The longest time without a connection, in real time. */
const MAX_OFFLINE_MS = 60_000;
/** Stanzas that can get lost, and the connection with them. */
const STANZAS = [
  'move',
  'move',
  'presence',
  'games',
  'x',
  'offer-draw',
  'accept-draw',
  'reject-draw',
  'body',
  'accept',
];

type Phones = [ann: PlayerPhone, bob: PlayerPhone, tablet: PlayerPhone];

/**
 * Lets bob challenge ann, who accepts it on her phone and opens the game on her tablet, too. With `takesDays`, they needn't
 * hurry.
 */
async function begin(host: Host, [ann, bob, tablet]: Phones, dice: Dice, takesDays: boolean): Promise<GameRecord> {
  const others = host.service.gamesOf('ann');
  const start_pos = oneOf(STARTS, dice);
  const times = takesDays
    ? { init_time: 0, per_move_time: 3 * DAY_S, max_time: 3 * DAY_S }
    : { init_time: oneOf([60, 300, 300], dice), per_move_time: dice(3) };
  const terms = start_pos ? ({ rated: 'False', start_pos } as const) : ({ rated: 'True' } as const);
  const seek = { ...times, ...terms, direct: 'ann' };
  await bob.page.evaluate((wanted) => {
    (document.querySelector('playing-ui') as PlayingUI).getPlaying()?.sendSeek(wanted);
  }, seek);
  if (dice(3) === 0) ann.die(dice);
  const next = () => host.service.gamesOf('ann').find((game) => !others.includes(game))?.record as GameRecord;
  const plays = async (phone: PlayerPhone) =>
    expect(await phone.look(), `${phone.name} plays`).toMatchObject({ gameId: next()?.id ?? '', isOver: false });
  await ann.accept(() => plays(ann));
  await vi.waitFor(() => plays(bob), PATIENCE_MS);
  await tablet.visit(next().id);
  const { init_time: initTime, per_move_time: perMoveTime } = times;
  expect(next(), 'the game as bob has proposed it').toMatchObject({
    ...{ initTime, perMoveTime, rated: !start_pos },
    ...(start_pos && { startPosition: start_pos }),
  });
  return next();
}

test('all devices show what the service knows', async ({ newPhone }) => {
  speedUp(PACE);
  await eachSeed(async (dice, log) => {
    const host = new Host();
    await host.start();
    /** Cuts all devices of a player for up to three minutes. After 90 s, the opponent may end the game. */
    const stayAway = async ({ user }: PlayerPhone) => {
      const cuts = phones.filter((phone) => phone.user === user).map((phone) => phone.cut(dice, 60));
      return `stay away, ${(await Promise.all(cuts)).join(' and ')}`;
    };
    const compare = async () => {
      await agree(host, phones);
      return undefined;
    };
    const running = () => host.service.gamesOf('ann').map(({ record }) => record.id);
    /** Opens another running game. */
    const change = async (phone: PlayerPhone) => {
      const { gameId } = await phone.look();
      const other = running().find((id) => id !== gameId);
      return other && phone.visit(other);
    };
    /** The half-moves that bob has made. If he could make one again, it would have been lost: he has only one device. */
    const made = new Set<string>();
    const move = async (phone: PlayerPhone) => {
      const event = await phone.move(dice);
      if (!event || phone.user !== 'bob') return event;
      const turn = event.slice(0, event.lastIndexOf(' '));
      expect(made, 'moves that bob has made').not.toContain(turn);
      made.add(turn);
      return event;
    };
    /** The words that were said and not heard yet, and ann's notes, each with the id of its game. */
    const [said, notes] = [new Map<string, PlayerPhone>(), new Map<string, string | undefined>()];
    /** Who has said each word, and in which game or "private" it was said last. */
    const [writers, places] = [new Map<string, string>(), new Map<string, string | undefined>()];
    const say = async (phone: PlayerPhone) => {
      const word = `word${log.length}.`;
      said.set(word, phone);
      writers.set(word, phone.user);
      const event = await phone.say(word, dice(3) > 0);
      if (!event) said.delete(word);
      for (const sent of event?.match(WORDS) ?? []) places.set(sent, event?.split(' ').at(-1));
      return event;
    };
    /** Both players sit in the same train, which enters a tunnel. The last words before that reach only the service. */
    const enterTunnel = async (phone: PlayerPhone) => {
      const die = (isOwn: boolean) => {
        for (const each of phones) if ((each.user === phone.user) === isOwn) each.die(dice, 60);
      };
      die(false);
      const event = await say(phone);
      await phone.exchange();
      die(true);
      return `${event}, while all lines die`;
    };
    const note = async (phone: PlayerPhone) => {
      const event = phone.user === 'ann' ? await phone.note(`note${log.length}.`) : undefined;
      if (event) notes.set(`note${log.length}.`, (await phone.look()).gameId);
      return event;
    };
    /** What stands in a text field ends with its page. All that was sent must still arrive. */
    const reload = async (phone: PlayerPhone) => {
      const { unsent } = await phone.readTexts();
      for (const word of said.keys()) if (unsent.includes(word)) said.delete(word);
      return phone.reload();
    };
    /** Writes on a line that dies, and goes on before the app can notice that. */
    const sayAndLeave = async (phone: PlayerPhone) => {
      phone.die(dice);
      const event = await say(phone);
      return `${event} on a dying line, then ${await oneOf([reload, change], dice)(phone)}`;
    };
    /** Writes a line that gets lost, or whose answer does. The app sends it again. */
    const sayAgain = async (phone: PlayerPhone) => `${await host.lose(['body'], dice, 'xmpp')}: ${await say(phone)}`;
    /** Checks that each word was heard or stands in a text field of its writer's device again. */
    const compareWords = async () => {
      for (const [word, phone] of said) expect((await phone.readTexts()).unsent, `${phone.name} said`).toContain(word);
    };
    /**
     * Checks that each chat shows a line only once, with its writer's name, below the game in which it was said. A word that
     * has come back is part of the writer's next line, too.
     */
    const compareChats = async () => {
      for (const phone of phones) {
        const seen = new Set<string>();
        for (const { chat, gameId, sender, text } of await phone.readLines()) {
          if (!text.includes('word')) continue;
          expect([...seen], `what ${phone.name} sees twice`).not.toContain(`${chat} ${text}`);
          seen.add(`${chat} ${text}`);
          for (const word of text.match(WORDS) ?? []) {
            expect(sender, `${phone.name} sees who has said ${word}`).toBe(writers.get(word));
            const place = gameId ?? 'private';
            expect(place, `where ${phone.name} sees ${word}`).toBe(places.get(word));
          }
        }
      }
    };
    /** Checks that the history with the opponent has a finished game with its result. */
    const comparePoints = async (gameId: string) => {
      for (const phone of phones) {
        const { seats, result } = await phone.look();
        const winner = { '1-0': 'white', '0-1': 'black' }[result];
        const points = winner ? (winner === seats.seat ? '1' : '0') : '½';
        if (result !== '*') expect(await phone.readPoints(gameId), `the points of ${phone.name}`).toBe(points);
      }
    };
    /** Checks that all devices of a user show all notes on a game. */
    const compareNotes = async (gameId: string) => {
      const written = [...notes.keys()].filter((line) => notes.get(line) === gameId);
      for (const phone of phones.filter(({ user }) => user === 'ann')) {
        const lines = (await phone.readTexts()).notes.split('\n').filter(Boolean);
        expect(lines.sort(), `the notes on ${phone.name}`).toEqual(written.sort());
      }
    };
    /** What happens to a device, with its frequency. */
    const events: [number, (phone: PlayerPhone) => Promise<string | undefined>][] = [
      [100, move],
      [10, change],
      [30, compare],
      [20, (phone) => phone.answer(dice)],
      [8, (phone) => phone.offerDraw()],
      [8, say],
      [6, note],
      [4, reload],
      [8, (phone) => phone.cut(dice)],
      [6, async (phone) => phone.die(dice)],
      [2, enterTunnel],
      [4, sayAndLeave],
      [6, sayAgain],
      [3, (phone) => phone.sleep(dice)],
      [1, stayAway],
      [12, () => host.lose(STANZAS, dice, 'xmpp')],
      [1, () => host.restart()],
    ];
    const all = weighted(events);
    const offline: typeof all = [...Array(8).fill(move), reload];

    const hear = (line: string) => {
      for (const word of said.keys()) if (line.includes(word)) said.delete(word);
    };
    const open = async (name: string) => {
      const page = await newPhone();
      await PlayerPhone.prepare(page, hear);
      return PlayerPhone.open(name, page, host.service, PACE);
    };
    const [ann, bob] = [await open('ann'), await open('bob')];
    for (const { page } of [ann, bob]) await enterPlaying(page);
    const phones: Phones = [ann, bob, await open('ann (tablet)')];
    const start = async (takesDays: boolean) => {
      const { id, initTime, perMoveTime, startPosition = 'the start' } = await begin(host, phones, dice, takesDays);
      log.push(`The game ${id} of ${initTime} s + ${perMoveTime} s begins from ${startPosition}`);
      return id;
    };
    try {
      let slow = '';
      for (let game = 0; game < GAMES; game++) {
        if (!running().includes(slow)) slow = await start(true);
        const live = await start(false);
        for (let step = 0; step < STEPS && running().includes(live); ) {
          const phone = oneOf(phones, dice);
          const event = await oneOf(phone.isOffline ? offline : all, dice)(phone);
          if (event) log.push(`${++step}. ${phone.name}: ${event}`);
        }
        await vi.waitFor(() => expect(phones.filter(({ isOffline }) => isOffline)).toEqual([]), MAX_OFFLINE_MS);
        await compare();
        await ann.visit(live);
        await ann.resign();
        for (const id of [slow, live]) {
          for (const phone of phones) await phone.visit(id);
          await compare();
          await vi.waitFor(() => compareNotes(id), { timeout: PATIENCE_MS, interval: 1000 });
          if (id === live) await vi.waitFor(() => comparePoints(id), { timeout: PATIENCE_MS, interval: 1000 });
        }
        expect(running()).not.toContain(live);
        await vi.waitFor(compareWords, { timeout: PATIENCE_MS, interval: 1000 });
        said.clear();
        await compareChats();
      }
    } finally {
      for (const { page } of phones) await page.close();
      await host.end();
    }
  });
});
