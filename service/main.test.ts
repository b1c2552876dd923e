import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { text } from 'node:stream/consumers';
import { expect, onTestFinished, test } from 'vitest';

test('the service ends with the shell in which npm has started it', async () => {
  const start = '"$0" --import tsx service/main.ts & echo $!; wait';
  const shell = spawn('sh', ['-c', start, process.execPath], {
    env: { ...process.env, PORT: '0', npm_lifecycle_event: 'start' },
    stdio: ['ignore', 'pipe', 'inherit'],
  });
  const [id] = await once(shell.stdout, 'data');
  onTestFinished(() => {
    if (isRunning()) process.kill(Number(id));
  });
  const isRunning = () => {
    try {
      return process.kill(Number(id), 0);
    } catch {
      return false;
    }
  };
  expect(String((await once(shell.stdout, 'data'))[0])).toContain('Deriri is ready');
  shell.kill();
  await expect.poll(isRunning, { timeout: 10_000 }).toBe(false);
}, 30_000);

test.each([
  // Strangers could cause faults. Behind a proxy, their requests come from this machine, too.
  ['--test --phone', {}, '--test lets everybody'],
  ['--test', { ORIGIN: 'https://chess.example' }, '--test lets everybody'],
  ['', { ORIGIN: 'chess.example' }, `ORIGIN can't be "chess.example"`],
  ['--phone', { npm_config_test: 'true' }, '--test lets everybody'],
  ['', { ENGINE: '/no/such/engine' }, `ENGINE can't be "/no/such/engine"`],
])(
  'the service refuses to start with the options "%s" and %o',
  async (options, env, reason) => {
    const args = ['--import', 'tsx', 'service/main.ts', ...options.split(' ').filter(Boolean)];
    const service = spawn(process.execPath, args, { env: { ...process.env, PORT: '0', ...env } });
    const output = text(service.stderr);
    const [status] = await once(service, 'exit');
    expect(status).toBe(1);
    expect(await output).toContain(reason);
  },
  30_000,
);
