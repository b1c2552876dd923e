// Fills a data folder for the service: npx tsx tools/fill-folder.ts FOLDER USERS ATTEMPTS
import { setImmediate as nextTurn } from 'node:timers/promises';
import { passing } from '../service/accounts/sessions.ts';
import { CommentRecords } from '../service/comments/comment-records.ts';
import { Faults } from '../service/faults.ts';
import { startFeatures } from '../service/features.ts';
import { play } from '../service/input/positions.ts';
import { Connections } from '../service/net/connections.ts';
import { toProblem } from '../service/problems/own-games.ts';
import { BLITZ, ENDGAME, PRACTICE, STANDARD, TACTIC } from '../service/problems/problem-sets.ts';
import type { Attempt, Solvers } from '../service/problems/solvers.ts';
import type { Tactic } from '../service/problems/tactic.ts';
import type { Bond } from '../service/settings/coaching-news.ts';
import { Database } from '../service/storage/database.ts';
import { Store } from '../service/storage/store.ts';
import type { Tag } from '../service/tags/tags.ts';
import type { GameRecord } from '../service/xmpp/games/game.ts';
import { BoardState, INITIAL_FEN } from '../src/chess/board-state.ts';
import { HOUR } from '../src/foundation/time/units.ts';
import { quickGame } from './bench-app.ts';
import { nameOf } from './many-accounts.ts';
import { randomFrom } from './random.ts';

/** How many problems of each kind are tried. */
const PROBLEMS = 1000;
/** The ids of endgames begin after this one. */
const FIRST_ENDGAME = 100_000;
const GAMES = 200;
/** How many problems each user has tagged, commented on, and given stars. */
const REMARKS = 20;
/** How many problems come from what each user has missed in online games. */
const MISSED = 50;
/** How many students a coach has. */
const STUDENTS = 19;
const NOW = Date.now();
const MOVES = quickGame(60).map((move) => move.toLALG());
const END = new BoardState(INITIAL_FEN);
for (const move of MOVES) play(END, move);
const LAST_POSITION = END.toFen();
/** Shared by all games. With moves of its own for each, the store would take minutes. */
const PLAYED = MOVES.map((mv) => ({ mv, thinkTime: 4, timeRemaining: 200 }));

/** Each solver has their own rating, which changes a little with each problem. */
function attemptsOf(user: number, count: number): Attempt[] {
  const random = randomFrom(user);
  const strength = 1000 + 1000 * random();
  return Array.from({ length: count }, (_, i) => {
    const isEndgame = i % 2 === 0;
    const problem = 1 + Math.floor(PROBLEMS * random());
    const correct = random() < 0.7;
    const hasWrongMove = !correct && !isEndgame;
    return {
      n: i + 1,
      ...(isEndgame
        ? { type: ENDGAME, setId: PRACTICE, problemId: FIRST_ENDGAME + problem }
        : { type: TACTIC, setId: i % 3 ? STANDARD : BLITZ, problemId: problem }),
      ...{ at: Math.round(NOW - (count - i - random()) * HOUR), correct, abandoned: false },
      ...{ seconds: Math.ceil(90 * random()), secondsAfterFirstMove: 3, averageSeconds: 30 },
      ...{ rating: Math.round(strength + 100 * Math.sin(user + i / 50)), change: (i % 9) - 4 },
      ...{ problemRating: 1000 + Math.floor(1000 * random()), problemChange: 0 },
      wrongMove: hasWrongMove ? (['e2e4|e4', 'd2d4|d4', 'g1f3|Nf3'][problem % 3] as string) : '',
      wrongMoveNumber: hasWrongMove ? 1 : null,
    };
  });
}

/** Tags, comments and stars for problems. */
function addRemarks(store: Store, solvers: Solvers, userCount: number): void {
  const comments = new CommentRecords(store);
  const tags = store.records<Tag[]>('tags');
  const random = randomFrom(0);
  for (let userId = 1; userId <= userCount; userId++) {
    store.change(() => {
      for (let i = 0; i < REMARKS; i++) {
        const problemId = 1 + Math.floor(PROBLEMS * random());
        const key = `0 ${problemId} -1`; // the whole problem
        tags[key] ??= [{ category: 1 + (problemId % 20), modifiers: [], move: '', votes: {} }];
        (tags[key][0] as Tag).votes[userId] = { value: 1, at: NOW };
        comments.add({ userId, type: 0, target: `${problemId}`, part: '-1', text: 'A', private: false });
        solvers.giveStars(passing(userId), problemId, 4);
      }
    });
  }
}

/** The problems that a player gets for missing something at each move of an online game. */
function missedBy(player: string): Tactic[] {
  const about = { player, white: player, black: 'other', date: '2026.01.01', event: 'Online game', result: 'b' };
  const game = { ...about, opening: '', eco: '', moves: MOVES.join(' '), missed: [] };
  return Array.from({ length: MISSED }, (_, i) => {
    const best = { isMate: false, score: 300, line: MOVES.slice(i + 1, i + 4).join(' ') };
    return toProblem({ gameId: 1, game, ply: i + 1, rating: 1500, best, played: best });
  });
}

/** A game against the next user. */
function game(user: number, i: number): GameRecord {
  const random = randomFrom(1000 * user + i);
  return {
    ...{ id: `game-${i}-${user}`, white: nameOf(user), black: nameOf(user + 1), rated: true },
    ...{ ratings: { white: 1500 + (user % 300), black: 1501 + (user % 300) }, ratingDelta: { white: 5, black: -5 } },
    ...{ initTime: 300, perMoveTime: 3, maxTime: 0, times: { white: 9, black: 9 } },
    ...{ moves: PLAYED, position: LAST_POSITION, ply: MOVES.length },
    outcome: { type: 'won', side: random() < 0.5 ? 'white' : 'black', reason: 'resigned' },
    finishTime: Math.round((NOW - (GAMES - i - random()) * 10 * HOUR) / 1000),
  };
}

const [folder = ''] = process.argv.slice(2);
const [userCount = 0, attemptCount = 0] = process.argv.slice(3).map(Number);
const store = new Store(new Database(folder));
const ground = { store, faults: new Faults(), connections: new Connections(), url: () => '' };
const { accounts, sessions, solvers, tactics, finishedGames, playing, engines } = startFeatures({}, ground);
const bonds = store.records<Bond>('students');
const sids: string[] = [];
// One user after the other, because the store doesn't keep the results of all of them in memory.
for (let user = 0; user < userCount; user++) {
  store.change(() => {
    const [username, email] = [nameOf(user), `${nameOf(user)}@example.test`];
    const { id } = accounts.add({ username, email, password: '', verified: true, preferences: {} });
    const coachId = id - (user % (STUDENTS + 1));
    if (coachId !== id) bonds[`${id} ${coachId}`] = { coachId, studentId: id, confirmed: true, contents: [] };
    for (const problem of missedBy(username)) tactics.add(problem);
    solvers.adopt(passing(id), attemptsOf(user, attemptCount));
    sids.push(sessions.start(id).sid);
  });
  await nextTurn(); // now the store can forget what was used
}
for (let user = 0; user < userCount; user += 2) {
  store.change(() => {
    for (let i = 0; i < GAMES; i++) finishedGames.add(game(user, i));
  });
  await nextTurn();
}
addRemarks(store, solvers, userCount);
playing.close();
engines.close();
await store.close();
process.send?.(sids);
