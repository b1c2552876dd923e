// What the service's start, its memory and one user's requests cost with few accounts and with many. Prints processor times
// in ms. Only the start and the comparisons with all users may take much longer with more accounts.
import { fork } from 'node:child_process';
import { once } from 'node:events';
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setTimeout as sleep } from 'node:timers/promises';
import type { ProblemRecord } from '../../src/problems/records.ts';
import type { StatsSpecReply } from '../../src/stats/messages.ts';
import { fillFolder, nameOf } from '../many-accounts.ts';
import { Caller } from '../siege/caller.ts';

const ACCOUNTS = [20, 200, 2000];
const ATTEMPTS = 1000;
/** How many of the users send requests. Each sends each request this often. */
const CALLERS = 20;
const ROUNDS = 21;
/** What a request has changed is written to the disk after its reply, and would count for the next request. */
const DISK_PAUSE_MS = 200;
const VIEWS = ['home', 'tactics', 'tactics-advanced', 'endgames', 'playing'];
/** How many times as much a request may cost with the most accounts as with the fewest. */
const GOAL = 1.2;
/** For the most accounts. */
const GOALS = 'start 10,000 ms, memory 600 MB, each comparison 1000 ms';

const COMPARED = ['problemAttempts', 'games'];

type Request = (caller: Caller, username: string) => Promise<unknown>;

const problems = new Map<Caller, ProblemRecord>();

/** What users do, one after the other. */
const REQUESTS: Record<string, Request> = {
  'start of the app': (caller) => caller.post('/api/get_mobile_load_data'),
  'problem handed out': async (caller) => {
    const { problemInfo } = await caller.ask('get-tactic', { problemId: -1, vo: false });
    problems.set(caller, problemInfo as ProblemRecord);
  },
  'answer marked': (caller) => {
    const { problem_id: problemId, n } = problems.get(caller) as ProblemRecord;
    return caller.ask('mark-tactic', { problemId, n, c: true, s: 1 });
  },
  'history page': (caller) => caller.ask('get-problems-history', { startIndex: 0, count: 50 }),
  ...Object.fromEntries(VIEWS.map((view) => [`statistics: ${view}`, openView(view)])),
};

/** Sends what the app requests to show a view of a user's own statistics. */
function openView(view: string): Request {
  return async (caller, username) => {
    const { statsSpec } = (await caller.ask('get-stats-spec', { username })) as unknown as StatsSpecReply;
    const shown = statsSpec.currentViews.views.find(({ viewName }) => viewName === view)?.panels ?? [];
    for (const { baseId, savedFilters } of shown) {
      const panel = statsSpec.availablePanels.find(({ panelId }) => panelId === baseId);
      if (!panel?.dataSource) continue;
      const filters = savedFilters ?? panel.filterConfig?.filters ?? [];
      const query = { dataSource: panel.dataSource, username };
      const request =
        panel.panelName === 'DatatableStatsPanel'
          ? { startIndex: 0, count: 50, filterData: { ...query, filters } }
          : { ...query, tmpOpts: { currentFilters: filters, settings: { values: { ...panel.settings?.values } } } };
      await caller.ask('get-stats-data', request);
    }
  };
}

/** Compares a user with all others. */
function compare(caller: Caller | undefined, name: string): Promise<unknown> | undefined {
  const filterData = { dataSource: { name, currentReturnedFields: [] }, username: nameOf(0), filters: [] };
  const tmpOpts = { benchMinRating: 1500, benchMaxRating: 1600 };
  return caller?.ask('get-stats-data', { startIndex: 0, count: 1, filterData, tmpOpts });
}

/** Resolves with the longest time in ms that another user has to wait during a comparison. */
async function longestWait([comparing, waiting]: Caller[], name: string): Promise<number> {
  let isDone = false;
  void compare(comparing, name)?.finally(() => {
    isDone = true;
  });
  let longest = 0;
  while (!isDone) {
    const start = performance.now();
    await waiting?.ask('get-preferences');
    longest = Math.max(longest, performance.now() - start);
  }
  return longest;
}

/** Runs the service with so many accounts. Resolves with what was measured, by its name. */
async function measure(accountCount: number): Promise<Map<string, number>> {
  const folder = mkdtempSync(join(tmpdir(), 'bench-'));
  const sids = await fillFolder(folder, accountCount, ATTEMPTS);
  writeFileSync(join(folder, 'service.older.sqlite'), ''); // otherwise the service would now make the copy of the day
  const service = fork('tools/measured-service.ts', [folder], {
    execArgv: ['--import', 'tsx', '--expose-gc', '--max-old-space-size=12000'],
  });
  const answer = async () => (await once(service, 'message'))[0];
  const ask = (question: string): Promise<number> => {
    service.send(question);
    return answer();
  };
  const { url, startMs } = await answer();
  const results = new Map([
    ['start of the service', startMs],
    ['its memory then, in MB', await ask('heap')],
  ]);
  const callers = sids.slice(0, CALLERS).map((sid) => new Caller(url, sid));
  for (const name of COMPARED) {
    const before = await ask('cpu');
    await compare(callers[0], name);
    results.set(`comparing ${name}`, (await ask('cpu')) - before);
  }
  const times = new Map(Object.keys(REQUESTS).map((name): [string, number[]] => [name, []]));
  for (let round = 0; round < ROUNDS; round++) {
    for (const [name, request] of Object.entries(REQUESTS)) {
      await sleep(DISK_PAUSE_MS);
      const before = await ask('cpu');
      for (const [user, caller] of callers.entries()) await request(caller, nameOf(user));
      times.get(name)?.push(((await ask('cpu')) - before) / CALLERS);
    }
  }
  for (const [name, each] of times) results.set(name, each.toSorted((a, b) => a - b)[ROUNDS >> 1] ?? 0);
  for (const name of COMPARED) {
    results.set(`longest wait while ${name} are compared`, await longestWait(callers, name));
  }
  results.set('memory at the end, in MB', await ask('heap'));
  for (const caller of callers) caller.leave();
  service.kill();
  await once(service, 'exit');
  rmSync(folder, { recursive: true });
  return results;
}

console.log(`With ${ACCOUNTS.join(', ')} accounts of ${ATTEMPTS} attempts each, in ms:\n`);
const results: Map<string, number>[] = [];
for (const count of ACCOUNTS) results.push(await measure(count));
for (const name of results[0]?.keys() ?? []) {
  const values = results.map((each) => each.get(name) ?? 0);
  const growth = (values.at(-1) ?? 0) / (values[0] ?? 0);
  const cells = [...values.map((value) => value.toFixed(2)), `× ${growth.toFixed(2)}`];
  console.log(name.padEnd(48) + cells.map((cell) => cell.padStart(12)).join(''));
}
console.log(`\nThe goal for requests is × ${GOAL}. With the most accounts: ${GOALS}.`);
