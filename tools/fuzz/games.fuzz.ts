// Online games between two users with three devices, whose clocks run faster than real ones. Connections are cut,
// requests get lost, pages reload, and the service starts again.
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, vi } from 'vitest';
import { startService } from '../../service/server.ts';
import { type Dice, oneOf } from '../../src/chess/test-games.ts';
import type { PlayingUI } from '../../src/playing/playing-ui.ts';
import { goTo, press, test } from '../../test/e2e/journey.ts';
import { enterPlaying } from '../guest-player.ts';
import { eachSeed } from './each-seed.ts';
import { speedUp } from './fast-time.ts';
import { PATIENCE_MS } from './phone.ts';
import { PlayerPhone } from './player-phone.ts';

const GAMES = 2;
/** The most steps of a game, before ann resigns. */
const STEPS = 100;
const PACE = { factor: 8, start: Date.now() };
/** Stanzas that can get lost, and the connection with them. */
const STANZAS = ['move', 'move', 'presence', 'games', 'x', 'offer-draw', 'accept-draw'];

/** Lets bob challenge ann, who accepts it on her phone and opens the game on her tablet, too. */
async function begin([ann, bob, tablet]: [PlayerPhone, PlayerPhone, PlayerPhone], dice: Dice): Promise<void> {
  const seek = { init_time: oneOf([60, 300], dice), per_move_time: dice(3), rated: 'True', direct: 'ann' } as const;
  await bob.page.evaluate((wanted) => {
    (document.querySelector('playing-ui') as PlayingUI).getPlaying()?.sendSeek(wanted);
  }, seek);
  await press(ann.page, 'Accept');
  const plays = (phone: PlayerPhone) =>
    vi.waitFor(async () => expect((await phone.look()).isOver, `${phone.name} plays`).toBe(false), PATIENCE_MS);
  await plays(ann);
  await plays(bob);
  await goTo(tablet.page, new URL(ann.page.url()).pathname);
  await plays(tablet);
}

test('all devices show the same at the end of a game', async ({ newPhone }) => {
  speedUp(PACE);
  await eachSeed(async (dice, log) => {
    const folder = mkdtempSync(join(tmpdir(), 'games-'));
    let service = await startService({ folder });
    const { port } = service;
    const restart = async () => {
      await service.close();
      service = await startService({ folder, port });
      return 'the service starts again';
    };
    const lose = async () => {
      const fault = { xmpp: oneOf(STANZAS, dice), drop: oneOf(['before', 'after'] as const, dice) };
      service.fault(fault);
      return `the next "${fault.xmpp}" is lost ${fault.drop} its answer`;
    };
    /** What happens to a device, with its frequency. */
    const events: [number, (phone: PlayerPhone) => Promise<string | undefined>][] = [
      [100, (phone) => phone.move(dice)],
      [4, (phone) => phone.offerDraw()],
      [4, (phone) => phone.answer(dice)],
      [4, (phone) => phone.reload()],
      [8, (phone) => phone.cut(dice)],
      [12, lose],
      [1, restart],
    ];
    const all = events.flatMap(([weight, event]) => Array<typeof event>(weight).fill(event));

    const open = async (name: string) => PlayerPhone.open(name, await newPhone(), service, PACE);
    const [ann, bob] = [await open('ann'), await open('bob')];
    for (const { page } of [ann, bob]) await enterPlaying(page);
    const phones: [PlayerPhone, PlayerPhone, PlayerPhone] = [ann, bob, await open('ann (tablet)')];
    const agree = async () => {
      if (!(await ann.look()).isOver) await ann.resign();
      const [first, ...others] = await Promise.all(phones.map((phone) => phone.look()));
      expect(first?.isOver).toBe(true);
      expect(others).toEqual(others.map(() => first));
    };
    try {
      for (let game = 0; game < GAMES; game++) {
        await begin(phones, dice);
        log.push('A game begins');
        for (let step = 0; step < STEPS && !(await bob.look()).isOver; step++) {
          const phone = oneOf(phones, dice);
          const event = await oneOf(all, dice)(phone);
          if (event) log.push(`${phone.name}: ${event}`);
        }
        await vi.waitFor(agree, { timeout: PATIENCE_MS, interval: 500 });
      }
    } finally {
      for (const { page } of phones) await page.close();
      await service.close();
      rmSync(folder, { recursive: true });
    }
  });
});
