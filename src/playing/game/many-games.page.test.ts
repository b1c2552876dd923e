import { expect, onTestFinished, test, vi } from 'vitest';
import type { Game, GameRecord, Side } from '../../../service/xmpp/game.ts';
import { seeded } from '../../chess/test-games.ts';
import { ScriptedSocket } from '../../foundation/net/test-socket.ts';
import { PlayingOpponentHistory } from '../board/opponent-history.ts';
import { PlayingNotes } from '../board/playing-notes.ts';
import { ChatPanel } from '../chat/chat-panel.ts';
import { NotifyContainer } from '../notify/notify-container.ts';
import { TestDevice } from './test-device.ts';
import { linesTo, MAX_DELAY_MS, TestService, type Weather } from './test-lines.ts';

// A fake clock jumps, which the real function takes for the sleep of the computer.
vi.mock('../../../service/awake-time.ts', () => ({ awakeTime: () => Date.now() / 1000 }));

const GAMES = 1000;
/** After this many faults, the test ends. They are enough to see what they have in common. */
const MAX_FAULTS = 10;
const SIDES: readonly Side[] = ['white', 'black'];
const STEP_MS = 250;
const dice = seeded(2);

/** Switches on Ann's phone, Bob's phone and Ann's tablet. They share a page, but each has its own notifications. */
function switchOn(service: TestService, weather: Weather): TestDevice[] {
  const { client: websocket } = new ScriptedSocket();
  const devices = new Map<string, TestDevice>();
  let acting: TestDevice | undefined;
  const as = (address: string, run: () => void) => {
    acting = devices.get(address);
    run();
    acting = undefined;
  };
  vi.stubGlobal('WebSocket', linesTo(service, weather, as));
  vi.spyOn(NotifyContainer, 'haveNotification').mockImplementation(() => Boolean(acting?.offer));
  vi.spyOn(NotifyContainer, 'create').mockImplementation((offer) => void Object.assign(acting ?? {}, { offer }));
  vi.spyOn(NotifyContainer, 'closeAll').mockImplementation(
    () => void Object.assign(acting ?? {}, { offer: undefined }),
  );
  vi.spyOn(ChatPanel.prototype, 'scrollToBottom').mockReturnValue();
  // These use the app's own service, which doesn't run here.
  vi.spyOn(PlayingNotes.prototype, 'setGameId').mockReturnValue();
  vi.spyOn(PlayingOpponentHistory.prototype, 'renderHistory').mockReturnValue();
  const place = document.body.appendChild(document.createElement('main'));
  place.hidden = true; // saves the time for the layout
  for (const [name, address, pause] of [
    ['ann', 'ws://localhost/phone', 50],
    ['bob', 'ws://localhost/bob', 50],
    ['ann', 'ws://localhost/tablet', 900],
  ] as const) {
    const device = new TestDevice(place, { name, address, websocket }, dice);
    devices.set(address, device);
    device.playing.login();
    const live = () => {
      as(address, () => device.act());
      setTimeout(live, pause + dice(700));
    };
    live();
  }
  return [...devices.values()];
}

function resultOf({ outcome }: GameRecord): string {
  if (outcome?.type === 'won') return outcome.side === 'white' ? '1-0' : '0-1';
  return outcome?.reason === 'game-aborted' ? '*' : '1/2-1/2';
}

test('1,000 games over slow and breaking lines end alike for both players and the service', {
  timeout: 900_000,
}, () => {
  // `requestAnimationFrame` stays real: without frames during the test, no log or move list scrolls.
  const toFake = ['setTimeout', 'clearTimeout', 'setInterval', 'clearInterval', 'Date', 'performance'] as const;
  vi.useFakeTimers({ toFake: [...toFake], now: Date.parse('2026-01-01') });
  vi.spyOn(Math, 'random').mockImplementation(() => dice(1000) / 1000); // every run plays the same games
  onTestFinished(() => void vi.useRealTimers());
  for (const level of ['warn', 'error'] as const) vi.spyOn(console, level).mockReturnValue(); // about lost connections
  const service = new TestService();
  const weather = { dice, breaks: 0, lost: new Set<string>() };
  const all = switchOn(service, weather);
  const [, bob, tablet] = all as [TestDevice, TestDevice, TestDevice];
  let devices = all;
  const faults: string[] = [];
  const endings = new Set<string>();
  vi.advanceTimersByTime(5000);

  const play = (game: Game, fault: (text: string) => void) => {
    const { record } = game;
    for (let time = 0; !game.isOver; time += STEP_MS) {
      if (time > 300_000) return fault('never ends');
      vi.advanceTimersByTime(STEP_MS);
      for (const device of devices) {
        if (game.isOver || !device.isUpToDate(record.id, record.position)) continue;
        for (const side of SIDES) {
          const error = device.timeLeft(side) - game.timeLeft(side) * 1000;
          if (Math.abs(error) > MAX_DELAY_MS + 5) fault(`${device.name}: ${side}'s clock is wrong by ${error} ms`);
        }
      }
    }
  };
  const compare = (record: GameRecord, fault: (text: string) => void) => {
    const played = record.moves.map(({ mv }) => mv);
    const made = new Set(devices.flatMap((device) => [...device.made]));
    for (const [i, move] of played.entries()) {
      if (!made.has(`${record.id} ${i} ${move}`)) fault(`nobody has made the move ${i + 1}, ${move}`);
    }
    for (const entry of bob.made) {
      const [id, i, move] = entry.split(' ');
      const isKept = id === record.id && [undefined, move].includes(played[Number(i)]);
      if (!isKept) fault(`bob's move ${entry} is lost`);
    }
    for (const device of devices) {
      const { name, board } = device;
      if (!device.hasEnded(record.id)) {
        fault(`${name} doesn't hear of the end`);
        continue;
      }
      const [moves, result] = [board.getMovesAsLalg().join(' '), board.getPGNGame().result];
      if (moves !== played.join(' ')) fault(`${name} has the moves ${moves}, not ${played.join(' ')}`);
      if (result !== resultOf(record)) fault(`${name} has the result ${result}, not ${resultOf(record)}`);
      for (const side of SIDES) {
        const error = device.timeLeft(side) - record.times[side] * 1000;
        if (Math.abs(error) > 2) fault(`${name}: ${side}'s clock ends wrong by ${error} ms`);
      }
    }
  };

  for (let i = 0; i < GAMES && faults.length < MAX_FAULTS; i++) {
    const [white, black] = dice(2) ? ['ann', 'bob'] : ['bob', 'ann'];
    // Ann uses her tablet, too, for some of the games.
    tablet.turn(i % 3 === 1);
    devices = all.filter(({ isOn }) => isOn);
    for (const device of devices) {
      device.made.clear();
      device.sleepsAt = dice(8) ? Number.POSITIVE_INFINITY : dice(12);
      if (i % 100 === 50) device.sleepsAt = 0; // nobody begins
    }
    weather.breaks = i % 4 ? 80 : 0;
    service.rooms.start(white as string, black as string, {
      initTime: 2 + dice(8),
      perMoveTime: dice(2),
      maxTime: 0,
      rated: dice(2) > 0,
    });
    const game = service.rooms.gamesOf('ann')[0] as Game;
    const { record } = game;
    const fault = (text: string) => void faults.push(`${record.id} (${record.outcome?.reason}): ${text}`);
    play(game, fault);
    weather.breaks = 0;
    for (let n = 0; n < 60 && !devices.every((device) => device.hasEnded(record.id)); n++) vi.advanceTimersByTime(1000);
    for (const device of devices) {
      // A device without a connection during the game has to open it now.
      const hasMissedIt =
        device.gameId !== record.id && device.connectedAt + 2 * MAX_DELAY_MS > (record.finishTime ?? 0) * 1000;
      if (hasMissedIt) device.playing.gotoGame(record.id, true);
    }
    vi.advanceTimersByTime(1000);
    compare(record, fault);
    endings.add(record.outcome?.reason ?? '');
  }
  expect(faults).toEqual([]);
  const usual = ['checkmate', 'draw-by-agree', 'game-aborted', 'out-of-time', 'resigned'];
  expect([...endings]).toEqual(expect.arrayContaining(usual));
  const news = ['message game', 'message move', 'message offer-draw', 'message reject-draw', 'message x'];
  const acts = ['iq move', 'iq offer-draw', 'iq accept-draw', 'iq resign', 'presence x'];
  expect([...weather.lost]).toEqual(expect.arrayContaining([...news, ...acts]));
});
