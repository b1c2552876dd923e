/*
 * Starts the real service as a child process and checks from outside how it starts and ends. The
 * tests follow its output to learn when it is ready, then send signals or wait for its exit. Data
 * goes to temporary folders, which are removed afterwards together with any service still running.
 */
import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { existsSync, mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join, resolve } from 'node:path';
import { text } from 'node:stream/consumers';
import { setTimeout as sleep } from 'node:timers/promises';
import { expect, onTestFinished, test } from 'vitest';
import { WebSocket } from 'ws';

test('the service ends with the shell in which npm has started it, and keeps its data', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'service-'));
  // The shell starts the service in the background, prints its process id and waits. The arguments
  // after the script become `$0`, `$1` and `$2`, so paths need no quoting of their own.
  const start = '"$0" --import "$1" "$2" & echo $!; wait';
  const shell = spawn('sh', ['-c', start, process.execPath, import.meta.resolve('tsx'), resolve('service/main.ts')], {
    env: { ...process.env, PORT: '0', npm_lifecycle_event: 'start' },
    stdio: ['ignore', 'pipe', 'inherit'],
    cwd: folder,
  });
  // The id has to be read first, because the service writes to the same output later.
  const [id] = await once(shell.stdout, 'data');
  onTestFinished(() => {
    if (isRunning()) process.kill(Number(id));
    rmSync(folder, { recursive: true });
  });
  const isRunning = () => {
    try {
      // Signal 0 only asks whether the process exists, and `kill` throws if it doesn't.
      return process.kill(Number(id), 0);
    } catch {
      return false;
    }
  };
  expect(String((await once(shell.stdout, 'data'))[0])).toContain('Deriri is ready');
  // This signal goes to the shell alone, so the service has to notice by itself that the shell is
  // gone.
  shell.kill();
  await expect.poll(isRunning).toBe(false);
  expect(existsSync(join(folder, 'data/service.sqlite'))).toBe(true);
});

test('the service ends without a word while an import is going on', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'service-'));
  const args = ['--import', 'tsx', 'service/main.ts', '--data', folder];
  const service = spawn(process.execPath, args, { env: { ...process.env, PORT: '0' } });
  onTestFinished(() => {
    service.kill('SIGKILL');
    rmSync(folder, { recursive: true });
  });
  const errors = text(service.stderr);
  let output = '';
  // Output comes in pieces of any length. The space after the code shows that the link is
  // complete.
  while (!/code=\w+\s/.test(output)) output += (await once(service.stdout, 'data'))[0];
  const [link = ''] = /http\S+code=\w+/.exec(output) ?? [];
  // If the redirect were followed, the headers would be those of the next page, without the cookie
  // set here.
  const { headers } = await fetch(link, { redirect: 'manual' });
  const cookie = headers.get('set-cookie')?.split(';')[0] ?? '';
  const line = new WebSocket(new URL('/ws/', link.replace('http', 'ws')), { headers: { cookie } });
  await once(line, 'message');
  // Each number gives another position: its 16 binary digits stand for the squares of both pawn
  // rows, 0 for a pawn and 1 for an empty square. So 5 leaves two gaps among the black pawns,
  // `ppppp1p1`, and none among the white ones.
  const positions = Array.from({ length: 15_000 }, (_, i) => {
    const pawns = i.toString(2).padStart(16, '0').replaceAll('0', 'P');
    const position = `4k3/${pawns.slice(8).toLowerCase()}/8/8/8/8/${pawns.slice(0, 8)}/4K3 w - - 0 1`;
    return { position, moves: ['e1d1', 'e1f1'].map((lalg) => ({ lalg })) };
  });
  const data = { repertoireId: 1, positions };
  line.send(JSON.stringify({ eventName: 'ot-add-positions', data }));
  // The import needs time to begin, but must not be finished when the signal comes.
  await sleep(500);
  service.kill();
  // The text is complete only when the error output has closed, so this also waits for the service
  // to end.
  expect(await errors).toBe('');
});

test.each([
  // Strangers could cause faults. Behind a proxy, their requests come from this machine, too.
  ['--test --phone', {}, '--test lets everybody'],
  ['--test', { ORIGIN: 'https://chess.example' }, '--test lets everybody'],
  ['', { ORIGIN: 'chess.example' }, `ORIGIN can't be "chess.example"`],
  ['--phone', { npm_config_test: 'true' }, '--test lets everybody'],
  ['', { ENGINE: '/no/such/engine' }, `ENGINE can't be "/no/such/engine"`],
])('the service refuses to start with the options "%s" and %o', async (options, env, reason) => {
  // Splitting an empty string gives one empty option, which the filter removes.
  const args = ['--import', 'tsx', 'service/main.ts', ...options.split(' ').filter(Boolean)];
  const service = spawn(process.execPath, args, { env: { ...process.env, PORT: '0', ...env } });
  const output = text(service.stderr);
  const [status] = await once(service, 'exit');
  expect(status).toBe(1);
  expect(await output).toContain(reason);
});
