// Four players with games that take days, who live through months in seconds. They rest, offer draws and forget games, and
// the service is stopped for hours. One of them has an app that stays open.
import { expect, test, vi } from 'vitest';
import { Store } from '../../service/storage/store.ts';
import type { Side } from '../../service/xmpp/games/game.ts';
import { Rooms } from '../../service/xmpp/games/rooms.ts';
import { PlayerRatings } from '../../service/xmpp/people/player-ratings.ts';
import { Switchboard } from '../../service/xmpp/switchboard.ts';
import { enter } from '../../service/xmpp/test-caller.ts';
import { BoardState } from '../../src/chess/board-state.ts';
import { type Dice, oneOf, weighted } from '../../src/chess/test-games.ts';
import { DAY, HOUR, MINUTE, SECOND } from '../../src/foundation/time/units.ts';
import { eachSeed } from './each-seed.ts';
import { GameList } from './game-list.ts';
import { LongGames, PLAYERS, toMinutes } from './long-games.ts';

// A fake clock jumps, which the real function takes for the sleep of the computer.
vi.mock(import('../../service/awake-time.ts'), () => ({ awakeTime: () => Date.now() / 1000, noteAttempt: () => {} }));

const MONTHS = 3;
/** How many games the players have at a time. */
const GAMES = 15;
/**
 * The sum in compareFinished starts here, so this must equal the rating that PlayerRatings gives
 * to someone without rated games.
 */
const FIRST_RATING = 1500;
const COMPONENT = 'gameroom.play.localhost';
/** How games end by a move. */
const LAST_MOVES = ['checkmate', 'draw-by-stalemate', 'draw-insufficient-material'];
/** In days. */
const TIMES = [
  { initTime: 1, perMoveTime: 1, maxTime: 1 },
  { initTime: 3, perMoveTime: 3, maxTime: 3 },
  { initTime: 14, perMoveTime: 14, maxTime: 14 },
  { initTime: 10, perMoveTime: 0, maxTime: 0 },
  { initTime: 2, perMoveTime: 1, maxTime: 0 },
];

/** The service, and the rules that it has to follow. What the players do returns a description. */
class Club {
  /**
   * Keeps its own clock and counts its own ids (g1, g2 and so on). Every game and every span of
   * time must reach both the rules and the service, in the same order, or their ids and times
   * drift apart.
   */
  readonly rules = new LongGames();
  rooms!: Rooms;
  list!: GameList;
  private _switchboard!: Switchboard;
  /**
   * Outlives each stop: the next rooms get the same store, so running games, rests and ratings
   * must come back from it.
   */
  private readonly _store = new Store();
  private readonly _dice: Dice;

  constructor(dice: Dice) {
    this._dice = dice;
    this._start();
  }

  /**
   * Moves the fake clock and the clock of the rules by the same span. The rules count in seconds,
   * the timers in ms.
   */
  pass(ms: number, isRunning = true): void {
    vi.advanceTimersByTime(ms);
    this.rules.pass(ms / SECOND, isRunning);
  }

  /**
   * Ann plays in every game, so comparing her games covers all of them.
   */
  begin(): string {
    const others = PLAYERS.slice(1);
    const players = ['ann', oneOf(others, this._dice)] as const;
    const [white, black] = this._dice(2) ? players : [players[1], players[0]];
    const { initTime, perMoveTime, maxTime } = oneOf(TIMES, this._dice);
    const day = DAY / SECOND;
    const times = { initTime: initTime * day, perMoveTime: perMoveTime * day, maxTime: maxTime * day };
    this.rooms.start(white, black, { ...times, rated: this._dice(2) > 0 });
    const id = this.rules.start(white, black, times);
    return `${id} begins: ${white} against ${black}, ${initTime}+${perMoveTime}<${maxTime} days`;
  }

  move(): string {
    const game = oneOf(this.rules.running, this._dice);
    const player = game[game.toMove];
    // The rules know no chess, so the position comes from the service.
    const position = this.rooms.gamesOf(player).find(({ record }) => record.id === game.id)?.record.position;
    const move = oneOf(new BoardState(position).getCandidateMoves(), this._dice).toLALG();
    this._ask(player, `<move ts="${Date.now()}">${move}</move>`, game.id);
    // Only an end from LAST_MOVES is taken over from the service. After any other end, the rules
    // still count the game as running, and compare fails.
    const reason = this.rooms.finished.find(game.id)?.outcome?.reason ?? '';
    if (this.rules.move(game)) game.isOver = LAST_MOVES.includes(reason);
    return `${game.id}: ${player} tries ${move}`;
  }

  /**
   * Either side may try anything at any time. Accepting without an offer from the opponent changes
   * nothing, while offering a draw when the opponent has already offered one ends the game.
   */
  draw(act: 'offer' | 'accept' | 'reject'): string {
    const game = oneOf(this.rules.running, this._dice);
    const side = oneOf<Side>(['white', 'black'], this._dice);
    this._ask(game[side], `<${act}-draw/>`, game.id);
    this.rules.draw(game, side, act);
    return `${game.id}: ${game[side]} tries to ${act} a draw`;
  }

  rest(): string {
    const name = oneOf(PLAYERS, this._dice);
    const type = oneOf(['Vacation', 'Sleep'] as const, this._dice);
    const state = oneOf(['start', 'end'], this._dice);
    this._ask(name, `<vacation type="${type.toLowerCase()}" state="${state}"/>`);
    this.rules.rest(name, type, state === 'start');
    return `${name} tries to ${state} a ${type}`;
  }

  /**
   * Closes the rooms before the hours pass, because no game clock may run meanwhile. After 20
   * hours, a player with 24 hours left still has 24, but a rest has used up 20 hours of its
   * allowance.
   */
  stop(): string {
    this.rooms.close();
    const hours = this._dice(30);
    this.pass(hours * HOUR, false);
    this._start();
    return `the service was stopped for ${hours} hours`;
  }

  /**
   * Both lists hold running games in the order of their start. A game that ended on one side only
   * makes them differ.
   */
  compare(): void {
    const games = this.rooms.gamesOf('ann').map((game) => ({
      id: game.record.id,
      toMove: game.toMove,
      offer: game.record.drawOfferFrom,
      white: toMinutes(game.timeLeft('white')),
      black: toMinutes(game.timeLeft('black')),
    }));
    const expected = this.rules.describe();
    expect(games, 'the games of the service').toEqual(expected);
    // The app's list doesn't tell of draw offers, so they are taken out.
    expect(this.list.describe(), 'the list in the app').toEqual(expected.map(({ offer: _, ...game }) => game));
  }

  compareFinished(): void {
    const finished = [...this.rooms.finished.readAll('ann')];
    // Games without a rating change count as 0: with +8, none and -5, ann must have 1503.
    const changes = finished.map((game) => game.ratingDelta?.[game.white === 'ann' ? 'white' : 'black'] ?? 0);
    const rating = new PlayerRatings(this._store).of('ann', { initTime: DAY, perMoveTime: 0, maxTime: 0 });
    expect(rating, "ann's rating").toBe(changes.reduce((sum, change) => sum + change, FIRST_RATING));
    for (const { id, finishTime = 0 } of finished) {
      const { forgottenAt } = this.rules.of(id);
      if (forgottenAt) expect(toMinutes(finishTime), `the end of ${id}`).toBe(toMinutes(forgottenAt));
    }
  }

  /**
   * The list comes last, when the rooms are already open on its new switchboard.
   */
  private _start(): void {
    this._switchboard = new Switchboard();
    this.rooms = new Rooms(this._store, new PlayerRatings(this._store), this._switchboard, () => {});
    this._switchboard.open('gameroom', this.rooms);
    this.list = new GameList(this._switchboard, 'ann');
  }

  /**
   * Ignores the answer. Whether the service rightly refused something shows only in the next
   * compare.
   */
  private _ask(name: string, content: string, id?: string): void {
    const caller = enter(this._switchboard, name, id ? `${id}@${COMPONENT}` : COMPONENT);
    caller(content);
    caller.leave();
  }
}

test('long games go on as their players have agreed', async () => {
  await eachSeed(async (dice, log) => {
    // Must come before the club, whose rules read the time when they are made. Days up to 28 exist
    // in every month, and late starts run into the next year, with its new vacation.
    vi.useFakeTimers({ now: Date.UTC(2026, dice(12), 1 + dice(28)) });
    const club = new Club(dice);
    const events = weighted([
      [60, () => club.move()],
      [3, () => club.draw('offer')],
      [1, () => club.draw('accept')],
      [2, () => club.draw('reject')],
      [6, () => club.rest()],
      [2, () => club.stop()],
    ]);
    try {
      for (const end = Date.now() + MONTHS * 30 * DAY; Date.now() < end; ) {
        // New games come first until 15 are running, so the events always find a game to pick.
        const event = club.rules.running.length < GAMES ? club.begin() : oneOf(events, dice)();
        log.push(`${new Date().toISOString().slice(0, 16)} ${event}`);
        club.pass(oneOf([MINUTE, HOUR, 3 * HOUR, 9 * HOUR], dice) + dice(600) * SECOND);
        club.compare();
      }
      club.compareFinished();
    } finally {
      // Closes the latest rooms, since each stop replaces them, while the fake clock that they
      // used is still there.
      club.rooms.close();
      vi.useRealTimers();
    }
  });
});
