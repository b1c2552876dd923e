import { onTestFinished, vi } from 'vitest';
import type { Game, GameRecord } from '../../../service/xmpp/games/game.ts';
import { speedOf } from '../../../service/xmpp/people/player-ratings.ts';
import { BoardState } from '../../chess/board-state.ts';
import { Move } from '../../chess/move.ts';
import { WHITE } from '../../chess/piece.ts';
import { type Dice, oneOf } from '../../chess/test-games.ts';
import { ScriptedSocket } from '../../foundation/net/test-socket.ts';
import { DialogElement } from '../../ui/notices/dialog.ts';
import { PlayingOpponentHistory } from '../board/opponent-history.ts';
import { PlayingNotes } from '../board/playing-notes.ts';
import { FREE_PLIES } from '../board/running-clock.ts';
import { ChatPanel } from '../chat/chat-panel.ts';
import { NotifyContainer } from '../notify/notify-container.ts';
import { TestDevice } from './test-device.ts';
import { linesTo, MAX_DELAY_MS, TestService, type Weather } from './test-lines.ts';
import { replay } from './test-replay.ts';
import { readSeats, seatsOf } from './test-seats.ts';
import { STARTS } from './test-starts.ts';

/** After this many faults, the test ends. They are enough to see what they have in common. */
const MAX_FAULTS = 10;
const STEP_MS = 250;
/** A longer game counts as a fault. */
const MAX_GAME_MS = 900_000;

/** Switches on Ann's phone, Bob's phone and Ann's tablet. They share a page, but each has its own notifications. */
function switchOn(service: TestService, weather: Weather, dice: Dice): TestDevice[] {
  const { client: websocket } = new ScriptedSocket();
  const devices = new Map<string, TestDevice>();
  let acting: TestDevice | undefined;
  const as = (address: string, run: () => void) => {
    acting = devices.get(address);
    run();
    acting = undefined;
  };
  vi.stubGlobal('WebSocket', linesTo(service, weather, as));
  const ask = (kind: 'offer' | 'question', answers: ((close: () => void) => void)[]) => {
    const device = acting as TestDevice;
    const close = () => {
      device[kind] = undefined;
    };
    device[kind] = answers.map((answer) => () => answer(close));
    return close;
  };
  vi.spyOn(NotifyContainer, 'haveNotification').mockImplementation(() => Boolean(acting?.offer));
  vi.spyOn(NotifyContainer, 'create').mockImplementation(({ buttons = [] }) => {
    ask(
      'offer',
      buttons.map((button) => (close) => button.action?.({ notifyPanel: { close } as never, button })),
    );
  });
  vi.spyOn(NotifyContainer, 'closeAll').mockImplementation(
    () => void Object.assign(acting ?? {}, { offer: undefined }),
  );
  vi.spyOn(DialogElement, 'create').mockImplementation(({ buttons = [], closeCallback }) => {
    const dialog = { close: () => {} };
    const close = ask(
      'question',
      buttons.map((button) => () => button?.action?.({ dialog } as never)),
    );
    dialog.close = () => {
      close();
      closeCallback?.({} as never);
    };
    return dialog as never;
  });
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

type Report = (fault: string) => void;

/** Compares what the devices show of a running game with the service. No message may be under way. */
function compareViews(game: Game, devices: readonly TestDevice[], report: Report): void {
  // A device that connects in the last seconds of a countdown doesn't show it.
  const isCountdownEnding = devices.some(({ countdown = Number.POSITIVE_INFINITY }) => countdown < 3000);
  for (const device of devices) {
    const isAlone = devices.every(({ name }) => name === device.name);
    const opponent = game.sideOf(device.name) === 'white' ? 'black' : 'white';
    const view = device.look();
    const expected: typeof view = {
      position: game.record.position,
      isOffered: game.record.drawOfferFrom === opponent,
      mayAbort: game.timeToAbort === 0 && game.toMove === opponent,
      mayResign: true,
      isCounting: isAlone && (isCountdownEnding ? view.isCounting : Boolean(devices[0]?.look().isCounting)),
      isAsked: isAlone && view.isAsked, // the user may have answered on only one device
    };
    const [seen, known] = [view, expected].map((each) => JSON.stringify(each));
    if (seen !== known) report(`${device.name} sees ${seen}, not ${known}`);
  }
}

function compareClocks(game: Game, device: TestDevice, tolerance: number, report: Report): void {
  for (const side of ['white', 'black'] as const) {
    const error = device.timeLeft(side) - game.timeLeft(side) * 1000;
    if (Math.abs(error) > tolerance) report(`${device.name}: ${side}'s clock is wrong by ${error} ms`);
  }
}

/** Compares a finished game with what the devices show, and with the moves that were made on them. */
function compareEnds(game: Game, devices: readonly TestDevice[], report: Report): void {
  const { record } = game;
  const played = record.moves.map(({ mv }) => mv);
  const made = new Set(devices.flatMap((device) => [...device.made]));
  for (const [i, move] of played.entries()) {
    if (!made.has(`${record.id} ${i} ${move}`)) report(`nobody has made the move ${i + 1}, ${move}`);
  }
  for (const entry of devices.find(({ name }) => name === 'bob')?.made ?? []) {
    const [id, i, move] = entry.split(' ');
    const isKept = id === record.id && [undefined, move].includes(played[Number(i)]);
    if (!isKept) report(`bob's move ${entry} is lost`);
  }
  for (const device of devices) {
    const { name, board } = device;
    if (!device.hasEnded(record.id)) {
      report(`${name} doesn't hear of the end`);
      continue;
    }
    const [moves, result] = [board.getMovesAsLalg().join(' '), board.getPGNGame().result];
    if (moves !== played.join(' ')) report(`${name} has the moves ${moves}, not ${played.join(' ')}`);
    if (result !== resultOf(record)) report(`${name} has the result ${result}, not ${resultOf(record)}`);
    const [seen, known] = [readSeats(board), seatsOf(record, name)].map((each) => JSON.stringify(each));
    if (seen !== known) report(`${name} sees ${seen}, not ${known}`);
    compareClocks(game, device, 2, report);
  }
}

/** Replays a finished game. Checks the times that its moves have left, and that the last pre-moves of bob were played. */
function checkMoves({ record }: Game, { preMoves }: TestDevice, report: Report): void {
  const { id, moves, initTime, perMoveTime, startPosition } = record;
  const state = new BoardState(startPosition);
  const left = [initTime, initTime];
  for (const [i, { mv, thinkTime, timeRemaining }] of moves.entries()) {
    const side = state.toMove;
    const counts = state.plyNumber > FREE_PLIES;
    if (counts) left[side] = Number(left[side]) - thinkTime + perMoveTime;
    if (Math.abs(timeRemaining - Number(left[side])) > 0.01) report(`move ${i + 1} leaves ${timeRemaining} s`);
    const preMove = record[side === WHITE ? 'white' : 'black'] === 'bob' ? preMoves.get(`${id} ${i}`) : undefined;
    const isDropped = preMove !== undefined && mv !== preMove;
    if (isDropped && state.getCandidateMoves().some((move) => move.toLALG() === preMove)) {
      report(`bob's pre-move ${preMove} isn't played as move ${i + 1}`);
    }
    state.playMove(Move.createFromLalg(mv), { copyState: false });
  }
}

/** Checks that a game began with the ratings after the last one of its speed, and notes those after it. */
function compareRatings({ record }: Game, ratings: Map<string, number>, report: Report): void {
  const { outcome, ratingDelta } = record;
  for (const side of ['white', 'black'] as const) {
    const gain = ratingDelta && outcome?.side ? ratingDelta[side] : 0;
    if (outcome?.side === side ? gain < 0 : gain > 0) report(`${record[side]} gets ${gain} points`);
    const key = `${record[side]} ${speedOf(record)}`;
    const [rating, last = rating] = [record.ratings[side], ratings.get(key)];
    if (rating !== last) report(`${record[side]} begins with a rating of ${rating}, not ${last}`);
    ratings.set(key, rating + (record.ratingDelta?.[side] ?? 0));
  }
}

/** Begins the game with the number `i`. `isAway` tells which devices are off, by the time since its start in ms. */
function begin(i: number, service: TestService, weather: Weather, all: readonly TestDevice[]) {
  const { dice } = weather;
  const [white, black] = dice(2) ? (['ann', 'bob'] as const) : (['bob', 'ann'] as const);
  // Ann uses her tablet, too, for some of the games.
  all[2]?.turn(i % 3 === 1);
  const devices = all.filter(({ isOn }) => isOn);
  const isPeaceful = i % 12 === 8; // then no message gets lost, and ann leaves her tablet off
  const isLong = isPeaceful || dice(20) === 0;
  for (const device of devices) {
    device.made.clear();
    device.mayResign = !isLong;
    device.isPeaceful = isPeaceful;
    device.sleepsAt = isPeaceful || dice(8) ? Number.POSITIVE_INFINITY : dice(12);
    if (i % 100 === 50) device.sleepsAt = 0; // nobody begins
  }
  weather.breaks = i % 4 ? 80 : 0;
  const from = isLong && !isPeaceful ? dice(8000) : Number.POSITIVE_INFINITY;
  const [absent, to] = [oneOf(['ann', 'bob'], dice), from + dice(150_000)];
  const isAway = ({ name }: TestDevice, time: number) => name === absent && time >= from && time < to;
  const startPosition = oneOf(STARTS, dice);
  service.rooms.start(white, black, {
    initTime: isLong ? 200 : 2 + dice(8),
    perMoveTime: dice(2),
    maxTime: 0,
    rated: !startPosition && dice(2) > 0,
    ...(startPosition && { startPosition }),
  });
  return { game: service.rooms.gamesOf('ann')[0] as Game, devices, isAway, isPeaceful };
}

/** Lets the devices play a game to its end. Compares them with the service whenever no message is under way. */
function play({ game, devices, isAway }: ReturnType<typeof begin>, { pending }: Weather, report: Report): void {
  const { record } = game;
  for (let time = 0; !game.isOver && time <= MAX_GAME_MS; time += STEP_MS) {
    for (const device of devices) device.turn(!isAway(device, time));
    vi.advanceTimersByTime(STEP_MS);
    if (game.isOver) return;
    const upToDate = devices.filter((device) => device.isUpToDate(record.id, record.position));
    for (const device of upToDate) compareClocks(game, device, MAX_DELAY_MS + 5, report);
    const present = devices.filter(({ isOn }) => isOn);
    const mayJustAbort = game.timeToAbort === 0 && game.timeToEnd > 58; // the devices offer it a little later
    const isBusy = pending.size > 0 || !present.every(({ playing }) => playing.isConnected());
    if (!isBusy && !mayJustAbort) compareViews(game, present, report);
  }
  if (!game.isOver) report('never ends');
}

/** Switches all devices on after a game, and waits until they show its end. */
function bringBack(devices: readonly TestDevice[], { id, finishTime = 0 }: GameRecord): void {
  for (const device of devices) device.turn(true);
  for (let n = 0; n < 60 && !devices.every((device) => device.hasEnded(id)); n++) vi.advanceTimersByTime(1000);
  for (const device of devices) {
    // A device without a connection during the game has to open it now.
    const hasMissedIt = device.gameId !== id && device.connectedAt + 2 * MAX_DELAY_MS > finishTime * 1000;
    if (hasMissedIt) device.playing.gotoGame(id, true);
  }
  vi.advanceTimersByTime(1000);
}

/**
 * Lets two users with three devices play games at random, over slow and breaking lines, in fake time. Whenever no
 * message is under way, and after each game, compares all devices with the service. Returns the differences, the
 * reasons for which games ended, and the kinds of messages that were lost.
 */
export function playManyGames(games: number, dice: Dice) {
  // `requestAnimationFrame` stays real: without frames during the test, no log or move list scrolls.
  const toFake = ['setTimeout', 'clearTimeout', 'setInterval', 'clearInterval', 'Date', 'performance'] as const;
  vi.useFakeTimers({ toFake: [...toFake], now: Date.parse('2026-01-01') });
  vi.spyOn(Math, 'random').mockImplementation(() => dice(1000) / 1000); // every run plays the same games
  onTestFinished(() => void vi.useRealTimers());
  for (const level of ['warn', 'error'] as const) vi.spyOn(console, level).mockReturnValue(); // about lost connections
  localStorage.clear();
  const service = new TestService();
  const weather = { dice, breaks: 0, lost: new Set<string>(), pending: new Set<object>() };
  const all = switchOn(service, weather, dice);
  const faults: string[] = [];
  const endings = new Set<string>();
  const ratings = new Map<string, number>();
  vi.advanceTimersByTime(5000);
  for (let i = 0; i < games && faults.length < MAX_FAULTS; i++) {
    const round = begin(i, service, weather, all);
    const { game, devices, isPeaceful } = round;
    const { record } = game;
    const report = (fault: string) => void faults.push(`${record.id} (${record.outcome?.reason}): ${fault}`);
    play(round, weather, report);
    weather.breaks = 0;
    bringBack(devices, record);
    compareEnds(game, devices, report);
    compareRatings(game, ratings, report);
    checkMoves(game, all[1] as TestDevice, report);
    const { faults: illegal, repeatedAt } = replay(record);
    illegal.forEach(report);
    if (isPeaceful && repeatedAt !== record.moves.length) report(`no draw after move ${repeatedAt}`);
    endings.add(record.outcome?.reason ?? '');
  }
  for (const { board } of all) board.destroy();
  document.querySelector('main')?.remove();
  return { faults, endings: [...endings], lost: [...weather.lost] };
}
