import { Accounts } from '../../service/accounts/accounts.ts';
import { protect } from '../../service/accounts/secrets.ts';
import { Sessions } from '../../service/accounts/sessions.ts';
import { Database } from '../../service/storage/database.ts';
import { Store } from '../../service/storage/store.ts';

/** The user who plays while others attack, and a friend to play against. */
export const PLAYER = { username: 'player', email: 'player@example.test' };
export const FRIEND = { username: 'friend', email: 'friend@example.test' };
const ATTACKERS = Array.from({ length: 10 }, (_, i) => ({ username: `foe${i}`, email: `foe${i}@example.test` }));

/** The password of all these users. */
export const PASSWORD = 'correct horse';

/** Gives all of them accounts in a new data folder, and signs them in. Resolves with their session ids. */
export async function fillFolder(folder: string): Promise<{ player: string; friend: string; attackers: string[] }> {
  const store = new Store(new Database(folder));
  const accounts = new Accounts(store);
  const sessions = new Sessions(store, accounts.devices, () => {});
  const password = await protect(PASSWORD);
  const enter = (names: typeof PLAYER) =>
    sessions.start(accounts.add({ ...names, password, verified: true, preferences: {} }).id).sid;
  const sids = { player: enter(PLAYER), friend: enter(FRIEND), attackers: ATTACKERS.map(enter) };
  await store.close();
  return sids;
}
