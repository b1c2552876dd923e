/*
 * Tests how games in an author's book become games to guess: in what order they are judged, who
 * can reach them and which old ones stay after a change. The first three tests use `openBooks`,
 * which joins a real store to a faked engine and to texts that can be swapped. The last one runs a
 * whole service with two users, as one long sequence in which later parts rely on the book, games
 * and attempts of the earlier ones.
 */
import type { Node } from 'prosemirror-model';
import { expect, onTestFinished, test } from 'vitest';
import type { GtmGameList, GtmGameToPlay, GtmScoreResult } from '../../src/analysis/masters/records.ts';
import { Solution } from '../../src/analysis/masters/solution.ts';
import { bookSchema } from '../../src/books/document/book-schema.ts';
import type { BoardState } from '../../src/chess/board-state.ts';
import { atOnce } from '../../src/foundation/util/slices.ts';
import type { Engines } from '../engine/engine.ts';
import { Attempts } from '../masters/attempts.ts';
import { GuessedGames } from '../masters/guessed-games.ts';
import type { MasterGame } from '../masters/master-games.ts';
import { startService } from '../server.ts';
import { Store } from '../storage/store.ts';
import { connect } from '../test-client.ts';
import type { Book } from './book.ts';
import { BookGames } from './book-games.ts';
import { shortGames } from './texts/short-games.ts';
import { bind, chapter, game, p } from './writing.ts';

/** A text in which White's moves are guessed, or another side's. The games have their titles as ids, too. */
function textWith(...games: [title: string, pgn: string, side?: 'black' | 'white'][]): Node {
  const blocks = games.map(([title, pgn, side = 'white']) => {
    const { type, attrs, content } = game(title, pgn, side);
    return type.create({ ...attrs, 'data-uuid': title }, content);
  });
  return chapter('One', ...blocks);
}

/** The games of the books 1, 2 and so on, which belong to the users 1, 2 and so on. */
function openBooks(...texts: Node[]) {
  const store = new Store();
  const attempts = new Attempts(store);
  const judged: string[] = [];
  // This faked engine notes the title at each call, so a game judged in parts is listed several
  // times. It has the same opinion of every candidate move.
  const engines = {
    async judge(positions: readonly BoardState[], { title }: MasterGame) {
      judged.push(title ?? '');
      const opinions = (position: BoardState) => position.getCandidateMoves().map((move) => [move.toLALG(), ['0']]);
      return { analysis: [], difficulty: positions.map((position) => Object.fromEntries(opinions(position))) };
    },
  };
  // The text is looked up at each read, so a test changes a book by replacing its entry in
  // `texts`.
  const books = (id: number) => [{ id, read: () => texts[id - 1] } as Book];
  const games = new BookGames(store, new GuessedGames(store, attempts), engines as unknown as Engines, books);
  const open = (id: number) => atOnce(games.renew(id, id))();
  return { store, attempts, judged, texts, games, open };
}

test('whoever has asked before the author changed a book does not bring its old games back', () => {
  const { games, texts, open } = openBooks(bind(shortGames));
  const early = games.renew(1, 1);
  // This pass pauses at its first step while a newer one runs to the end. Finishing it afterwards
  // must not add games again.
  early.next();
  texts[0] = chapter('One', p('No games.'));
  open(1);
  atOnce(early)();
  expect([...games.ofBook(1, 1)]).toEqual([]);
});

test('the readers of books take turns, even in a long game, and whoever wants to play comes before the rest of his book', async () => {
  const { games, judged, open } = openBooks(
    textWith(['A1', 'Nf3 Nf6 Ng1 Ng8 '.repeat(7)], ['A2', '1. a4'], ['A3', '1. b3'], ['A4', '1. b4']),
    textWith(['B1', '1. a3'], ['B2', '1. a4']),
  );
  open(1);
  open(2);
  await games.prepare(Number(games.find('A4', 1, 1)?.id), 1);
  // The 28 half-moves of A1 reach the engine in three calls, with B1 and B2 in between. A4 is
  // asked for by `prepare`, so it overtakes the rest of A1 as well as A2 and A3.
  await expect.poll(() => judged).toEqual(['A1', 'B1', 'A4', 'A1', 'B2', 'A1', 'A2', 'A3']);
});

test('of the games that an author has changed and tried, only those remain that somebody is guessing now', () => {
  const { store, attempts, games, texts, open } = openBooks(textWith(['A', '1. a3']));
  const stored = () => Object.values(store.records<MasterGame>('authors-games')).map(({ moves }) => moves);
  const begin = (userId: number) => attempts.current(userId, Number(games.find('A', 1, 1)?.id));
  open(1);
  begin(2);
  for (const move of ['a4', 'b3', 'b4', 'c3']) {
    begin(1);
    texts[0] = textWith(['A', `1. ${move}`]);
    open(1);
  }
  // User 2 stays at a3 throughout. User 1 starts each version just before it is replaced, so his
  // last start was b4, and a4 and b3 have nobody left. c3 is the present text.
  expect(stored()).toEqual(['a2a3', 'b2b4', 'c2c3']);
  games.removeBook(1);
  expect(stored()).toEqual([]);
});

const QUEEN = { type: 'text', text: 'Q' };
const ENDING = '[SetUp "1"]\n[FEN "7k/8/5QK1/8/8/8/8/8 b - - 0 1"]\n\n1... Kg8 2. Qf7+ Kh8 3. Qh7#';

test("an author's own games are judged by an engine, and guessed by his readers to the end", async () => {
  const service = await startService();
  onTestFinished(() => service.close());
  const enter = async (name: string) => {
    const socket = await connect(service, name);
    onTestFinished(() => socket.close());
    return <Reply>(message: string, data: object) => socket.sendPromise<Reply>(data, message);
  };
  const [anna, berta] = [await enter('anna'), await enter('berta')];
  // Only the first two can be guessed. Tiny leaves Black no move, Broken names a square that
  // doesn't exist, and Endless runs to 800 half-moves.
  const text = textWith(
    ['Short', '[White "Anna"]\n\n1. e4 (1. d4) 1... e5 2. Nf3 { Good } *'],
    ['Ending', ENDING],
    ['Tiny', '1. d4', 'black'],
    ['Broken', '1. e9'],
    ['Endless', `${'Nf3 Nf6 Ng1 Ng8 '.repeat(200)}`],
  );
  const doc = { type: 'doc', content: [{ type: 'book', content: [text.toJSON()] }] };
  const { docId: cid } = await anna<{ docId: number }>('create-book', { title: 'Mine', doc });
  const report = await anna('import-gtm-games-from-book', { bookId: cid });
  const errors = [
    { error: 'noGameIdFound', uuid: 'Tiny' },
    { error: 'noGTMMovelistPgn', uuid: 'Broken' },
    { error: 'noGameIdFound', uuid: 'Endless' },
  ];
  expect(report).toMatchObject({ newQueued: { length: 2 }, errors });

  const open = (send: typeof anna, gtmGameId: unknown) =>
    send<GtmGameToPlay>('get-gtm-game-to-play', { gtmGameId, isUuid: typeof gtmGameId === 'string', cid });
  // Plays a game to its end as Anna by guessing the solution's own moves. `colour` is the parity
  // of the plies to guess: Ending starts with Black, so White's moves are plies 1 and 3 there, but
  // 0 and 2 in Short. The loop ends at the first reply with `historyMoves`.
  const finish = async ({ playgm_id, playgm_attempt_id: aid, pgn }: GtmGameToPlay) => {
    const solution = Solution.read(pgn);
    const colour = solution.game.startFen.includes(' b ') ? 1 : 0;
    for (let ply = 0; ; ply++) {
      const move = solution.advance();
      if (ply % 2 !== colour) continue;
      const guess = { playgm_id, aid, s: 1, f: move.toFen(), gml: move.toLALG(), uml: move.toLALG() };
      const { historyMoves } = await anna<GtmScoreResult>('gtm-score-move', guess);
      if (historyMoves) return historyMoves.map(({ gm_move_pgn, score }) => [gm_move_pgn, score]);
    }
  };
  const ending = await open(anna, 'Ending');
  expect(await finish(ending)).toEqual([
    ['2.Qf7+', 1],
    ['3.Qh7#', 1],
  ]);
  const short = await open(anna, 'Short');
  expect(short).toMatchObject({
    white_name: 'Anna',
    black_name: '',
    is_rated: true,
    content_pgn: expect.stringContaining('Good'),
  });
  // White has twenty legal first moves, 16 by pawns and 4 by knights, and the judged game has as
  // many variations there.
  expect(Solution.read(short.pgn).next.variations).toHaveLength(20);

  // Nobody else gets at them, not even by their numbers.
  const listed = async (send: typeof anna, book = {}) => {
    const { games } = await send<GtmGameList>('get-gtm-gameslist', book);
    return games.filter(({ content_id }) => content_id === cid).map(({ title }) => title);
  };
  for (const book of [{}, { cid }]) {
    expect([await listed(anna, book), await listed(berta, book)]).toEqual([['Short', 'Ending'], []]);
  }
  for (const id of ['Short', short.playgm_id]) await expect(open(berta, id)).rejects.toThrow('noSuchGame');
  expect(await berta('get-gtm-game-details', { gameId: short.game_id })).not.toHaveProperty('white');
  expect((await fetch(`${service.url}/gamedb/game/${short.game_id}/8`)).status).toBe(404);
  const isLegal = { targetType: 1, targetId: short.playgm_id, subId: 0, tagId: 31, suggMove: '1.e4', forAgainst: 1 };
  await expect(berta('tag-vote', isLegal)).rejects.toThrow('noSuchTarget');

  // Whoever is guessing a game that the author changes goes on with the old one.
  const steps: object[] = [];
  // Turns the N of the first Nf3 in each text into a Q. Nodes without text give NaN and texts
  // without Nf3 give `pos - 1`, and neither passes the check. Each step swaps one character for
  // one, so places found in the old document still hold for later steps.
  bookSchema.nodeFromJSON(doc).descendants(({ text }, pos) => {
    const place = pos + Number(text?.indexOf('Nf3'));
    if (place >= pos) steps.push({ stepType: 'replace', from: place, to: place + 1, slice: { content: [QUEEN] } });
  });
  await anna('collab-steps-to-server', { bookId: cid, version: 1, steps, clientID: 1 });
  // The id in the book now leads to a new game, while the number in `short` still leads to the old
  // one.
  const changed = await open(anna, 'Short');
  expect(changed.playgm_id).not.toBe(short.playgm_id);
  expect(await finish(short)).toEqual([
    ['1.e4', 1],
    ['2.Nf3', 1],
  ]);
  expect(await finish(changed)).toEqual([
    ['1.e4', 1],
    ['2.Qf3', 1],
  ]);

  // Deleting the book takes its games along, even for somebody who has opened one, so the next
  // guess fails.
  await anna('delete-book', { bookId: cid });
  await expect(finish(ending)).rejects.toThrow('noSuchGame');
});
