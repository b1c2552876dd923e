// What one user's requests cost the service, with few accounts and with many. Each account has a year behind it. Prints
// the processor time of each request in ms. Only the start may take much longer with more accounts.
import { fork } from 'node:child_process';
import { once } from 'node:events';
import { mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { Accounts } from '../../service/accounts/accounts.ts';
import { passing, Sessions } from '../../service/accounts/sessions.ts';
import { CommentRecords } from '../../service/comment-records.ts';
import { BLITZ, ENDGAME, PRACTICE, STANDARD, TACTIC } from '../../service/problems/problem-sets.ts';
import { type Attempt, Solvers } from '../../service/problems/solvers.ts';
import type { Tactic } from '../../service/problems/tactic.ts';
import type { Bond } from '../../service/settings/coaching-news.ts';
import { Database } from '../../service/storage/database.ts';
import { Store } from '../../service/store.ts';
import type { GameRecord } from '../../service/xmpp/game.ts';
import { BoardState } from '../../src/chess/board-state.ts';
import { DAY } from '../../src/foundation/time/units.ts';
import type { ProblemRecord } from '../../src/problems/records.ts';
import type { StatsSpecReply } from '../../src/stats/messages.ts';
import { quickGame } from '../bench-app.ts';
import { randomFrom } from '../random.ts';
import { Caller } from '../siege/caller.ts';

const ACCOUNTS = [100, 1000];
const ATTEMPTS = 2000;
const GAMES = 200;
/** How many attempts each user makes before the next user goes on. */
const AT_ONCE = 20;
/** How many of the users send requests. */
const CALLERS = 20;
/** All of them send each request this often. If they take longer than `ROUND_MS` for it, the last ones leave it out. */
const ROUNDS = 7;
const ROUND_MS = 2000;
/** How many problems each user has tagged, commented on, and given stars. */
const REMARKS = 20;
/** How many problems come from what each user has missed in online games. */
const MISSED = 50;
/** How many students a coach has. */
const STUDENTS = 20;
const TACTICS = 1500;
const ENDGAMES = 1000;
/** The ids of endgames begin after this one. */
const FIRST_ENDGAME = 100_000;
/** The kind of targets that problems are, and the part that stands for a whole one. */
const [PROBLEM, WHOLE] = [0, -1];
const VIEWS = ['home', 'tactics', 'tactics-advanced', 'endgames', 'playing'];
/** How many times as much a request may cost with the most accounts. */
const GOAL = 1.2;

/** A motif that users have seen in a problem, as it is stored. */
interface Tag {
  category: number;
  modifiers: number[];
  move: string;
  votes: Record<string, { value: number; at: number }>;
}

const START = Date.now() - 365 * DAY;
const nameOf = (user: number) => `player${user}`;

/** A year of problems. Each solver has their own rating, which moves a little. */
function attemptsOf(user: number): Attempt[] {
  const random = randomFrom(user);
  const ratings = new Map<number, number>();
  const first = 1000 + 1000 * random();
  return Array.from({ length: ATTEMPTS }, (_, i) => {
    const isEndgame = random() < 0.2;
    const setId = isEndgame ? PRACTICE : random() < 0.3 ? BLITZ : STANDARD;
    const problemId = 1 + Math.floor(random() * (isEndgame ? ENDGAMES : TACTICS));
    const change = Math.round(200 * (random() - 0.5)) / 10;
    const rating = Math.round(10 * ((ratings.get(setId) ?? first) + change)) / 10;
    ratings.set(setId, rating);
    const correct = random() < 0.7;
    const wrongMove = correct || isEndgame ? '' : ['e2e4|e4', 'd2d4|d4', 'g1f3|Nf3'][Math.floor(3 * random())];
    return {
      ...{ n: i + 1, type: isEndgame ? ENDGAME : TACTIC, setId, correct, rating, change, abandoned: false },
      problemId: isEndgame ? FIRST_ENDGAME + problemId : problemId,
      at: Math.round(START + ((i + random()) * 365 * DAY) / ATTEMPTS),
      ...{ seconds: Math.ceil(90 * random()), secondsAfterFirstMove: 3, averageSeconds: 30 },
      ...{ problemRating: 1000 + Math.floor(1000 * random()), problemChange: 0 },
      ...{ wrongMove: wrongMove ?? '', wrongMoveNumber: wrongMove ? 1 : null },
    };
  });
}

const MOVES = quickGame(60).map((move) => ({ mv: move.toLALG(), thinkTime: 4, timeRemaining: 200 }));
const LAST_POSITION = (() => {
  const state = new BoardState();
  for (const move of quickGame(60)) state.playMove(move);
  return state.toFen();
})();

/** A game between two neighbours in the list of accounts. */
function game(user: number, opponent: number, i: number): GameRecord {
  const random = randomFrom(1000 * user + i);
  const ratings = { white: 1500 + (user % 300), black: 1500 + (opponent % 300) };
  return {
    ...{ id: `game-${i}-${user}`, white: nameOf(user), black: nameOf(opponent), rated: true, ratings },
    ...{ initTime: 300, perMoveTime: 3, maxTime: 0, position: LAST_POSITION, ply: 60, times: { white: 9, black: 9 } },
    ...{ moves: MOVES, ratingDelta: { white: 5, black: -5 } },
    outcome: { type: 'won', side: random() < 0.5 ? 'white' : 'black', reason: 'resigned' },
    finishTime: Math.round((START + ((i + random()) * 365 * DAY) / GAMES) / 1000),
  };
}

/** The problem that a user gets for missing what another problem asks for. */
function missed(user: number, { position, prevmove, moves, rating = 1500 }: Tactic, gameId: number): Tactic {
  const player = nameOf(user);
  const about = { player, white: player, black: 'other', date: '2026.01.01', event: 'Online game', result: 'b' };
  const game = { ...about, opening: '', eco: '', moves: MOVES.map(({ mv }) => mv).join(' '), missed: [] };
  const line = { isMate: false, score: 300, line: moves };
  return { position, prevmove, moves, own: { gameId, game, ply: 20, rating, best: line, played: line } };
}

/** Fills a data folder for the service. Resolves with the session ids of some users. */
async function fillFolder(folder: string, accountCount: number): Promise<string[]> {
  const store = new Store(new Database(folder));
  const accounts = new Accounts(store);
  const sessions = new Sessions(store, accounts.devices, () => {});
  const solvers = new Solvers(store, sessions);
  const games = store.records<GameRecord>('finished-games');
  const comments = new CommentRecords(store);
  const tags = store.records<Tag[]>('tags');
  const bonds = store.records<Bond>('students');
  const added = store.list<Tactic>('book-tactics');
  const tactics = JSON.parse(readFileSync('service/data/tactics.json', 'utf8')) as Tactic[];
  const sids: string[] = [];
  for (let user = 0; user < accountCount; user++) {
    store.change(() => {
      const [username, email] = [nameOf(user), `${nameOf(user)}@example.test`];
      const { id } = accounts.add({ username, email, password: '', verified: true, preferences: {} });
      if (user < CALLERS) sids.push(sessions.start(id).sid);
      const random = randomFrom(-user);
      for (let i = 0; i < REMARKS; i++) {
        const problemId = 1 + Math.floor(TACTICS * random());
        const key = `${PROBLEM} ${problemId} ${WHOLE}`;
        tags[key] ??= [{ category: 1 + (problemId % 20), modifiers: [], move: '', votes: {} }];
        (tags[key][0] as Tag).votes[id] = { value: 1, at: START };
        comments.add({
          userId: id,
          type: PROBLEM,
          target: `${problemId}`,
          part: `${WHOLE}`,
          text: 'A',
          private: false,
        });
        solvers.giveStars(passing(id), problemId, 4);
      }
      for (let i = 0; i < MISSED; i++) added.push(missed(user, tactics[(7 * user + i) % TACTICS] as Tactic, i));
      const coachId = id - (user % STUDENTS);
      if (coachId !== id) bonds[`${id} ${coachId}`] = { coachId, studentId: id, confirmed: true, contents: [] };
    });
  }
  const attempts = Array.from({ length: accountCount }, (_, user) => attemptsOf(user));
  for (let i = 0; i < ATTEMPTS; i += AT_ONCE) {
    // All users go through the year together.
    store.change(() => {
      for (const [user, own] of attempts.entries()) solvers.adopt(passing(user + 1), own.slice(i, i + AT_ONCE));
    });
  }
  for (let i = 0; i < GAMES; i++) {
    store.change(() => {
      for (let user = 0; user < accountCount; user += 2) {
        const record = game(user, user + 1, i);
        games[record.id] = record;
      }
    });
  }
  await store.close();
  writeFileSync(join(folder, 'service.older.sqlite'), ''); // otherwise the service would now make the copy of the day
  return sids;
}

/** The requests that the app sends to show a view of a user's own statistics. */
async function viewRequests(caller: Caller, username: string, view: string): Promise<object[]> {
  const { statsSpec } = (await caller.ask('get-stats-spec', { username })) as unknown as StatsSpecReply;
  const shown = statsSpec.currentViews.views.find(({ viewName }) => viewName === view)?.panels ?? [];
  return shown.flatMap(({ baseId, savedFilters }) => {
    const panel = statsSpec.availablePanels.find(({ panelId }) => panelId === baseId);
    if (!panel?.dataSource) return [];
    const filters = savedFilters ?? panel.filterConfig?.filters ?? [];
    const query = { dataSource: panel.dataSource, username };
    if (panel.panelName === 'DatatableStatsPanel') {
      return { startIndex: 0, count: 50, filterData: { ...query, filters } };
    }
    return { ...query, tmpOpts: { currentFilters: filters, settings: { values: { ...panel.settings?.values } } } };
  });
}

type Ask = (caller: Caller, username: string) => Promise<unknown>;

/** What users do. Requests in one row of the list follow each other. */
const REQUESTS: Record<string, Ask>[] = [
  { 'start of the app': (caller) => caller.post('/api/get_mobile_load_data') },
  {
    'problem handed out': async (caller) => {
      const { problemInfo } = await caller.ask('get-tactic', { problemId: -1, vo: false });
      problems.set(caller, problemInfo as ProblemRecord);
    },
    'answer marked': (caller) => {
      const { problem_id: problemId, n } = problems.get(caller) as ProblemRecord;
      return caller.ask('mark-tactic', { problemId, n, c: true, s: 1 });
    },
  },
  { 'history page': (caller) => caller.ask('get-problems-history', { startIndex: 0, count: 50 }) },
  ...VIEWS.map((view) => ({
    [`statistics: ${view}`]: async (caller: Caller, username: string) => {
      for (const request of await viewRequests(caller, username, view)) await caller.ask('get-stats-data', request);
    },
  })),
];
const problems = new Map<Caller, ProblemRecord>();

/** Compares a user with others. Resolves with the ms that another user had to wait meanwhile. */
async function longestWait([comparing, waiting]: Caller[], name: string): Promise<number> {
  const dataSource = { name, currentReturnedFields: [] };
  const filterData = { dataSource, username: nameOf(0), filters: [] };
  const tmpOpts = { benchMinRating: 1500, benchMaxRating: 1600 };
  let isDone = false;
  const comparison = comparing?.ask('get-stats-data', { startIndex: 0, count: 1, filterData, tmpOpts });
  void comparison?.finally(() => {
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
  const sids = await fillFolder(folder, accountCount);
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
  const callers = sids.map((sid) => new Caller(url, sid));
  for (const requests of REQUESTS) {
    const times = Object.keys(requests).map((): number[] => []);
    for (let round = 0; round < ROUNDS; round++) {
      for (const [i, request] of Object.values(requests).entries()) {
        const before = await ask('cpu');
        const end = performance.now() + ROUND_MS;
        let count = 0;
        while (count < callers.length && performance.now() < end) {
          await request(callers[count] as Caller, nameOf(count));
          count++;
        }
        times[i]?.push(((await ask('cpu')) - before) / count);
      }
    }
    for (const [i, name] of Object.keys(requests).entries()) results.set(name, middle(times[i] ?? []));
  }
  for (const name of ['problemAttempts', 'games']) {
    results.set(`longest wait while ${name} are compared`, await longestWait(callers, name));
  }
  results.set('memory at the end, in MB', await ask('heap'));
  for (const caller of callers) caller.leave();
  service.kill();
  await once(service, 'exit');
  rmSync(folder, { recursive: true });
  return results;
}

const middle = (times: number[]) => times.toSorted((a, b) => a - b)[times.length >> 1] ?? 0;

console.log(`With ${ACCOUNTS.join(' and ')} accounts of ${ATTEMPTS} attempts and ${GAMES} games each, in ms:\n`);
const results: Map<string, number>[] = [];
for (const count of ACCOUNTS) results.push(await measure(count));
const [few, many] = results as [Map<string, number>, Map<string, number>];
for (const [name, time] of few) {
  const more = many.get(name) ?? 0;
  const cells = [time.toFixed(2), more.toFixed(2), `× ${(more / time).toFixed(2)}`];
  console.log(name.padEnd(48) + cells.map((cell) => cell.padStart(12)).join(''));
}
console.log(`\nThe goal for requests is × ${GOAL}.`);
