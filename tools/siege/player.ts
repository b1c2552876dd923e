import { setTimeout as sleep } from 'node:timers/promises';
import { INITIAL_FEN } from '../../src/chess/board-state.ts';
import { meet, Player } from '../../src/playing/xmpp/test-player.ts';
import type { ProblemRecord } from '../../src/problems/records.ts';
import { Caller } from './caller.ts';
import { FRIEND, PASSWORD, PLAYER } from './people.ts';

/** What the player waits for. */
export const THINGS = ['problem', 'answer', 'move', 'picture', 'sign-in', 'engine'] as const;
type Thing = (typeof THINGS)[number];

/** How many ms the player waited for each thing, and what was refused. */
export interface Experience {
  waits: Record<Thing, number[]>;
  refusals: string[];
}

/** The pause between two things of one kind. */
const PAUSE_MS = 100;
/** A reply that takes longer counts as missing. */
const REPLY_LIMIT_MS = 10_000;
/** Both sides can repeat these moves for ever. */
const MOVES = ['g1f3', 'g8f6', 'f3g1', 'f6g8'];

/** Does everything at once that a player does, over and over, and measures how long each thing takes. */
export class WaitingPlayer {
  private readonly _phone: Caller;
  /** Here the player signs out and in again. On the phone, that would end the other connections. */
  private readonly _tablet: Caller;
  private readonly _sides: readonly [Player, Player];
  private _moves = 0;
  private _waits = noWaits();

  private constructor(url: string, sid: string, sides: readonly [Player, Player]) {
    this._phone = new Caller(url, sid);
    this._tablet = new Caller(url);
    this._sides = sides;
  }

  /** Begins a game with the friend, and signs in on the second device. */
  static async enter(url: string, sid: string, friendSid: string): Promise<WaitingPlayer> {
    const sides = [await goOnline(url, PLAYER.username, sid), await goOnline(url, FRIEND.username, friendSid)] as const;
    await meet(...sides);
    const player = new WaitingPlayer(url, sid, sides);
    await player._signIn();
    return player;
  }

  /** Plays until `end` has resolved and all pending replies have come. */
  async play(end: Promise<unknown>): Promise<Experience> {
    this._waits = noWaits();
    let isOver = false;
    void end.then(() => {
      isOver = true;
    });
    const pastimes = [this._solve, this._move, this._look, this._signIn, this._analyse].map(async (pastime) => {
      do {
        await pastime.call(this);
        await sleep(PAUSE_MS);
      } while (!isOver);
    });
    const ends = await Promise.allSettled(pastimes);
    await end;
    return {
      waits: this._waits,
      refusals: ends.flatMap((end) => (end.status === 'rejected' ? end.reason.message : [])),
    };
  }

  leave(): void {
    for (const side of this._sides) side.leave();
    this._phone.leave();
  }

  private async _solve(): Promise<void> {
    const { problemInfo } = await this._wait('problem', this._phone.ask('get-tactic', { problemId: -1 }));
    const { problem_id: problemId, n } = problemInfo as ProblemRecord;
    await this._wait('answer', this._phone.ask('mark-tactic', { problemId, n, c: true, s: 1 }));
  }

  private async _move(): Promise<void> {
    const [white, black] = this._sides;
    const [mover, other] = this._moves % 2 ? [black, white] : [white, black];
    mover.comms.sendUserMove(mover.room, MOVES[this._moves++ % MOVES.length] as string);
    await this._wait('move', other.hear('xmppcomms:ourGameMoves'));
    await mover.hear('xmppcomms:ourGameMoves');
  }

  private async _look(): Promise<void> {
    await this._wait('picture', this._phone.load('/images/cpu.svg'));
  }

  private async _signIn(): Promise<void> {
    const login = () => this._tablet.post('/api/login', { username: PLAYER.username, password: PASSWORD });
    await this._wait('sign-in', this._tablet.post('/api/logout').then(login));
  }

  /** Asks the engine for a quick move. */
  private async _analyse(): Promise<void> {
    const line = await this._phone.connect();
    const answer = new Promise((done) => {
      line.on('message', (frame) => String(frame).includes('bestmove') && done(frame));
    });
    this._phone.say(line, JSON.stringify({ cmd: 'auth', sessionType: 'new', sessionId: this._phone.sid }));
    this._phone.say(line, JSON.stringify({ cmd: 'bestmove', id: 1, fen: INITIAL_FEN, depth: 1 }));
    await this._wait('engine', answer).finally(() => line.close());
  }

  private async _wait<Result>(thing: Thing, request: Promise<Result>): Promise<Result> {
    const start = performance.now();
    const timeout = sleep(REPLY_LIMIT_MS, undefined, { ref: false }).then(() => {
      throw new Error('no reply');
    });
    try {
      return await Promise.race([request, timeout]);
    } catch (error) {
      throw new Error(`${thing}: ${(error as Error).message}`);
    } finally {
      this._waits[thing].push(performance.now() - start);
    }
  }
}

const noWaits = () => Object.fromEntries(THINGS.map((thing) => [thing, []])) as unknown as Experience['waits'];

async function goOnline(url: string, name: string, sid: string): Promise<Player> {
  const player = new Player(name, { url: new URL(url).origin });
  player.comms.connect(name, sid);
  await player.hear('xmppcomms:connected');
  return player;
}
