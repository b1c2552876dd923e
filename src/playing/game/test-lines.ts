import { Faults } from '../../../service/faults.ts';
import { Store } from '../../../service/storage/store.ts';
import { type Line, serveXmpp } from '../../../service/xmpp/connection.ts';
import { Rooms } from '../../../service/xmpp/games/rooms.ts';
import { Friends } from '../../../service/xmpp/people/friends.ts';
import { PlayerRatings } from '../../../service/xmpp/people/player-ratings.ts';
import { Switchboard } from '../../../service/xmpp/switchboard.ts';
import type { Dice } from '../../chess/test-games.ts';
import { SERVER } from '../xmpp/addresses.ts';

/** Each message arrives within this time. */
export const MAX_DELAY_MS = 400;
const USUAL_DELAY_MS = 60;
/**
 * How soon each end is told that its connection is broken. In one of three cases, the client isn't told at all, and the
 * service only after `SERVICE_NOTICES_AFTER_MS`.
 */
const NOTICED_WITHIN_MS = 2000;
const SERVICE_NOTICES_AFTER_MS = 30_000;

type Hear = (data?: unknown) => void;

/** The service's game rooms, with everything that a connection to them needs. Each user's password is the name. */
export class TestService {
  readonly rooms: Rooms;
  private readonly _switchboard = new Switchboard();
  private readonly _store = new Store();

  constructor() {
    const store = this._store;
    this.rooms = new Rooms(store, new PlayerRatings(store), this._switchboard, () => {});
    this._switchboard.open(SERVER, new Friends(store, this._switchboard));
    this._switchboard.open('gameroom', this.rooms);
  }

  serve(line: Line): void {
    const identify = (name: string) => ({ name, isGuest: false });
    serveXmpp(line, { switchboard: this._switchboard, identify, store: this._store, faults: new Faults() });
  }
}

export interface Weather {
  dice: Dice;
  /** One of this many messages breaks its connection; 0 for none. */
  breaks: number;
  /** The messages that were lost with their connection, by the names of their outer elements. */
  lost: Set<string>;
  /** The messages that haven't arrived yet, and the ends of broken connections that don't know it yet. */
  pending: Set<object>;
}

/**
 * Makes a class to use as `WebSocket`. Its connections lead to the service. They are slow, and can break with each
 * message. Whenever something arrives at a client, `act` is called with the client's address. It must call `run`.
 */
export function linesTo(service: TestService, weather: Weather, act: (url: string, run: () => void) => void) {
  const { dice } = weather;
  return class TestLine {
    static readonly CLOSED = 3;
    readyState = 0;
    onopen: Hear | null = null;
    onmessage: Hear | null = null;
    onclose: Hear | null = null;
    private readonly _url: string;
    private readonly _service: Record<string, Hear> = {};
    private _isBroken = false;
    /** When the last message in each direction arrives. Later ones can't overtake it. */
    private readonly _arrivals = { up: 0, down: 0 };

    constructor(url: string) {
      this._url = url;
      this._carry('up', 'open', () => {
        service.serve({
          on: (event: string, hear: Hear) => {
            this._service[event] = hear;
          },
          send: (text: string) => this._carry('down', text, () => this.onmessage?.({ data: text })),
          close: () => this._carry('down', 'close', () => this._end()),
          terminate: () => this._break(),
        } as unknown as Line);
        this._carry('down', 'open', () => {
          if (this.readyState === TestLine.CLOSED) return; // the client has given up waiting
          this.readyState = 1;
          this.onopen?.();
        });
      });
    }

    send(text: string): void {
      this._carry('up', text, () => this._service.message?.(text));
    }

    close(): void {
      weather.pending.delete(this);
      this.readyState = TestLine.CLOSED;
      this._carry('up', 'close', () => this._service.close?.());
    }

    private _carry(way: 'up' | 'down', text: string, arrive: () => void): void {
      if (this._isBroken) return;
      if (weather.breaks > 0 && dice(weather.breaks) === 0) {
        weather.lost.add(
          [...text.matchAll(/<([\w-]+)/g)]
            .slice(0, 2)
            .map(([, name]) => name)
            .join(' ') || text,
        );
        this._break();
        return;
      }
      const now = Date.now();
      const delay = 1 + dice(dice(4) === 0 ? MAX_DELAY_MS : USUAL_DELAY_MS);
      this._arrivals[way] = Math.max(this._arrivals[way], now + delay);
      const message = {};
      weather.pending.add(message);
      setTimeout(() => {
        weather.pending.delete(message);
        if (this._isBroken) return;
        if (way === 'up') arrive();
        else act(this._url, arrive);
      }, this._arrivals[way] - now);
    }

    private _break(): void {
      this._isBroken = true;
      weather.pending.add(this._service);
      if (this.readyState !== TestLine.CLOSED) weather.pending.add(this);
      if (dice(3) > 0) setTimeout(() => act(this._url, () => this._end()), dice(NOTICED_WITHIN_MS));
      const end = () => {
        weather.pending.delete(this._service);
        this._service.close?.();
      };
      setTimeout(end, dice(3) > 0 ? dice(NOTICED_WITHIN_MS) : SERVICE_NOTICES_AFTER_MS);
    }

    private _end(): void {
      weather.pending.delete(this);
      this.readyState = TestLine.CLOSED;
      this._isBroken = true;
      this._service.close?.();
      this.onclose?.({ code: 1006 });
    }
  };
}
