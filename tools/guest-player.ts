import type { Page } from 'playwright';
import { Player } from '../src/playing/xmpp/test-player.ts';

/** Connects a player without an account. */
export async function enterAsGuest(url: string): Promise<Player> {
  const reply = await fetch(new URL('/api/get_mobile_load_data', url), { method: 'POST', body: '{}' });
  const { sid, playingUsername } = await reply.json();
  const player = new Player(playingUsername, { url: new URL(url).origin });
  player.comms.connect(playingUsername, sid);
  await player.hear('xmppcomms:connected');
  return player;
}

/** Opens the list of challenges on a phone that has never played online. */
export async function enterPlaying(page: Page): Promise<void> {
  await page.tap('.ov-mobile-playing-launch');
  await page.getByRole('button', { name: 'I agree not to use chess engines' }).tap();
  await page.waitForSelector('.ov-playing-seek-mode');
}

/** A game with a minute for each player. */
export const BULLET = { init_time: 60, per_move_time: 1, rated: 'False' } as const;

/** Lets `opponent` challenge the phone's user to a game with `BULLET`. The user has White. */
export async function beginGame(page: Page, opponent: Player): Promise<void> {
  const direct = await page.evaluate<string>(`document.querySelector('playing-ui').getPlaying().getUsername()`);
  opponent.comms.sendSeek({ ...BULLET, direct, colour: 'Black' });
  await page.getByRole('button', { name: 'Accept' }).tap();
  await opponent.sitDown();
}
