/*
 * Asks the game rooms' component for games, results and vacations, and turns its replies and the
 * rooms' messages into `xmppcomms:` events. Replies come back through the `onResult` of each
 * request, messages through `onInvite` and `onGameRoomMessage`; running games from both ways meet
 * in `_processGameStateMessages`. There and for moves, the user's own part is fired as a separate
 * event before the one with everything. Nothing is stored here, so listeners have to keep what
 * they need.
 */
import { COLOUR_UNSET } from '../../chess/piece.ts';
import { Logger } from '../../foundation/logger.ts';
import { type GameState, readGameState } from '../model/game-state.ts';
import { parseAddress, SERVER } from './addresses.ts';
import type { DrawNotice, RoomMove } from './events.ts';
import { ratingTypes, type ServiceAccess } from './service-access.ts';
import { type Attributes, find, findAll, isError, read, readNumber } from './stanza.ts';

const log = new Logger('xmpp');

/** Selects the running games to get news of. */
export type GameFilter = Attributes & { rating_type?: string | string[] };

/** Requests and readers for news of games, running and finished, and of the players' vacations. */
export function gameNews(service: ServiceAccess) {
  // The methods call each other through this constant and not through `this`, so they also work
  // when passed on as plain functions.
  const news = {
    /**
     * Requests running games, and news of them from then on: the user's own, or those of all players that pass the
     * filter.
     */
    subscribeGames(
      ownGames: boolean,
      filter: GameFilter = {},
      id = 'defsub',
      onError?: (ownGames: boolean, filter: Attributes, id: string, refusal: Element | undefined) => void,
    ): void {
      // The id names the subscription, and `cancelGamesSubscription` needs the same one to end it.
      // It is written after the filter and so wins over a `subscribe` in there.
      const attributes = { ...filter, rating_type: ratingTypes(filter.rating_type), subscribe: id } as Attributes;
      if (ownGames) attributes.my_games = '1';
      service.ask(
        'gameroom',
        'get',
        { name: 'games', attributes },
        {
          onResult: (reply) => {
            const games = findAll(reply, 'game');
            // An empty reply about the user's own games is still told, so that listeners learn
            // that there are none. An empty reply about other games fires nothing.
            if (games.length > 0) news._processGameStateMessages(games, { ownGames, isReply: true });
            else if (ownGames) service.fire('xmppcomms:ourGameState', { games: [], isReply: true });
          },
          // Hands back the attributes as sent, including `subscribe` and perhaps `my_games`, not
          // the filter that the caller gave.
          onError: (refusal) => onError?.(ownGames, attributes, id, refusal),
        },
      );
    },

    cancelGamesSubscription(id = 'defsub'): void {
      // The default id matches that of `subscribeGames`, so both can be called without one.
      service.ask('gameroom', 'set', { name: 'subscribe-cancel', attributes: { id } }, { timeout: 0 });
    },

    /** Requests `num` finished games, newest first. All ended before `before`, in seconds since the epoch. */
    getEventLog(parameters: { num?: number; before?: number } = {}): void {
      const onResult = (reply: Element) => tellResults(service, reply);
      service.ask('gameroom', 'get', { name: 'events', attributes: parameters }, { onResult });
    },

    setVacationOn: (): void => news._setVacactionSleepStatus('vacation', 'start'),
    setVacationOff: (): void => news._setVacactionSleepStatus('vacation', 'end'),
    setSleepOn: (): void => news._setVacactionSleepStatus('sleep', 'start'),
    setSleepOff: (): void => news._setVacactionSleepStatus('sleep', 'end'),

    _setVacactionSleepStatus(type: 'vacation' | 'sleep', state: 'start' | 'end'): void {
      const onResult = (reply: Element) => {
        // A reply that contains games is read like the event log; one without them needs no event.
        if (find(reply, 'game')) tellResults(service, reply);
      };
      service.ask('gameroom', 'set', { name: 'vacation', attributes: { type, state } }, { isRepeated: true, onResult });
    },

    getVacationStatus(parameters: Attributes = {}): void {
      const onResult = (reply: Element) => {
        const vacation = find(reply, 'vacation');
        // Without this element there is no status to tell. An empty one does fire, with two empty
        // lists.
        if (!vacation) return;
        service.fire('xmppcomms:vacationStatus', {
          remainingVacationStates: findAll(vacation, 'remain').map((state) => ({
            type: state.getAttribute('type'),
            timeLeft: readNumber(state, 'time'),
            atTime: readNumber(state, 'at'),
          })),
          activeVacationStates: findAll(vacation, 'active').map((state) => ({
            type: state.getAttribute('type'),
            start: readNumber(state, 'start'),
          })),
        });
      };
      service.ask('gameroom', 'get', { name: 'vacation', attributes: parameters }, { onResult });
    },

    onInvite(message: Element): void {
      const from = message.getAttribute('from');
      const { node: nickname, domain } = parseAddress(message.getAttribute('to'));
      const isForUs = nickname === service.username && domain === SERVER;
      // The invitation must come from a room and be addressed to this user on the playing server.
      // Errors are left out because an error can carry the content of the message that failed,
      // `invite` included.
      if (!from || !find(message, 'invite') || !service.senders.isRoom(from) || !isForUs || isError(message)) return;
      service.fire('xmppcomms:gameInvite', { gameId: from, nickname });
    },

    /** Reads a message from a game room, or from the component for all rooms. Messages from occupants are chat. */
    onGameRoomMessage(message: Element): void {
      const from = message.getAttribute('from');
      if (!service.senders.isRoomOrRoomComponent(from) || isError(message)) return;
      // The order counts: the first kind found is read and the rest of the message is skipped. A
      // message with both a `game` and a `move` is read as a game state only.
      const readers: Record<string, (elements: Element[]) => void> = {
        // True only for a message from a single room, not for one from the component for all
        // rooms.
        game: (games) => news._processGameStateMessages(games, { isGameRoomState: service.senders.isRoom(from) }),
        move: (moves) => news._processGameMoveMessages(moves),
        vacation: (changes) => news._processGameVacationMessages(changes, parseAddress(from).node),
        'offer-draw': (offers) => news._processOfferDrawMessages(offers),
        'reject-draw': (rejects) => news._processRejectDrawMessages(rejects),
      };
      for (const [name, reader] of Object.entries(readers)) {
        const elements = findAll(message, name);
        if (elements.length === 0) continue;
        reader(elements);
        return;
      }
    },

    /** Reads games from a reply or a message. */
    _processGameStateMessages(
      elements: readonly Element[],
      { ownGames = false, isReply = false, isGameRoomState = false },
    ): void {
      const games = readGames(elements, service.username);
      // A message without readable games tells nothing, but a reply goes on, so that whoever asked
      // gets an answer even if it is empty.
      if (games.length === 0 && !isReply) return;
      const ours = games.filter((game) => game.ourColour !== COLOUR_UNSET);
      // A message with three games, one of them the user's, fires `ourGameState` with one and then
      // `gameState` with three. A reply about all players' games fires only `gameState`, even if
      // the user plays in one of them.
      if (ownGames || (!isReply && ours.length > 0)) service.fire('xmppcomms:ourGameState', { games: ours, isReply });
      service.fire('xmppcomms:gameState', { games, ourGames: ownGames, isGameRoomState });
    },

    _processGameMoveMessages(elements: readonly Element[]): void {
      const moves = elements.map(readRoomMove);
      // The user's own moves count as much as those of the opponent. They are fired twice, here
      // and among all moves below.
      const ours = moves.filter(({ player, opponent }) => player === service.username || opponent === service.username);
      if (ours.length > 0) service.fire('xmppcomms:ourGameMoves', { moves: ours });
      service.fire('xmppcomms:gameMoves', { moves });
    },

    _processGameVacationMessages(elements: readonly Element[], name: string): void {
      const vacationUpdates = elements.map((element) => ({
        name,
        type: element.getAttribute('type') ?? '',
        user: element.getAttribute('user') ?? '',
        state: element.getAttribute('state') ?? '',
      }));
      service.fire('xmppcomms:vacationGameUpdates', { vacationUpdates });
    },

    _processOfferDrawMessages(elements: readonly Element[]): void {
      service.fire('xmppcomms:drawOffers', { drawOffers: elements.map(readDrawNotice) });
    },

    _processRejectDrawMessages(elements: readonly Element[]): void {
      service.fire('xmppcomms:drawRejects', { drawRejects: elements.map(readDrawNotice) });
    },
  };
  return news;
}

function tellResults(service: ServiceAccess, reply: Element): void {
  const results = find(reply, 'game_results');
  // A reply without `game_results` is ignored, while an empty one fires an empty list.
  if (!results) return;
  service.fire('xmppcomms:eventLog', { game_results: readGames(findAll(results, 'game'), service.username) });
}

/** Reads the games from their elements. Skips those that can't be read. */
function readGames(elements: readonly Element[], username: string): GameState[] {
  // An unreadable game becomes an empty list, which `flatMap` drops: of three elements with one
  // unreadable, two games remain. The error is logged once, however many are missing.
  const games = elements.flatMap((element) => readGameState(element, username) ?? []);
  if (games.length < elements.length) log.error('unreadable game');
  return games;
}

/**
 * The game's id is taken from the player's address in the room: "g1@rooms/bob" gives the game "g1"
 * and the player "bob". Unlike `readGames`, this throws if a player is missing, so one such
 * element keeps the whole message from being told. Other missing attributes become empty texts.
 */
function readDrawNotice(element: Element): DrawNotice {
  const player = element.getAttribute('player');
  const opponent = element.getAttribute('opponent');
  if (!player || !opponent) throw new Error('a room names no players');
  return {
    gameId: parseAddress(player).node,
    player: parseAddress(player).resource,
    opponent: parseAddress(opponent).resource,
    side: element.getAttribute('side') ?? '',
    post_position: element.getAttribute('post_position') ?? '',
    ply: element.getAttribute('ply') ?? '',
  };
}

/**
 * A move has all the fields of a draw notice, and fails in the same way without players.
 * `abort_time` is present only if the room sent one, because spreading undefined adds no key. The
 * move itself is the element's text, trimmed of the space around it.
 */
function readRoomMove(element: Element): RoomMove {
  const abortTime = read(element, 'abort-diff-time');
  return {
    ...readDrawNotice(element),
    white_time: element.getAttribute('white-time') ?? '',
    black_time: element.getAttribute('black-time') ?? '',
    ...(abortTime && { abort_time: abortTime }),
    move: (element.textContent ?? '').trim(),
  };
}
