// Online games between two users with three devices, whose clocks run faster than real ones. Connections are cut,
// requests get lost, pages reload, devices sleep, players stay away, and the service starts again.
import { expect, vi } from 'vitest';
import { type Dice, oneOf, weighted } from '../../src/chess/test-games.ts';
import { STARTS } from '../../src/playing/game/test-starts.ts';
import type { PlayingUI } from '../../src/playing/playing-ui.ts';
import { goTo, test } from '../../test/e2e/journey.ts';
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
/** The most steps of a game, before ann resigns. */
const STEPS = 100;
const PACE = { factor: 4, start: Date.now() };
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

/** Lets bob challenge ann, who accepts it on her phone and opens the game on her tablet, too. */
async function begin([ann, bob, tablet]: [PlayerPhone, PlayerPhone, PlayerPhone], dice: Dice): Promise<string> {
  const start_pos = oneOf(STARTS, dice);
  const times = { init_time: oneOf([60, 300, 300], dice), per_move_time: dice(3) };
  const terms = start_pos ? ({ rated: 'False', start_pos } as const) : ({ rated: 'True' } as const);
  const seek = { ...times, ...terms, direct: 'ann' };
  await bob.page.evaluate((wanted) => {
    (document.querySelector('playing-ui') as PlayingUI).getPlaying()?.sendSeek(wanted);
  }, seek);
  if (dice(3) === 0) ann.die(dice);
  await ann.accept();
  const plays = (phone: PlayerPhone) =>
    vi.waitFor(async () => expect((await phone.look()).isOver, `${phone.name} plays`).toBe(false), PATIENCE_MS);
  await plays(bob);
  await goTo(tablet.page, new URL(ann.page.url()).pathname);
  await plays(tablet);
  return `A game of ${times.init_time} s + ${times.per_move_time} s begins${start_pos ? ` from ${start_pos}` : ''}`;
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
    /** The words that were said and not heard yet, and ann's notes on the game. */
    const [said, notes] = [new Map<string, PlayerPhone>(), [] as string[]];
    const say = async (phone: PlayerPhone) => {
      const word = `word${log.length}.`;
      said.set(word, phone);
      return phone.say(word, dice(3) > 0);
    };
    const note = async (phone: PlayerPhone) => {
      const event = phone.user === 'ann' ? await phone.note(`note${log.length}.`) : undefined;
      if (event) notes.push(`note${log.length}.`);
      return event;
    };
    /** What a page or the service hasn't passed on yet ends with it. */
    const forgetting = async (end: Promise<string>) => {
      said.clear();
      return end;
    };
    /** Checks that each word was heard or stands in a text field again, and that all devices show all notes. */
    const compareTexts = async () => {
      for (const [word, phone] of said) expect((await phone.readTexts()).unsent, `${phone.name} said`).toContain(word);
      for (const phone of phones.filter(({ user }) => user === 'ann')) {
        const lines = (await phone.readTexts()).notes.split('\n').filter(Boolean);
        expect(lines.sort(), `the notes on ${phone.name}`).toEqual([...notes].sort());
      }
    };
    /** What happens to a device, with its frequency. */
    const events: [number, (phone: PlayerPhone) => Promise<string | undefined>][] = [
      [100, (phone) => phone.move(dice)],
      [30, compare],
      [20, (phone) => phone.answer(dice)],
      [8, (phone) => phone.offerDraw()],
      [8, say],
      [6, note],
      [4, (phone) => forgetting(phone.reload())],
      [8, (phone) => phone.cut(dice)],
      [6, async (phone) => phone.die(dice)],
      [3, (phone) => phone.sleep(dice)],
      [1, stayAway],
      [12, () => host.lose(STANZAS, dice, 'xmpp')],
      [1, () => forgetting(host.restart())],
    ];
    const all = weighted(events);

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
    const phones: [PlayerPhone, PlayerPhone, PlayerPhone] = [ann, bob, await open('ann (tablet)')];
    try {
      for (let game = 0; game < GAMES; game++) {
        log.push(await begin(phones, dice));
        for (let step = 0; step < STEPS && host.service.gamesOf('ann').length > 0; ) {
          const phone = oneOf(phones, dice);
          const event = phone.isOffline ? await phone.move(dice) : await oneOf(all, dice)(phone);
          if (event) log.push(`${++step}. ${phone.name}: ${event}`);
        }
        await vi.waitFor(() => expect(phones.filter(({ isOffline }) => isOffline)).toEqual([]), MAX_OFFLINE_MS);
        await compare();
        await ann.resign();
        await compare();
        expect(host.service.gamesOf('ann')).toEqual([]);
        await vi.waitFor(compareTexts, { timeout: PATIENCE_MS, interval: 1000 });
        said.clear();
        notes.length = 0;
      }
    } finally {
      for (const { page } of phones) await page.close();
      await host.end();
    }
  });
});
