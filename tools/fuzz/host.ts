import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { Fault } from '../../service/faults.ts';
import { type Service, startService } from '../../service/server.ts';
import { type Dice, oneOf } from '../../src/chess/test-games.ts';

/** Runs the service with a data folder of its own. What happens to the service returns a description. */
export class Host {
  readonly folder = mkdtempSync(join(tmpdir(), 'fuzz-'));
  service!: Service;

  /** After `stop`, the service has its old port and data again. */
  async start(): Promise<void> {
    this.service = await startService({ folder: this.folder, port: this.service?.port });
  }

  stop(): Promise<void> {
    return this.service.close();
  }

  async restart(): Promise<string> {
    await this.stop();
    await this.start();
    return 'the service starts again';
  }

  /** Loses the next message with one of these names, and the connection with it. `on` is "xmpp" for stanzas. */
  async lose(names: readonly string[], dice: Dice, on: 'on' | 'xmpp' = 'on'): Promise<string> {
    const [name, drop] = [oneOf(names, dice), oneOf(['before', 'after'] as const, dice)];
    this.service.fault({ [on]: name, drop } as unknown as Fault);
    return `the next "${name}" is lost ${drop} its answer`;
  }

  /** Lets the next answers to one of these messages take up to 20 s. Those to later messages overtake them. */
  async slowDown(names: readonly string[], dice: Dice): Promise<string> {
    const [on, seconds, times] = [oneOf(names, dice), 1 + dice(20), 1 + dice(5)];
    this.service.fault({ on, delay: seconds * 1000, times });
    return `the next ${times} answers to "${on}" take ${seconds} s`;
  }

  async end(): Promise<void> {
    await this.stop();
    rmSync(this.folder, { recursive: true });
  }
}
