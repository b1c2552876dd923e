/*
 * Plays a short game through a running service, over sockets as the app does, and checks scores,
 * ratings, attempts and what a user gets to see. `start` brings up a service whose one master's
 * game is `GAME`, and its `signIn` wraps a new connection in a `Player`. A player follows the game
 * in the solution that came with it, so `open` has to come before skipping or guessing. The
 * verdicts are made by `judge`, which keeps the expected scores independent of an engine.
 */
import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test } from 'vitest';
import type {
  GtmGameDetails,
  GtmGameListEntry,
  GtmGameToPlay,
  GtmScoreResult,
} from '../../src/analysis/masters/records.ts';
import { Solution } from '../../src/analysis/masters/solution.ts';
import { BoardState, INITIAL_FEN } from '../../src/chess/board-state.ts';
import type { WebSocketClient } from '../../src/foundation/net/socket.ts';
import { play } from '../input/positions.ts';
import { connect, startWithoutProblems } from '../test-client.ts';
import type { MasterGame } from './master-games.ts';

/**
 * 13 plies, so White has seven moves to guess, at plies 0 to 12.
 */
const MOVES = 'e2e4 e7e5 g1f3 d7d6 f1c4 c8g4 b1c3 g7g6 f3e5 g4d1 c4f7 e8e7 c3d5';

/** For each of White's moves: "a2a3" is better, "h2h3" a little worse, and all others lose two pawns. */
function judge(): string[] {
  const state = new BoardState(INITIAL_FEN);
  return MOVES.split(' ').flatMap((played, ply) => {
    const values: Record<string, number> = { a2a3: 95, [played]: 30, h2h3: 15 };
    // The moves have to be listed before `play` changes the position. Black's moves are played as
    // well, but add no entry.
    const moves = state.getCandidateMoves().map((move) => move.toLALG());
    play(state, played);
    const value = (move: string) => values[move] ?? -170;
    return ply % 2
      ? []
      : [
          moves
            .sort((a, b) => value(b) - value(a))
            .map((move) => `${value(move)} ${move}`)
            .join(),
        ];
  });
}

const GAME: MasterGame = {
  white: 'Anderssen',
  black: 'Pupil',
  date: '1851.??.??',
  event: 'Lesson',
  site: 'Breslau',
  result: 'w',
  opening: 'Philidor Defence',
  eco: 'C41',
  colour: 'w',
  moves: MOVES,
  judged: judge(),
  depth: 12,
};

/** Guesses as the app does, with the game as it came to read from. */
class Player {
  readonly socket: WebSocketClient;
  game!: GtmGameToPlay;
  private _solution!: Solution;

  constructor(socket: WebSocketClient) {
    this.socket = socket;
  }

  /** Opens the game at the next move to guess. */
  async open(): Promise<GtmGameToPlay> {
    this.game = await this.socket.sendPromise({ gtmGameId: 1, isUuid: false }, 'get-gtm-game-to-play');
    const { pgn, game_ended, historyMoves, skippedOpening } = this.game;
    this._solution = Solution.read(pgn);
    // Each guess takes two plies, the master's move and the reply: after 4 skipped plies and one
    // guess, the next move is at ply 6. The history of a finished game belongs to the earlier
    // attempt, and the new one begins right after the opening.
    this._pass(skippedOpening + (game_ended ? 0 : 2 * historyMoves.length));
    return this.game;
  }

  async skip(): Promise<number> {
    const request = { gameId: this.game.game_id, fens: this._solution.fens() };
    const { plySkipped } = await this.socket.sendPromise<{ plySkipped: number }>(request, 'skip-gtm-opening');
    // An odd number would end before a Black move, so one more ply leads to White's next.
    this._pass(plySkipped + (plySkipped % 2));
    return plySkipped;
  }

  /** Sends a guess, the master's move unless another is named, and stays where it is. */
  send(uml?: string, claims = {}): Promise<GtmScoreResult> {
    const { next } = this._solution;
    const { playgm_id, playgm_attempt_id: aid } = this.game;
    const gml = next.toLALG();
    // `claims` come last, so a test can replace any field. The service takes no notice of `lm`: it
    // knows from its own moments which guess is the last.
    const request = { playgm_id, aid, s: 9, f: next.toFen(), gml, uml: uml ?? gml, lm: false, ...claims };
    return this.socket.sendPromise(request, 'gtm-score-move');
  }

  async guess(move?: string): Promise<GtmScoreResult> {
    const reply = await this.send(move);
    // The game goes on with the master's move, whatever was guessed. When the guess is rejected,
    // this line isn't reached and the place stays the same.
    this._pass(2);
    return reply;
  }

  async finish(): Promise<GtmScoreResult> {
    const reply = await this.guess();
    // The history comes with the answer to the last guess, which ends the recursion.
    return reply.historyMoves ? reply : this.finish();
  }

  async entry(): Promise<GtmGameListEntry | undefined> {
    return (await this.socket.sendPromise<{ games: GtmGameListEntry[] }>({}, 'get-gtm-gameslist')).games[0];
  }

  private _pass(plies: number): void {
    for (let i = 0; i < plies; i++) this._solution.advance();
  }
}

async function start(folder?: string) {
  const service = await startWithoutProblems({ folder, masterGames: [GAME] });
  const sockets: WebSocketClient[] = [];
  const stop = async () => {
    // `splice` empties the list, so stopping twice doesn't close a socket twice.
    for (const socket of sockets.splice(0)) socket.close();
    await service.close();
  };
  // Without a name, the player is a guest.
  const signIn = async (username?: string) => {
    const socket = await connect(service, username);
    sockets.push(socket);
    return new Player(socket);
  };
  return { signIn, stop, url: service.url };
}

/** A service of its own for a test, with one user. */
async function openGame() {
  const { signIn, stop, url } = await start();
  onTestFinished(stop);
  const anna = await signIn('anna');
  await anna.open();
  return { anna, signIn, url };
}

test('a whole game is scored by the service’s own verdicts, and ends with all guesses', async () => {
  const { anna } = await openGame();
  expect(anna.game).toMatchObject({ game_ended: false, is_rated: true, skippedOpening: 0, historyMoves: [] });
  // The game is open but has no guess yet, so it is neither pending nor completed.
  expect(await anna.entry()).toMatchObject({ last_played: '', pending_count: 0, completed_count: 0, num_moves: 7 });
  const scores = [];
  for (const move of ['a2a3', 'h2h3', 'h2h4', undefined]) scores.push((await anna.guess(move)).score);
  // The master's move is worth 30 and scores 1. The better 95 gives 1.1, the slightly worse 15
  // gives 0.91, and -170 gives 0.27.
  expect(scores).toEqual([1.1, 0.91, 0.27, 1]);
  expect(await anna.entry()).toMatchObject({ pending_count: 1, completed_count: 0 });

  const { historyMoves = [], ...last } = await anna.finish();
  expect(historyMoves).toHaveLength(7);
  // The second guess is at ply 2, inside the opening of 4 plies. The best verdict is that on
  // "a2a3", which heads the list.
  expect(historyMoves[1]).toMatchObject({
    move_lalg: 'h2h3',
    gm_move_pgn: '2.Nf3',
    best_eval: { score: 95 },
    gm_eval: { score: 30, isMate: false, depth: 12 },
    played_eval: { score: 15 },
    seconds: 9,
    usedOpening: true,
  });
  // In a rated attempt the changes add up: the starting rating of 1500 and all seven of them give
  // the final rating.
  const sum = historyMoves.reduce((total, { rating_change }) => total + rating_change, 1500);
  expect(last.new_user_rating).toBeCloseTo(sum);
  expect(last).toMatchObject({ unrated: false, usedOpening: false });
  expect(await anna.entry()).toMatchObject({ pending_count: 0, completed_count: 1, result: '1-0' });
});

test('a guess counts only for the next move, and once', async () => {
  const { anna, signIn } = await openGame();
  const berta = await signIn('berta');
  await berta.open();
  // The claims of a mate and of a last move change neither the score nor the end of the attempt.
  const first = await anna.send('h2h4', { pe: { isMate: true, score: 1 }, lm: true });
  expect(first).toMatchObject({ score: 0.27 });
  expect(first).not.toHaveProperty('historyMoves');
  // The service finds the guess by its position and move, and answers from the record without
  // rating it again.
  expect(await anna.send('h2h4')).toEqual(first);
  // Another move for the same position is no repetition, and the next move to guess is already a
  // later one.
  await expect(anna.send('e2e4')).rejects.toThrow('notNextMove');

  // Each lie spoils one field of a guess that would otherwise count: an illegal move, a wrong
  // master's move, a position with other counters, another user's attempt, and an unknown game.
  const lies: [object, string][] = [
    [{ uml: 'e2e5' }, 'notNextMove'],
    [{ gml: 'd2d4' }, 'notNextMove'],
    [{ f: 'rnbqkbnr/pppppppp/8/8/8/8/PPPPPPPP/RNBQKBNR w KQkq - 4 3' }, 'notNextMove'],
    [{ aid: anna.game.playgm_attempt_id }, 'noSuchGame'],
    [{ playgm_id: 2 }, 'noSuchGame'],
  ];
  for (const [lie, code] of lies) await expect(berta.send('e2e4', lie)).rejects.toThrow(code);
  // None of the rejected guesses has left a trace in the attempt.
  expect((await berta.open()).historyMoves).toEqual([]);
});

test('a game goes on where it was left, on another device and after a restart', async () => {
  const folder = await mkdtemp(join(tmpdir(), 'deriri-'));
  onTestFinished(() => rm(folder, { recursive: true }));
  const before = await start(folder);
  const phone = await before.signIn('anna');
  const { playgm_attempt_id } = await phone.open();
  const skippedOpening = await phone.skip();
  expect(skippedOpening).toBe(4);
  const { score, new_user_rating } = await phone.guess('h2h3');
  const tablet = await before.signIn('anna');
  // What both the second device and the restarted service have to show.
  const left = { playgm_attempt_id, skippedOpening, is_rated: true, historyMoves: [{ score, new_user_rating }] };
  expect(await tablet.open()).toMatchObject(left);
  await expect(tablet.skip()).rejects.toThrow('alreadyGuessing');
  // The first service is closed before the second starts on the same folder, so what the second
  // knows was stored there.
  await before.stop();

  const after = await start(folder);
  onTestFinished(after.stop);
  const again = await after.signIn('anna');
  expect(await again.open()).toMatchObject(left);
  // Two of White's seven moves were skipped with the opening, which leaves five.
  expect((await again.finish()).historyMoves).toHaveLength(5);
});

test('a finished game can be looked at or played once more, without a rating', async () => {
  const { anna } = await openGame();
  await anna.skip();
  const { new_user_rating, historyMoves } = await anna.finish();
  const finished = { game_ended: true, is_rated: false, skippedOpening: 4, historyMoves };
  // Opening it again creates an unrated attempt. As that has no guess yet, the finished one is
  // shown, hence an ended game that isn't rated.
  expect(await anna.open()).toMatchObject(finished);
  // Refused although the new attempt has no guess, because a replay isn't rated. It has taken over
  // the 4 skipped plies.
  await expect(anna.skip()).rejects.toThrow('alreadyGuessing');
  const unrated = { unrated: true, new_user_rating, rating_change: 0, game_move_rating_change: 0 };
  const guess = await anna.guess('h2h4');
  expect(guess).toMatchObject(unrated);
  // The change that a rated attempt would have brought is still worked out, and a score of 0.27
  // would cost points.
  expect(guess.theoretical_rating_change).toBeLessThan(0);
  const begun = { game_ended: false, is_rated: false, historyMoves: [unrated], finishedMoves: historyMoves };
  expect(await anna.open()).toMatchObject(begun);
  const replay = await anna.finish();
  // The last finished attempt is shown, which is now the replay and not the rated one.
  expect(await anna.open()).toMatchObject({ ...finished, historyMoves: replay.historyMoves });
});

test('what others say about a game is kept from a user until the end', async () => {
  const { anna, signIn } = await openGame();
  const berta = await signIn('berta');
  const target = { targetId: 1, subId: 0 };
  const [comments, tags] = [
    { ...target, targetType: 5 },
    { ...target, targetType: 1, tagType: 0 },
  ];
  // Both vote for tag 0, and berta alone for tag 1.
  for (const [{ socket }, comment, tagIds] of [
    [anna, 'Mine', [0]],
    [berta, 'Take on f7!', [0, 1]],
  ] as const) {
    await socket.sendPromise({ ...comments, comment }, 'add-comment');
    for (const tagId of tagIds) {
      await socket.sendPromise({ ...tags, tagId, forAgainst: 1, fromDescriptionDialog: true }, 'tag-vote');
    }
  }
  const seen = async () => ({
    comments: (await anna.socket.sendPromise<{ comments: object[] }>(comments, 'get-comments')).comments.length,
    votes: (await anna.socket.sendPromise<{ tags: { vote_sum: number }[] }>(tags, 'get-tags')).tags.map(
      ({ vote_sum }) => vote_sum,
    ),
  });
  // Until the end, anna sees her own comment and her own vote, but nothing of berta's.
  expect(await seen()).toEqual({ comments: 1, votes: [1] });
  await anna.finish();
  // Now berta's comment is there, tag 0 has two votes, and tag 1 appears with one.
  expect(await seen()).toEqual({ comments: 2, votes: [2, 1] });
});

test('the game’s own page shows all its moves', async () => {
  const { anna, url } = await openGame();
  const details = (gameId: number) => anna.socket.sendPromise<GtmGameDetails>({ gameId }, 'get-gtm-game-details');
  const { game_id, ...facts } = await details(anna.game.game_id);
  expect(facts).toMatchObject({ white: 'Anderssen', opening_name: 'Philidor Defence', result: 'w' });
  expect(await (await fetch(`${url}/gamedb/game/${game_id}/8`)).text()).toContain('7.Nd5# 1-0');
  // Details are looked up by source id. The id for playing, 1, lies below the first of those, so
  // no game is found.
  expect(await details(anna.game.playgm_id)).not.toHaveProperty('game_id');
});

test('guests guess nothing', async () => {
  const { signIn } = await openGame();
  const guest = await signIn();
  // The session is checked before any game is looked up, so both requests fail alike.
  for (const request of [guest.entry(), guest.open()]) await expect(request).rejects.toThrow('notLoggedIn');
});
