import type { Rest, Side, TimeControl } from '../../service/xmpp/games/game.ts';

export const PLAYERS = ['ann', 'bob', 'carla', 'dmitri'];

const DAY_S = 86_400;
/** The vacation of a year, and the sleep of a month. */
const ALLOWANCE: Record<Rest, number> = { Vacation: 30 * DAY_S, Sleep: 31 * 8 * 3600 };

/** Rounds seconds, for comparing. All times are whole seconds, and a few ms that timers take. */
export const toMinutes = (seconds: number): number => Math.round((seconds + 0.25) / 60);

interface LongGame extends TimeControl {
  id: string;
  white: string;
  black: string;
  toMove: Side;
  moves: number;
  left: Record<Side, number>;
  /** The time that is left for one of the first two moves, for which no clock runs. */
  leftToBegin: number;
  offer?: Side | undefined;
  isOver?: boolean;
  /** When the time ran out. */
  forgottenAt?: number;
}

interface Resting {
  type: Rest;
  /** The player, the kind of rest, and the year or month that it counts for. */
  allowance: string;
  until: number;
}

/** The rules of games that take days. Times are in seconds. */
export class LongGames {
  private readonly _games = new Map<string, LongGame>();
  private readonly _resting = new Map<string, Resting>();
  private readonly _used = new Map<string, number>();
  private _now = Date.now() / 1000;

  of(id: string): LongGame {
    return this._games.get(id) as LongGame;
  }

  get running(): LongGame[] {
    return [...this._games.values()].filter(({ isOver }) => !isOver);
  }

  /** Returns the id of the new game. */
  start(white: string, black: string, times: TimeControl): string {
    const id = `g${this._games.size + 1}`;
    const left = { white: times.initTime, black: times.initTime };
    this._games.set(id, { ...times, id, white, black, toMove: 'white', moves: 0, left, leftToBegin: times.initTime });
    return id;
  }

  /** Lets time pass. While the service is stopped, no clock runs, but rests go on. */
  pass(seconds: number, isRunning: boolean): void {
    for (let rest = seconds; rest > 0; ) {
      const step = Math.min(rest, ...[...this._resting.values()].map(({ until }) => until - this._now));
      if (isRunning) for (const game of this.running) this._run(game, step);
      this._now += step;
      rest -= step;
      for (const [name, { until }] of this._resting) if (until <= this._now) this._wake(name);
    }
  }

  /** Returns false if the player rests, and can't move. */
  move(game: LongGame): boolean {
    const { toMove, left, perMoveTime, maxTime } = game;
    if (this._resting.has(game[toMove])) return false;
    if (game.moves >= 2) left[toMove] = Math.min(left[toMove] + perMoveTime, maxTime || Number.POSITIVE_INFINITY);
    if (game.offer !== toMove) game.offer = undefined;
    game.moves++;
    game.toMove = toMove === 'white' ? 'black' : 'white';
    game.leftToBegin = left[game.toMove];
    return true;
  }

  draw(game: LongGame, side: Side, act: 'offer' | 'accept' | 'reject'): void {
    const isAsked = game.offer !== undefined && game.offer !== side;
    if (isAsked && act === 'reject') game.offer = undefined;
    else if (isAsked) game.isOver = true;
    else if (act === 'offer') game.offer = side;
  }

  rest(name: string, type: Rest, begins: boolean): void {
    const current = this._resting.get(name);
    if (!begins && current?.type === type) this._wake(name);
    if (!begins || current) return;
    const period = new Date(this._now * 1000).toISOString().slice(0, type === 'Vacation' ? 4 : 7);
    const allowance = `${name} ${type} ${period}`;
    const left = ALLOWANCE[type] - (this._used.get(allowance) ?? 0);
    if (left > 0) this._resting.set(name, { type, allowance, until: this._now + left });
  }

  /** What everybody should see of the running games. Times are in minutes. */
  describe() {
    return this.running.map(({ id, toMove, offer, left }) => {
      return { id, toMove, offer, white: toMinutes(left.white), black: toMinutes(left.black) };
    });
  }

  private _run(game: LongGame, seconds: number): void {
    if (this._resting.has(game[game.toMove])) return;
    const left = game.moves < 2 ? game.leftToBegin : game.left[game.toMove];
    if (game.moves < 2) game.leftToBegin -= seconds;
    else game.left[game.toMove] -= seconds;
    if (left <= seconds) Object.assign(game, { isOver: true, forgottenAt: this._now + left });
  }

  private _wake(name: string): void {
    const { type, allowance, until } = this._resting.get(name) as Resting;
    this._used.set(allowance, ALLOWANCE[type] - (until - this._now));
    this._resting.delete(name);
  }
}
