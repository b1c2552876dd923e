// Attacks a service of its own in one way after the other, and prints how long a player there has to wait, and how much
// memory the service needs for it:
// `npm run siege -- [part of an attack's name]`.
import { execFileSync, fork } from 'node:child_process';
import { once } from 'node:events';
import { mkdtempSync, openSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { withService } from './bench-app.ts';
import { ATTACKS } from './siege/attacks.ts';
import { fillFolder } from './siege/people.ts';
import { THINGS, WaitingPlayer } from './siege/player.ts';

const GOAL_MS = 200;
const MEMORY_PAUSE_MS = 200;

const left = Object.keys(ATTACKS).filter((name) => name.includes(process.argv[2] ?? ''));
if (left.length === 0) {
  console.error(`No attack has "${process.argv[2]}" in its name. There are:\n  ${Object.keys(ATTACKS).join('\n  ')}`);
  process.exit(1);
}
const slow: string[] = [];

function printRow(name: string, cells: readonly unknown[]): void {
  console.log(name.padEnd(32) + cells.map((cell) => `${cell}`.padStart(14)).join(''));
}

function medianAndLongest(times: number[]): string {
  const sorted = times.toSorted((a, b) => a - b);
  return [sorted[sorted.length >> 1], sorted.at(-1)].map((time) => time?.toFixed() ?? '-').join(' / ');
}

/** The memory of a process, in MB. 0 if it has ended. */
function memoryOf(pid: number): number {
  try {
    return Number(execFileSync('ps', ['-o', 'rss=', '-p', String(pid)])) / 1000;
  } catch {
    return 0;
  }
}

/** Lets the attackers do one thing. Resolves with false if the player had to wait too long, or was refused. */
async function attack(name: string, url: string, sids: string[], player: WaitingPlayer, pid: number): Promise<boolean> {
  const before = memoryOf(pid);
  let most = before;
  const memory = setInterval(() => {
    most = Math.max(most, memoryOf(pid));
  }, MEMORY_PAUSE_MS);
  const attackers = fork('tools/siege/attackers.ts', [name, url, ...sids]);
  const report = once(attackers, 'message');
  const { waits, refusals } = await player.play(once(attackers, 'exit'));
  const [{ calls, refused }] = await report;
  clearInterval(memory);
  const cells = [calls, refused, (most - before).toFixed(), ...THINGS.map((thing) => medianAndLongest(waits[thing]))];
  printRow(name, cells);
  for (const refusal of refusals) console.log(`    shut out: ${refusal}`);
  if (refusals.length > 0) process.exitCode = 1;
  const isSlow = Object.values(waits).some((times) => times.some((time) => time > GOAL_MS));
  if (isSlow) slow.push(name);
  return !isSlow && refusals.length === 0;
}

/** Makes one attack after the other until one succeeds. What that leaves behind would slow down the next. */
async function besiege(folder: string): Promise<void> {
  const sids = await fillFolder(folder);
  const measure = async (url: string, _: string, pid: number) => {
    const player = await WaitingPlayer.enter(url, sids.player, sids.friend);
    let isCalm = true;
    while (isCalm && left.length > 0) isCalm = await attack(left.shift() as string, url, sids.attackers, player, pid);
    player.leave();
  };
  await withService(measure, folder, openSync(join(folder, 'errors'), 'a'));
}

console.log('How long the player waits, in ms: median and longest. "MB" is the memory that the attack takes.\n');
printRow('attack', ['calls', 'refused', 'MB', ...THINGS]);
while (left.length > 0) {
  const folder = mkdtempSync(join(tmpdir(), 'siege-'));
  await besiege(folder).finally(() => rmSync(folder, { recursive: true }));
}
console.log(slow.length > 0 ? `\nOver ${GOAL_MS} ms: ${slow.join(', ')}` : `\nAll came within ${GOAL_MS} ms.`);
