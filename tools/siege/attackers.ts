// Many callers that make the same attack. They have a process of their own, whose end closes all their connections.
import { setTimeout as sleep } from 'node:timers/promises';
import { ATTACKS } from './attacks.ts';
import { Caller } from './caller.ts';

const ATTACK_MS = 2000;

const [name = '', url = '', ...sids] = process.argv.slice(2);
const attack = ATTACKS[name];
// Every second caller compresses its messages: they are small on the line, and become large only in the service.
const callers = sids.map((sid, i) => new Caller(url, name.startsWith('guests:') ? '' : sid, i % 2 > 0));
for (const caller of callers) {
  void (async () => {
    for (;;) {
      await attack?.(caller).catch(() => {}); // the caller counts refusals
      await sleep(1);
    }
  })();
}
await sleep(ATTACK_MS);
const sum = (count: 'calls' | 'refused') => callers.reduce((all, caller) => all + caller[count], 0);
process.send?.({ calls: sum('calls'), refused: sum('refused') }, () => process.exit());
