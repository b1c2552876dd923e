import { once } from 'node:events';
import { type AddressInfo, connect, createServer } from 'node:net';
import { Transform } from 'node:stream';
import { setTimeout as sleep } from 'node:timers/promises';

/**
 * Lets a browser reach a local service over a connection of `speed` Mbit/s. Start the browser with the argument in the
 * result. Browsers themselves can only slow down data that are already unpacked.
 */
export async function slowLine(url: string, speed: number): Promise<{ argument: string; close(): void }> {
  const { port } = new URL(url);
  /** The time at which all data so far will have passed. */
  let free = 0;
  const server = createServer((phone) => {
    const service = connect(Number(port), '127.0.0.1');
    const line = new Transform({
      async transform(part: Buffer, _, done) {
        free = Math.max(free, performance.now()) + (part.length * 8) / (speed * 1000);
        await sleep(free - performance.now());
        done(null, part);
      },
    });
    phone.on('error', () => service.destroy()).pipe(service);
    service
      .on('error', () => phone.destroy())
      .pipe(line)
      .pipe(phone);
  });
  await once(server.listen(0, '127.0.0.1'), 'listening');
  const { port: entry } = server.address() as AddressInfo;
  return {
    argument: `--host-resolver-rules=MAP 127.0.0.1:${port} 127.0.0.1:${entry}`,
    close: () => void server.close(),
  };
}
