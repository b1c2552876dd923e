// Attacks a service of its own in one way after the other, while somebody plays there, and prints how long he waits:
// `npm run siege -- [part of an attack's name]`.
import { fork } from 'node:child_process';
import { once } from 'node:events';
import { mkdtempSync, openSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { withService } from './bench-app.ts';
import { ATTACKS } from './siege/attacks.ts';
import { fillFolder } from './siege/people.ts';
import { THINGS, WaitingPlayer } from './siege/player.ts';

const GOAL_MS = 200;

const left = Object.keys(ATTACKS).filter((name) => name.includes(process.argv[2] ?? ''));
const slow: string[] = [];

function printRow(name: string, cells: readonly unknown[]): void {
  console.log(name.padEnd(32) + cells.map((cell) => `${cell}`.padStart(14)).join(''));
}

function middleAndLongest(times: number[]): string {
  const sorted = times.toSorted((a, b) => a - b);
  return [sorted[sorted.length >> 1], sorted.at(-1)].map((time) => time?.toFixed() ?? '-').join(' / ');
}

/** Lets the attackers do one thing. False when the player was shut out. */
async function attack(name: string, url: string, sids: string[], player: WaitingPlayer): Promise<boolean> {
  const attackers = fork('tools/siege/attackers.ts', [name, url, ...sids]);
  const report = once(attackers, 'message');
  const { waits, refusals } = await player.play(once(attackers, 'exit'));
  const [{ calls, refused }] = await report;
  printRow(name, [calls, refused, ...THINGS.map((thing) => middleAndLongest(waits[thing]))]);
  for (const refusal of refusals) console.log(`    shut out: ${refusal}`);
  if (
    Object.values(waits)
      .flat()
      .some((time) => time > GOAL_MS)
  )
    slow.push(name);
  return refusals.length === 0;
}

/** Goes through the attacks until one has shut the player out. */
async function besiege(folder: string): Promise<void> {
  const sids = await fillFolder(folder);
  const measure = async (url: string) => {
    const player = await WaitingPlayer.enter(url, sids.player, sids.friend);
    let isIn = true;
    while (isIn && left.length > 0) isIn = await attack(left.shift() as string, url, sids.attackers, player);
    if (!isIn) process.exitCode = 1;
    player.leave();
  };
  await withService(measure, folder, openSync(join(folder, 'errors'), 'a'));
}

console.log('How long the player waits, in ms: the middle one of his waits, and the longest\n');
printRow('attack', ['calls', 'refused', ...THINGS]);
while (left.length > 0) {
  const folder = mkdtempSync(join(tmpdir(), 'siege-'));
  await besiege(folder).finally(() => rmSync(folder, { recursive: true }));
}
console.log(slow.length > 0 ? `\nOver ${GOAL_MS} ms: ${slow.join(', ')}` : `\nAll came within ${GOAL_MS} ms.`);
