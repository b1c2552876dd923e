/*
 * Checks that stored data outlasts kills, full disks and damaged files, with whole services, with
 * bare databases and with processes that can be killed. Each test has a folder of its own. Most
 * tests of damage begin with `killedFolder`, where the record x is in the file and in its copy,
 * but y only in the log; which of them comes back shows what was read. They then change bytes, get
 * the message by `refusal` and carry it out by `follow`, so the wording of the messages is tested
 * as well.
 */
import { spawn } from 'node:child_process';
import { once } from 'node:events';
import {
  cpSync,
  mkdtempSync,
  readdirSync,
  readFileSync,
  renameSync,
  rmSync,
  statSync,
  utimesSync,
  writeFileSync,
} from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test, vi } from 'vitest';
import { DAY, HOUR } from '../../src/foundation/time/units.ts';
import { Player, playToMate } from '../../src/playing/xmpp/test-player.ts';
import { type Service, startService } from '../server.ts';
import { connect, post } from '../test-client.ts';
import { Database } from './database.ts';
import { type Row, Store } from './store.ts';

const PROBLEM = { problemId: -1, vo: false };
/**
 * Names the same target when the comment is added before the kill and when it is looked for
 * afterwards.
 */
const COMMENTS = { targetId: '7', subId: -1, targetType: 0 };

/**
 * Has to be called while a test runs, as the folder is removed when that test finishes.
 */
function dataFolder(): string {
  const folder = mkdtempSync(join(tmpdir(), 'database-'));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  return folder;
}

/** Starts a service in a process of its own, whose files can't grow beyond some megabytes. */
async function startElsewhere(folder: string) {
  // The import is relative, so the tests have to run from the root of the project. The program
  // prints one line of JSON when the service is ready, and the sign-ins are made beforehand
  // because `signIn` can't be called from another process.
  const program = `
    import { startService } from './service/server.ts';
    const service = await startService({ folder: ${JSON.stringify(folder)} });
    const people = { ann: await service.signIn('ann'), bob: await service.signIn('bob') };
    console.log(JSON.stringify({ url: service.url, people }));`;
  const node = [process.execPath, '--import', 'tsx', '--input-type=module', '--eval', program];
  // 4000 blocks of 512 bytes are about 2 MB. `exec` puts Node in the place of the shell; otherwise
  // the signal would kill the shell and leave the service running. The second "sh" only fills
  // `$0`, so that `"$@"` begins with Node.
  const child = spawn('sh', ['-c', 'ulimit -f 4000; exec "$@"', 'sh', ...node], {
    stdio: ['ignore', 'pipe', 'ignore'],
  });
  onTestFinished(() => void child.kill('SIGKILL'));
  const [line] = await once(child.stdout, 'data');
  const { url, people } = JSON.parse(String(line));
  // Has only the two members that the tests use, and knows only ann and bob.
  const service = { url, signIn: async (name: string) => people[name] } as Service;
  const kill = async () => {
    // SIGKILL can't be caught, so the service has no chance to finish its writing. Waiting for the
    // exit makes sure that it no longer holds the files when the next service opens them.
    child.kill('SIGKILL');
    await once(child, 'exit');
  };
  return { service, kill };
}

async function playGame(service: Service): Promise<void> {
  const [ann, bob] = [await Player.enter(service, 'ann'), await Player.enter(service, 'bob')];
  await playToMate(ann, bob);
  // The service is killed soon afterwards, and the players shouldn't react to the lost connection.
  for (const { comms } of [ann, bob]) comms.unsubscribeAll('xmppcomms:disconnected');
}

test('whatever a killed service has confirmed is there when it starts again; what it could not write was refused', async () => {
  const folder = dataFolder();
  const { service, kill } = await startElsewhere(folder);
  const socket = await connect(service, 'ann');
  const ask = <Reply>(name: string, data: object, from = socket) => from.sendPromise<Reply>(data, name);

  const { cookie } = await service.signIn('ann');
  // The picture is "GIF8" and as many hyphens as asked for, so its content tells later which one
  // it is.
  const sendPicture = (size: number) => {
    const imageDataUrl = `data:image/gif;base64,${btoa(`GIF8${'-'.repeat(size)}`)}`;
    return post(service, '/api/upload-image', { imageDataUrl }, cookie);
  };
  // 4 MB are beyond the limit for files. The upload has to be refused, and no part of it may stay
  // in the folder.
  expect(await sendPicture(4_000_000)).toMatchObject({ status: 500 });
  expect(readdirSync(join(folder, 'book-images'))).toEqual([]);
  const sent = await Promise.all([3, 5].map(sendPicture));
  expect(sent).toMatchObject([{ status: 200 }, { status: 200 }]);

  const { problemInfo } = await ask<{ problemInfo: { problem_id: number; n: number } }>('get-tactic', PROBLEM);
  const { problem_id: problemId, n } = problemInfo;
  const { rating } = await ask<{ rating: number }>('mark-tactic', { problemId, n, c: true, s: 1, af: 1 });
  await ask('add-comment', { ...COMMENTS, comment: 'Fine', replyId: 0 });
  const { repertoireId } = await ask<{ repertoireId: number }>('ot-create-repertoire', { name: 'Mine', colour: 'w' });
  await ask('ot-add-move', { repertoireId, fen: 'rnbqkbnr/pppppppp/8/8/8/8/PPPPPPPP/RNBQKBNR w KQkq -', lalg: 'e2e4' });
  await playGame(service);
  // Nothing is closed before this. Whatever is found below was on the disk when its request was
  // answered.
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
  // Only "third.new" was written, so the address without the ending must not be found. That two
  // files remain at the end shows that the start has removed it.
  const addresses = [...sent.map(({ data }) => data.imageUrl), '/book-images/third'];
  const pictures = await Promise.all(addresses.map((address) => fetch(again.url + address)));
  expect(pictures.map(({ status }) => status)).toEqual([200, 200, 404]);
  expect(await Promise.all(pictures.slice(0, 2).map((picture) => picture.text()))).toEqual(['GIF8---', 'GIF8-----']);
  expect(readdirSync(join(folder, 'book-images'))).toHaveLength(2);
});

test('a service copies its data each day, but not before anybody has used it', async () => {
  // `setTimeout` stays real, because `expect.poll` waits with it.
  vi.useFakeTimers({ toFake: ['Date', 'setInterval', 'clearInterval'] });
  onTestFinished(() => void vi.useRealTimers());
  const folder = dataFolder();
  // Gives the inode of the copy. A new copy has the same name as the last, but is another file,
  // and that is how the test tells them apart.
  const copies = () =>
    readdirSync(folder).flatMap((name) => (/older.sqlite$/.test(name) ? statSync(join(folder, name)).ino : []));
  // The folder is new here and nobody has written to it, so there must be no copy. The second
  // opening finds an existing database and has to make one.
  const first = new Database(folder);
  first.keepOlder();
  await first.close();
  expect(copies()).toEqual([]);
  const database = new Database(folder);
  database.keepOlder();
  await expect.poll(copies).toHaveLength(1);
  const [last] = copies();
  vi.advanceTimersByTime(DAY + HOUR);
  await expect.poll(copies).not.toEqual([last]);
  await database.close();
});

test('a file that somebody else has is named with what to do', async () => {
  const folder = dataFolder();
  const database = new Database(folder);
  expect(() => new Database(folder)).toThrow(`another process uses ${join(folder, 'service.sqlite')}. End it first.`);
  await database.close();
});

/** Opens a database that can't be used. Returns the message. */
function refusal(folder: string): string {
  try {
    new Database(folder);
  } catch (error) {
    return (error as Error).message;
  }
  // Stands after the `try`, so that its own `catch` can't return this as the message of a refusal.
  throw new Error('The database was opened.');
}

/** Does literally what a message says. */
function follow(message: string): void {
  // Takes the folder and both names out of the text. If the wording doesn't match, the names are
  // empty and renaming throws, which fails the test.
  const [, folder = '', ...names] =
    /, open the folder (.+), rename (.+) to (.+), and start again\./.exec(message) ?? [];
  const [from = '', to = ''] = names.map((name) => join(folder, name));
  renameSync(from, to);
}

/** A folder as a killed service leaves it. The log holds a record that the copy doesn't have. */
async function killedFolder(): Promise<string> {
  const [folder, killed] = [dataFolder(), dataFolder()];
  const database = new Database(folder);
  const store = new Store(database);
  // The text is longer than a page of 4096 bytes, so that there is a place where damage hits
  // nothing but text.
  store.change(() => Object.assign(store.records('names'), { x: { text: 'a'.repeat(10_000) } }));
  for (let hour = 0; hour < 2; hour++) database.keepOlder(); // new data are only copied after an hour
  await expect.poll(() => readdirSync(folder)).toContain('service.older.sqlite');
  store.change(() => Object.assign(store.records('names'), { y: {} }));
  // The database is still open, so the log is copied with what hasn't been moved to the file yet,
  // as after a kill.
  cpSync(folder, killed, { recursive: true });
  // Sets the time of the file to 1970. The message has to name today all the same, so the date
  // must come from within the copy.
  utimesSync(join(killed, 'service.older.sqlite'), 0, 0);
  await store.close();
  return killed;
}

const LOG = 'service.sqlite-wal';

/** Changes a letter in a page that the log doesn't have. */
function changeLetter(content: Buffer): Buffer {
  // Changes one byte within the text. The pages remain well formed, so only the sum of the record
  // can tell. `fill` works on the given buffer and returns it.
  const place = content.lastIndexOf('aaaa');
  return content.fill('b', place, place + 1);
}

test.each<[string, (content: Buffer, folder: string) => Buffer]>([
  [
    'a page is damaged',
    (content) => content.fill('?', content.lastIndexOf('aaaa') - 4096, content.lastIndexOf('aaaa')),
  ],
  ['a letter is damaged', changeLetter],
  [
    'the key of a record is damaged',
    (content, folder) => {
      rmSync(join(folder, LOG)); // it has a good copy of the key
      return content.fill('N', content.indexOf('names'), content.indexOf('names') + 1);
    },
  ],
  ['the end is missing', (content) => content.subarray(0, 8192)],
  ['the beginning is damaged', (content) => content.fill('?', 0, 100)],
  ['nothing is left', (content) => content.subarray(0, 0)],
])('when %s, the data come back by doing what the message says', async (_, damage) => {
  const folder = await killedFolder();
  const file = join(folder, 'service.sqlite');
  const damaged = damage(readFileSync(file), folder);
  writeFileSync(file, damaged);
  // The first refusal also moves the damaged file aside, so the second one finds no file and says
  // something else.
  expect(refusal(folder)).toContain(`${file} was damaged, and is in ${join(folder, 'damaged-')}`);
  // Whoever just starts again doesn't begin with an empty database.
  const message = refusal(folder);
  const today = new Date().toLocaleString('en-GB', { dateStyle: 'long' });
  expect(message).toContain(`${file} is missing.\nTo go on with its copy of ${today}`);
  follow(message);
  const store = new Store(new Database(folder));
  // Only x comes back: y was written after the copy was made.
  expect(Object.keys(store.records('names'))).toEqual(['x']);
  await store.close();
  const aside = readdirSync(folder).filter((name) => name.startsWith('damaged-'));
  expect(aside.map((name) => readdirSync(join(folder, name)).includes('service.sqlite'))).toEqual([true]);
});

/**
 * Runs a program in a process of its own, with a store for the folder. Its files can't grow beyond `limit`, in blocks of 512
 * bytes. Resolves with its output.
 */
async function runElsewhere(folder: string, program: string, limit = 'unlimited'): Promise<string> {
  const start = `
    import { Database } from './service/storage/database.ts';
    import { Store } from './service/storage/store.ts';
    const database = new Database(${JSON.stringify(folder)});
    const store = new Store(database);
    ${program}`;
  const node = [process.execPath, '--import', 'tsx', '--input-type=module', '--eval', start];
  const child = spawn('sh', ['-c', `ulimit -f ${limit}; exec "$@"`, 'sh', ...node]);
  const output: Buffer[] = [];
  for (const stream of [child.stdout, child.stderr]) stream.on('data', (some) => output.push(some));
  // "close" comes after both streams have ended, while "exit" could come before the last of the
  // output.
  await once(child, 'close');
  return Buffer.concat(output).toString();
}

test('what an older version has stored is sorted once, even after a full disk and a kill', async () => {
  const folder = dataFolder();
  const database = new Database(folder);
  // 50 such rows are over 22 MB. The limit of 20000 blocks below is about 10 MB, so sorting must
  // fail on the way.
  const text = '-'.repeat(450_000); // so that not all of them are sorted at a time
  const rows = Array.from({ length: 50 }, (_, i): Row => ['all', String(i), JSON.stringify({ i, owner: i % 3, text })]);
  // An even older version has stored a list in the same way.
  database.write([...rows, ['items of 0', '0', '{"i":-2}'], ['items of 0', '1', '{"i":-1}']]);
  await database.close();
  // `end` is the row at which the process kills itself. With -1 no row matches, and the sorting
  // goes through.
  const sort = `
    const counts = store.records('counts');
    store.takeOver('all', ({ i, owner, text }) => {
      if (i === end) process.kill(process.pid, 'SIGKILL');
      counts[owner] = { items: (counts[owner]?.items ?? 0) + 1 };
      store.list('items of ' + owner).push({ i, text });
    });`;
  const refused = await runElsewhere(folder, `const end = -1; ${sort}`, '20000');
  expect(refused).toMatch(/service\.sqlite can't be written \(.*\)\. Mend that, and start again\./);
  expect(await runElsewhere(folder, `const end = 47; ${sort}`)).toContain('The data of an older version');
  // The first run completes what the kill has interrupted. The second has to find nothing left to
  // do, or the counts would grow.
  for (let i = 0; i < 2; i++) await runElsewhere(folder, `const end = -1; ${sort}; await store.close();`);
  const store = new Store(new Database(folder));
  const sorted = [0, 1, 2].map((owner) => store.list<{ i: number }>(`items of ${owner}`).map(({ i }) => i));
  // The two items of the even older list have to stay in front of the sorted ones.
  expect(sorted[0]?.splice(0, 2)).toEqual([-2, -1]);
  expect(sorted).toEqual([0, 1, 2].map((owner) => rows.map((_, i) => i).filter((i) => i % 3 === owner)));
  // Rows 0 to 49 by their remainder: 17 have 0, 17 have 1 and 16 have 2. A row that was sorted
  // twice or lost would show here.
  expect(store.records('counts')).toEqual({ 0: { items: 17 }, 1: { items: 17 }, 2: { items: 16 } });
  expect(Object.keys(store.records('all'))).toEqual([]);
  await store.close();
});

test.each([
  ['read', "store.records('names');"],
  ['copied', ''],
])('a running service ends when damaged data is %s, and the next start says how to go on', async (_, program) => {
  const folder = await killedFolder();
  await new Store(new Database(folder)).close(); // only after a good end, letters aren't checked at the start
  const file = join(folder, 'service.sqlite');
  writeFileSync(file, changeLetter(readFileSync(file)));
  const older = readFileSync(join(folder, 'service.older.sqlite'));
  // The timer keeps the process alive long enough for the damage to be found. If it isn't, the
  // output is "still running" and the comparison fails.
  const run = `database.keepOlder(); ${program} setTimeout(() => console.log('still running'), 60_000);`;
  expect(await runElsewhere(folder, run)).toBe(`${file} is damaged. Start the service again.\n`);
  // The last good copy must not be replaced by one of the damaged data.
  expect(readFileSync(join(folder, 'service.older.sqlite'))).toEqual(older);
  expect(refusal(folder)).toContain(`${file} was damaged, and is in ${join(folder, 'damaged-')}`);
});

test('a copy that is damaged, too, is not offered, and nothing is begun in its place', async () => {
  const folder = await killedFolder();
  for (const name of ['service.sqlite', 'service.older.sqlite']) {
    writeFileSync(join(folder, name), changeLetter(readFileSync(join(folder, name))));
  }
  // The second time, the damaged file has already been moved away. Even then the folder must not
  // be taken for a new one.
  for (let i = 0; i < 2; i++) {
    expect(refusal(folder)).toMatch(/There is no good copy of it\.\nTo begin anew, name another folder by --data\.$/);
  }
});

test.each(['book-images', LOG])('a folder in which only %s is left is not taken for a new one', (name) => {
  const folder = dataFolder();
  writeFileSync(join(folder, name), '');
  // The first refusal must not change the folder in such a way that the next start begins with an
  // empty database.
  for (let i = 0; i < 2; i++) expect(refusal(folder)).toContain('There is no good copy of it.');
});

test.each<[string, string[], boolean, (content: Buffer) => Buffer]>([
  ['a log', ['x', 'y'], false, (content) => content],
  // As if the service had been killed while it was writing the last page.
  ['a log with an unfinished change', ['x'], false, (content) => content.fill(0, content.length - 4096)],
  ['a damaged log', ['x'], true, (content) => content.fill('?', 100, 101)],
])('of %s, %s can be read, and that it was damaged is reported: %s', async (_, names, isReported, change) => {
  const logged = vi.spyOn(console, 'error').mockReturnValue();
  onTestFinished(() => logged.mockRestore());
  const folder = await killedFolder();
  const log = join(folder, LOG);
  // y is only in the log, so it is lost when the end of the log is unreadable. x is in the
  // database file and has to survive in each case.
  writeFileSync(log, change(readFileSync(log)));
  const store = new Store(new Database(folder));
  expect(Object.keys(store.records('names'))).toEqual(names);
  // SQLite leaves out what it can't read, without an error.
  expect(logged.mock.calls.join()).toBe(
    isReported ? `${log} was damaged. The last hour before the service ended may be lost.` : '',
  );
  await store.close();
});

test('the log is emptied each hour, and goes on to take changes', async () => {
  // The date stays real; only the hourly work is driven by the test.
  vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval'] });
  onTestFinished(() => void vi.useRealTimers());
  const folder = dataFolder();
  const database = new Database(folder);
  const logSize = () => statSync(join(folder, LOG)).size;
  database.keepOlder();
  expect(logSize()).toBe(0);
  for (const key of ['a', 'b']) {
    database.write([['names', key, '1']]);
    // Waits until the change is written, so that the log has a size to compare.
    await database.sync();
    expect(logSize()).toBeGreaterThan(0);
    // The second round shows that the log still takes changes after it has been emptied, and the
    // count of records at the end that emptying has lost none.
    vi.advanceTimersByTime(HOUR);
    expect(logSize()).toBe(0);
  }
  expect([...database.read('names')]).toHaveLength(2);
  await database.close();
});
