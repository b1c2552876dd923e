import { expect } from 'vitest';
import type { Game, Side } from '../../service/xmpp/games/game.ts';
import { seatsOf } from '../../src/playing/game/test-seats.ts';
import type { Host } from './host.ts';
import type { PlayerPhone, View } from './player-phone.ts';

/** After so many exchanges without a new connection, nothing is on its way any more. */
const EXCHANGES = 4;
/** What is compared can change meanwhile, for instance because a player's time is over. */
const ATTEMPTS = 3;
/** A device that has slept connects again within this time. Until then, its clocks are wrong. */
const WAKE_UP_MS = 1000;

/** Waits until nothing is on its way between the devices and the service, however slow the machine is. */
async function settle(phones: readonly PlayerPhone[]): Promise<void> {
  const connections = () => phones.reduce((sum, phone) => sum + phone.connections, 0);
  for (let calm = 0; calm < EXCHANGES; calm++) {
    const before = connections();
    await Promise.all(phones.map((phone) => phone.exchange()));
    if (connections() > before) calm = 0;
  }
}

/** Checks that all devices that are online show what the service knows of their games. */
export async function agree(host: Host, phones: readonly PlayerPhone[]): Promise<void> {
  for (let attempt = 1; ; attempt++) {
    const online = phones.filter((phone) => !phone.isOffline);
    await settle(online);
    const games = host.service.gamesOf('ann');
    // A game can be aborted after 30 s, and ends after 90 s. Devices may offer to abort it up to 5 s too late.
    if (games.some(({ timeToAbort, timeToEnd }) => timeToAbort === 0 && timeToEnd > 55)) return;
    const views = await Promise.all(online.map((phone) => phone.look()));
    const isAlone = online.every(({ user }) => user === online[0]?.user);
    try {
      for (const [i, phone] of online.entries()) {
        const { gameId, seenAt } = views[i] as View;
        const game = games.find(({ record }) => record.id === gameId);
        const first = views.find((view, j) => view.gameId === gameId && (!game || online[j]?.user === phone.user));
        const expected = game ? viewOf(game, phone.user, seenAt, isAlone ? first?.countdown : undefined) : first;
        const seats = game ? seatsOf(game.record, phone.user) : endOf(first as View, phone.user);
        expect(views[i], phone.name).toEqual({ ...expected, gameId, seenAt, isOver: !game, seats });
        expect((await phone.readGames()).sort(), `the running games on ${phone.name}`).toEqual(
          positionsOf(games).sort(),
        );
      }
      return;
    } catch (difference) {
      if (attempt === ATTEMPTS) throw difference;
      await new Promise((done) => setTimeout(done, WAKE_UP_MS));
    }
  }
}

/** The men of a position, as devices show them. */
const menOf = (fen: string) => fen.replace(/ .*|\//g, '').replace(/\d/g, (count) => '.'.repeat(Number(count)));

/** The positions of games, as `readGames` returns them. */
const positionsOf = (games: readonly Game[]) => games.map(({ record: { id, position } }) => `${id} ${menOf(position)}`);

/** What a player had to see of the players of a finished game, from what any device shows. */
function endOf({ seats }: View, user: string): View['seats'] {
  return { ...seats, seat: seats.white?.startsWith(user) ? 'white' : 'black' };
}

/** What a player had to see of a running game at a moment. `countdown` is what another device of the player shows. */
function viewOf(game: Game, user: string, seenAt: number, countdown: number | undefined) {
  const { record, toMove, timeToAbort } = game;
  const opponent = game.sideOf(user) === 'white' ? 'black' : 'white';
  const clock = (side: Side) => {
    const runs = timeToAbort === undefined && toMove === side;
    const sinceThen = runs ? (Date.now() - seenAt) / 1000 : 0;
    // The running clock may be up to 5 s wrong: in fast time, a stanza takes seconds on a busy machine.
    return { time: expect.closeTo(game.timeLeft(side) + sinceThen, runs ? -1 : 1), runs };
  };
  const mayAbort = timeToAbort === 0 && toMove === opponent;
  return {
    isOver: false,
    moves: record.moves.map(({ mv }) => mv).join(' '),
    position: record.position,
    men: menOf(record.position),
    result: '*',
    white: clock('white'),
    black: clock('black'),
    countdown: countdown && expect.closeTo(countdown, -1),
    buttons: [...(mayAbort ? ['abort'] : []), 'draw', 'resign'].map((name) => `.ov-board-action-${name}`),
    offers: record.drawOfferFrom === opponent ? 1 : 0,
  };
}
