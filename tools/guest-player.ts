import { Player } from '../src/playing/xmpp/test-player.ts';

/** Somebody without an account. */
export async function enterAsGuest(url: string): Promise<Player> {
  const reply = await fetch(new URL('/api/get_mobile_load_data', url), { method: 'POST', body: '{}' });
  const { sid, playingUsername } = await reply.json();
  const player = new Player(playingUsername, { url: new URL(url).origin });
  player.comms.connect(playingUsername, sid);
  await player.hear('xmppcomms:connected');
  return player;
}
