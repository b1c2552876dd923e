import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { mkdtempSync, readdirSync, readFileSync, rmSync, statSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test, vi } from 'vitest';
import { DAY, HOUR } from '../../src/foundation/time/units.ts';
import { Player, playToMate } from '../../src/playing/xmpp/test-player.ts';
import { type Service, startService } from '../server.ts';
import { Store } from '../store.ts';
import { connect, post } from '../test-client.ts';
import { Database } from './database.ts';

const PROBLEM = { problemId: -1, vo: false };
const COMMENTS = { targetId: '7', subId: -1, targetType: 0 };

function dataFolder(): string {
  const folder = mkdtempSync(join(tmpdir(), 'database-'));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  return folder;
}

/** Starts a service in a process of its own, whose files can't grow beyond some megabytes. */
async function startElsewhere(folder: string) {
  const program = `
    import { startService } from './service/server.ts';
    const service = await startService({ folder: ${JSON.stringify(folder)} });
    const people = { ann: await service.signIn('ann'), bob: await service.signIn('bob') };
    console.log(JSON.stringify({ url: service.url, people }));`;
  const node = [process.execPath, '--import', 'tsx', '--input-type=module', '--eval', program];
  const child = spawn('sh', ['-c', 'ulimit -f 4000; exec "$@"', 'sh', ...node], {
    stdio: ['ignore', 'pipe', 'ignore'],
  });
  onTestFinished(() => void child.kill('SIGKILL'));
  const [line] = await once(child.stdout, 'data');
  const { url, people } = JSON.parse(String(line));
  const service = { url, signIn: async (name: string) => people[name] } as Service;
  const kill = async () => {
    child.kill('SIGKILL');
    await once(child, 'exit');
  };
  return { service, kill };
}

async function playGame(service: Service): Promise<void> {
  const [ann, bob] = [await Player.enter(service, 'ann'), await Player.enter(service, 'bob')];
  await playToMate(ann, bob);
  for (const { comms } of [ann, bob]) comms.unsubscribeAll('xmppcomms:disconnected');
}

test('whatever a killed service has confirmed is there when it starts again; what it could not write was refused', async () => {
  const folder = dataFolder();
  const { service, kill } = await startElsewhere(folder);
  const socket = await connect(service, 'ann');
  const ask = <Reply>(name: string, data: object, from = socket) => from.sendPromise<Reply>(data, name);

  const { cookie } = await service.signIn('ann');
  const sendPicture = (size: number) => {
    const imageDataUrl = `data:image/gif;base64,${btoa(`GIF8${'-'.repeat(size)}`)}`;
    return post(service, '/api/upload-image', { imageDataUrl }, cookie);
  };
  expect(await sendPicture(4_000_000)).toMatchObject({ status: 500 });
  expect(readdirSync(join(folder, 'book-images'))).toEqual([]);
  expect(await Promise.all([3, 5].map(sendPicture))).toMatchObject([{ status: 200 }, { status: 200 }]);

  const { problemInfo } = await ask<{ problemInfo: { problem_id: number; n: number } }>('get-tactic', PROBLEM);
  const { problem_id: problemId, n } = problemInfo;
  const { rating } = await ask<{ rating: number }>('mark-tactic', { problemId, n, c: true, s: 1, af: 1 });
  await ask('add-comment', { ...COMMENTS, comment: 'Fine', replyId: 0 });
  const { repertoireId } = await ask<{ repertoireId: number }>('ot-create-repertoire', { name: 'Mine', colour: 'w' });
  await ask('ot-add-move', { repertoireId, fen: 'rnbqkbnr/pppppppp/8/8/8/8/PPPPPPPP/RNBQKBNR w KQkq -', lalg: 'e2e4' });
  await playGame(service);
  await kill();
  socket.close();
  // As if the service had been killed while it was writing a third picture.
  writeFileSync(join(folder, 'book-images', 'third.new'), 'GIF8');

  const again = await startService({ folder });
  const later = await connect(again, 'ann');
  onTestFinished(async () => {
    later.close();
    await again.close();
  });
  const { history } = await ask<{ history: { rating_change: number }[] }>('get-problem-history', { problemId }, later);
  expect(history).toHaveLength(1);
  expect(rating).toBeGreaterThan(1500);
  expect(await ask('get-comments', COMMENTS, later)).toMatchObject({ comments: [{ comment: 'Fine' }] });
  const containers = await ask('ot-get-repertoire-containers', {}, later);
  expect(containers).toMatchObject({ repertoires: [{ positions: [{ moves: [{ lalg: 'e2e4' }] }] }] });
  const filters = [
    ['player1Username', '=', 'ann'],
    ['player2Username', '=', 'bob'],
  ];
  const { result } = await ask<{ result: { games: object[] } }>('get-games', { number: 9, filters }, later);
  expect(result.games).toMatchObject([{ result: 'b', result_type: 'checkmate' }]);
  const pictures = await Promise.all([1, 2, 3].map((id) => fetch(`${again.url}/book-images/${id}`)));
  expect(pictures.map(({ status }) => status)).toEqual([200, 200, 404]);
  expect(await Promise.all(pictures.slice(0, 2).map((picture) => picture.text()))).toEqual(['GIF8---', 'GIF8-----']);
  expect(readdirSync(join(folder, 'book-images'))).toHaveLength(2);
});

test('a service that runs for weeks keeps a copy of its data that is a day old', async () => {
  vi.useFakeTimers({ toFake: ['Date', 'setInterval', 'clearInterval'] });
  onTestFinished(() => void vi.useRealTimers());
  const folder = dataFolder();
  const database = new Database(folder);
  const copies = () =>
    readdirSync(folder).flatMap((name) => (/older.sqlite$/.test(name) ? statSync(join(folder, name)).ino : []));
  database.keepOlder();
  await expect.poll(copies).toHaveLength(1);
  const [first] = copies();
  vi.advanceTimersByTime(DAY + HOUR);
  await expect.poll(copies).not.toEqual([first]);
  await database.close();
});

test('a file that somebody else has is named with what to do', async () => {
  const folder = dataFolder();
  const database = new Database(folder);
  expect(() => new Database(folder)).toThrow(`Another process uses ${join(folder, 'service.sqlite')}. End it first.`);
  await database.close();
});

test.each([
  ['a page', (content: Buffer) => content.fill('?', 4096, 8192)],
  ['a letter of a text', (content: Buffer) => content.fill('b', content.indexOf('aaaa'), content.indexOf('aaaa') + 1)],
  [
    'the key by which a record is found',
    (content: Buffer) => content.fill('N', content.indexOf('names'), content.indexOf('names') + 1),
  ],
  ['the end', (content: Buffer) => content.subarray(0, 8192)],
])('a file in which %s is damaged is named with what to do', async (_, damage) => {
  const folder = dataFolder();
  const store = new Store(new Database(folder));
  store.records('names').x = { text: 'a'.repeat(10_000) };
  await store.close();
  const file = join(folder, 'service.sqlite');
  writeFileSync(file, damage(readFileSync(file)));
  expect(() => new Store(new Database(folder)).records('names')).toThrow('service.sqlite is damaged: move it away');
});
