import { request } from 'node:http';
import type { Duplex } from 'node:stream';
import { setTimeout as sleep } from 'node:timers/promises';
import { INITIAL_FEN } from '../../src/chess/board-state.ts';
import type { ImportedMove } from '../../src/openings/model/records.ts';
import type { ProblemRecord } from '../../src/problems/records.ts';
import { Caller } from './caller.ts';
import { PASSWORD, PLAYER } from './people.ts';

const MB = 1_000_000;
const SMALL_GAME = '1. e4 e5 2. Nf3 Nc6 ';
const PNG = Buffer.from('\x89PNG\r\n', 'latin1').toString('base64');

/** What each attacker does, over and over. To add an attack, give it a name here. "guests:" has no accounts. */
export const ATTACKS: Record<string, (caller: Caller) => Promise<unknown>> = {
  'nothing, to compare': () => sleep(100),
  'PGN: variations': (caller) => importPgn(caller, `1. e4 ${fill(9 * MB, '(1. d4 d5 (1... Nf6 2. c4)) ')}`),
  'PGN: variations in variations': (caller) => importPgn(caller, `1. e4 ${nest(9 * MB, '(1. d4 ', ')')}`),
  'PGN: a long game': (caller) => importPgn(caller, fill(9 * MB, '1. Nf3 Nf6 2. Ng1 Ng8 ')),
  'PGN: a long comment': (caller) => importPgn(caller, `1. e4 {${fill(9 * MB, 'good [%cal Ge2e4] ')}} *`),
  'PGN: tags': (caller) => importPgn(caller, `${fill(9 * MB, '[Event "x"]\n[Round "1"]\n')}\n1. e4 *`),
  'PGN: many games': (caller) => importPgn(caller, fill(9 * MB, `[Event "x"]\n\n${SMALL_GAME} *\n\n`)),
  'messages of 12 MB': (caller) => caller.ask('get-comments', { targetType: 0, targetId: fill(12 * MB, 'x') }),
  'lists of 12 MB': (caller) => caller.ask('get-opening-from-moves', { moves: fill(3 * MB, 'x').split('') }),
  'nested JSON': async (caller) => caller.say(await caller.connect(), nest(12 * MB, '[', ']')),
  'long messages that end at once': async (caller) => {
    const ends = await Promise.all(Array.from({ length: 6 }, () => beginMessage(caller)));
    await sleep(1000 - (Date.now() % 1000)); // until the next full second, which is the same for all callers
    for (const end of ends) end();
  },
  'small messages by the thousand': (caller) => atOnce(1000, () => caller.ask('get-preferences')),
  'questions without reading': async (caller) => {
    const line = await caller.connect();
    line.pause();
    const question = JSON.stringify({ eventName: 'get-stats-spec', data: { username: 'demo' } });
    await atOnce(1000, async () => caller.say(line, question));
  },
  'connections by the hundred': (caller) => atOnce(100, () => caller.connect()),
  'guests: pages on many lines': (caller) => atOnce(300, () => caller.load('/')),
  'half a request': (caller) => atOnce(100, () => beginRequest(caller, '/api/login', '{')),
  'unfinished uploads': (caller) => atOnce(10, () => beginRequest(caller, '/api/upload-image', fill(12 * MB, 'x'))),
  'guests: unfinished uploads': (caller) =>
    atOnce(10, () => beginRequest(caller, '/api/upload-image', fill(12 * MB, 'x'))),
  'invalid registrations': (caller) =>
    atOnce(60, () => caller.post('/api/r4512', { username: '?', password: 'x', email: 'x' })),
  'wrong passwords': (caller) => caller.post('/api/login', { ...PLAYER, password: 'wrong' }),
  'guests: right passwords': (caller) =>
    atOnce(10, (i) => caller.post('/api/login', { username: `foe${i}`, password: PASSWORD })),
  'password resets': (caller) => caller.post('/api/send_password_reset', PLAYER),
  comments: (caller) =>
    atOnce(50, (i) => caller.ask('add-comment', { targetType: 0, targetId: i, comment: fill(20_000, 'x') })),
  'notes that are hard to merge': (caller) =>
    atOnce(4, (i) => {
      const game = { targetType: 6, targetId: 'g1', subId: -1, addId: `${caller.calls} ${i}`, pageId: `${i}` };
      const [base, comment] = [fill(20_000, 'abcd'), fill(20_000, i % 2 ? 'acbd' : 'dbca')];
      return caller.ask('add-comment', { ...game, base, comment });
    }),
  pictures: (caller) =>
    caller.post('/api/upload-image', { imageDataUrl: `data:image/png;base64,${PNG}${fill(9 * MB, 'AAAA')}` }),
  books: (caller) =>
    atOnce(10, () => caller.ask('create-book', { title: 'x', pgn: fill(50_000, `${SMALL_GAME}*\n\n`) })),
  statistics: (caller) =>
    atOnce(10, () => {
      const dataSource = { name: 'problemAttempts', currentReturnedFields: [] };
      return caller.ask('get-stats-data', { count: 50, filterData: { dataSource, username: 'demo', filters: [] } });
    }),
  'openings: import': (caller) => importMoves(caller, 'b1c3'),
  'openings: verdicts of 9 MB': async (caller) => {
    const { repertoireId } = await caller.ask('ot-create-repertoire', { name: `${caller.calls}`, colour: 'w' });
    const moves = [{ lalg: 'b1c3', eval: fill(9 * MB, 'x') }];
    await atOnce(20, (i) =>
      caller.ask('ot-add-positions', { repertoireId, positions: [{ position: somePosition(i), moves }] }),
    );
  },
  'openings: switching moves': async (caller) => {
    const all = await importMoves(caller, 'b1c3', 'b1a3', 'g1f3', 'g1h3');
    for (const disable of [true, false]) await caller.ask('ot-disable-enable-moves', { ...all, disable });
    await caller.ask('ot-remove-moves', all);
  },
  'books: steps': async (caller) => {
    const paragraphs = Array.from({ length: 50_000 }, () => ({ type: 'paragraph' }));
    const chapter = { type: 'chapter', content: [{ type: 'chapter_title' }, ...paragraphs] };
    const doc = { type: 'doc', content: [{ type: 'book', content: [chapter] }] };
    const { docId } = await caller.ask('create-book', { title: 'x', doc });
    const line = await caller.connect();
    const slice = { content: [{ type: 'text', text: 'x' }] };
    const steps = Array.from({ length: 1000 }, () => ({ stepType: 'replace', from: 100_001, to: 100_001, slice }));
    for (const version of [1, 1001, 2001]) {
      caller.say(line, JSON.stringify({ eventName: 'collab-steps-to-server', data: { docId, version, steps } }));
    }
    await caller.ask('edit-book-from-id', { docId });
  },
  'books: readers of many copies': async (caller) => {
    const paragraph = { type: 'paragraph', content: [{ type: 'text', text: fill(4 * MB, 'x') }] };
    const chapter = { type: 'chapter', content: [{ type: 'chapter_title' }, paragraph] };
    const doc = { type: 'doc', content: [{ type: 'book', content: [chapter] }] };
    const { docId: bookId } = await caller.ask('create-book', { title: 'x', doc });
    const question = JSON.stringify({ eventName: 'read-book-from-id', data: { bookId } });
    await atOnce(30, async () => {
      const line = await caller.connect();
      line.pause();
      for (let i = 0; i < 20; i++) caller.say(line, question);
    });
  },
  'guests: problem results': (caller) =>
    atOnce(30, async () => {
      const guest = new Caller(caller.url);
      await guest.post('/api/get_mobile_load_data');
      for (let i = 0; i < 20; i++) {
        const { problemInfo } = await guest.ask('get-tactic', { problemId: -1 });
        const { problem_id: problemId, n } = problemInfo as ProblemRecord;
        await guest.ask('mark-tactic', { problemId, n, c: false, s: 1, wm: 'a1a2|Ra2', wmn: 1 });
        caller.calls += 2;
      }
      guest.leave();
    }),
  'guests: statistics': (caller) =>
    atOnce(30, async () => {
      const dataSource = { name: 'problemAttempts', currentReturnedFields: [] };
      const data = { start: 0, count: 50, filterData: { dataSource, username: 'demo', filters: [] } };
      caller.say(await caller.connect(), JSON.stringify({ eventName: 'get-stats-data', data }));
    }),
  explorer: (caller) =>
    atOnce(10, (i) =>
      caller.ask('get-opening-explorer-data', { filterData: { fen: INITIAL_FEN, userGames: i % 2 > 0 } }),
    ),
  'online play: long stanzas': async (caller) => {
    const line = await caller.connect('/xmpp/');
    const names = Array.from({ length: 1100 }, (_, i) => `xmlns:a${i}="b"`).join(' ');
    await atOnce(50, async () => caller.say(line, `<message ${names}>${'<a/>'.repeat(190)}</message>`));
  },
  'online play: more than is handled': (caller) =>
    atOnce(90, async () => {
      const line = await caller.connect('/xmpp/');
      await atOnce(100, async () => caller.say(line, `<open>${fill(19_000, 'x')}</open>`));
    }),
  'engines: games with more than moves': async (caller) => {
    const records = Array.from({ length: 90_000 }, () => ({}));
    const command = JSON.stringify({
      cmd: 'analyse-game',
      moves: fill(400, 'g1f3 g8f6 f3g1 f6g8 ').trim().split(' '),
      records,
    });
    await atOnce(50, async () => {
      const line = await caller.connect();
      caller.say(line, JSON.stringify({ cmd: 'auth', sessionType: 'new', sessionId: caller.sid }));
      await atOnce(90, async () => caller.say(line, command));
    });
    await sleep(200);
  },
  engines: async (caller) => {
    const line = await caller.connect();
    caller.say(line, JSON.stringify({ cmd: 'auth', sessionType: 'new', sessionId: caller.sid }));
    const moves = fill(2400, 'g1f3 g8f6 f3g1 f6g8 ').trim().split(' ');
    await atOnce(100, async () => caller.say(line, JSON.stringify({ cmd: 'analyse-game', moves })));
    await sleep(200);
  },
  'guests: long searches': async (caller) => {
    if (!caller.sid) await caller.post('/api/get_mobile_load_data');
    await atOnce(4, async () => {
      const line = await caller.connect();
      caller.say(line, JSON.stringify({ cmd: 'auth', sessionType: 'new', sessionId: caller.sid }));
      caller.say(line, JSON.stringify({ cmd: 'bestmove', id: 1, fen: INITIAL_FEN, movetime: 120 }));
    });
    await sleep(60_000);
  },
};

/** Repeats a text up to a size in characters. */
function fill(size: number, text: string): string {
  return text.repeat(size / text.length);
}

function nest(size: number, open: string, close: string): string {
  const levels = size / (open.length + close.length);
  return open.repeat(levels) + close.repeat(levels);
}

/** Adds the same moves to 20,000 positions of a new repertoire. */
async function importMoves(caller: Caller, ...lalgs: string[]): Promise<{ repertoireId: unknown; moveIds: number[] }> {
  const { repertoireId } = await caller.ask('ot-create-repertoire', { name: `${caller.calls}`, colour: 'w' });
  const moves = lalgs.map((lalg) => ({ lalg }));
  const positions = Array.from({ length: 20_000 }, (_, i) => ({ position: somePosition(i), moves }));
  const reply = await caller.ask('ot-add-positions', { repertoireId, positions });
  return { repertoireId, moveIds: (reply.moves as ImportedMove[]).map(({ moveId }) => moveId) };
}

/** Makes all requests without waiting for the replies in between. */
function atOnce(count: number, ask: (i: number) => Promise<unknown>): Promise<unknown> {
  return Promise.allSettled(Array.from({ length: count }, (_, i) => ask(i)));
}

/** Sends a PGN with every message that makes a book of it. */
async function importPgn(caller: Caller, pgn: string): Promise<void> {
  const { docId } = await caller.ask('create-book', { title: 'x', pgn: SMALL_GAME });
  for (const name of ['insert-pgn-fragment', 'reimport-book', 'create-book']) await caller.ask(name, { docId, pgn });
}

/** Sends a request except for the last byte of its body. */
async function beginRequest(caller: Caller, path: string, body: string): Promise<void> {
  const { url, headers } = caller;
  caller.calls++;
  const length = { 'content-type': 'application/json', 'content-length': body.length + 1 };
  const post = request(new URL(path, url), { method: 'POST', headers: { ...headers, ...length } });
  await new Promise((sent) => post.on('error', sent).write(body, sent));
}

/** Sends a message of 4 MB except for its last byte. Resolves with the function that sends this byte. */
async function beginMessage(caller: Caller): Promise<() => void> {
  const socket: Duplex = Reflect.get(await caller.connect(), '_socket');
  const [length, mask] = [Buffer.from([0, 0, 0, 0, 0, 0x40, 0, 0]), Buffer.from('mask')];
  socket.write(Buffer.concat([Buffer.from([0x81, 0xff]), length, mask, Buffer.alloc(0x40_0000 - 1)]));
  return () => socket.write('x');
}

/** One of 65,536 positions. */
function somePosition(number: number): string {
  const pawns = number.toString(2).padStart(16, '0').replaceAll('0', 'P');
  return `rnbqkbnr/${pawns.slice(8).toLowerCase()}/8/8/8/8/${pawns.slice(0, 8)}/RNBQKBNR w - - 0 1`;
}
