import { once } from 'node:events';
import { type AddressInfo, connect, createServer, type Server, type Socket } from 'node:net';

interface Line {
  phone: Socket;
  service: Socket;
  isWebSocket: boolean;
  /** Whether nothing passes any more. The ends then don't hear of each other's end, either. */
  isDead: boolean;
}

/** The way from one phone to the service. Its websockets can die: they stay open, but nothing passes. */
export class Tunnel {
  readonly url: string;
  private readonly _server: Server;
  private readonly _lines = new Set<Line>();
  private _deadUntil = 0;

  private constructor(server: Server, port: number) {
    this._server = server;
    this.url = `http://127.0.0.1:${(server.address() as AddressInfo).port}`;
    server.on('connection', (phone) => {
      this._join({ phone, service: connect(port, '127.0.0.1'), isWebSocket: false, isDead: false });
    });
  }

  static async to(port: number): Promise<Tunnel> {
    const server = createServer().listen(0, '127.0.0.1');
    await once(server, 'listening');
    return new Tunnel(server, port);
  }

  /** Lets all open websockets die for good, and those of the next `ms`, too. */
  die(ms: number): void {
    this._deadUntil = performance.now() + ms;
    for (const line of this._lines) if (line.isWebSocket) kill(line);
  }

  close(): void {
    this._server.close();
    for (const { phone, service } of this._lines) for (const end of [phone, service]) end.destroy();
  }

  private _join(line: Line): void {
    const { phone, service } = line;
    this._lines.add(line);
    phone.once('data', (start) => {
      line.isWebSocket = /upgrade: websocket/i.test(String(start));
      if (line.isWebSocket && performance.now() < this._deadUntil) kill(line);
    });
    for (const end of [phone, service]) {
      const other = end === phone ? service : phone;
      end.pipe(other);
      end.on('error', () => {}); // "close" follows
      end.on('close', () => {
        if (!line.isDead) other.destroy();
        if (other.destroyed) this._lines.delete(line);
      });
    }
  }
}

function kill(line: Line): void {
  const { phone, service } = line;
  line.isDead = true;
  phone.unpipe(service).pause();
  service.unpipe(phone).pause();
}
