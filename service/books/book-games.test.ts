import type { Node } from 'prosemirror-model';
import { expect, onTestFinished, test } from 'vitest';
import type { GtmGameList, GtmGameToPlay, GtmScoreResult } from '../../src/analysis/masters/records.ts';
import { Solution } from '../../src/analysis/masters/solution.ts';
import { bookSchema } from '../../src/books/document/book-schema.ts';
import { atOnce } from '../../src/foundation/util/slices.ts';
import type { Engines } from '../engine/engine.ts';
import { GuessedGames } from '../masters/guessed-games.ts';
import { startService } from '../server.ts';
import { Store } from '../storage/store.ts';
import { connect } from '../test-client.ts';
import type { Book } from './book.ts';
import { BookGames } from './book-games.ts';
import { shortGames } from './texts/short-games.ts';
import { bind, chapter, game, p } from './writing.ts';

test('whoever has asked before the author changed a book does not bring its old games back', () => {
  const store = new Store();
  const guessed = new GuessedGames(store);
  let text: Node = bind(shortGames);
  const book = { id: 1001, read: () => text } as Book;
  const games = new BookGames(store, guessed, {} as Engines, [], () => [book]);
  const early = games.renew(1, book.id);
  early.next();
  text = chapter('One', p('No games.'));
  atOnce(games.renew(2, book.id))();
  atOnce(early)();
  expect(games.ofBook(book.id, 1)).toEqual([]);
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
  const blocks = [
    game('Short', '[White "Anna"]\n\n1. e4 (1. d4) 1... e5 2. Nf3 { Good } *', 'white'),
    game('Ending', ENDING, 'white'),
    game('Tiny', '1. d4', 'black'),
    game('Broken', '1. e9', 'white'),
  ].map((node) => node.type.create({ ...node.attrs, 'data-uuid': node.firstChild?.textContent }, node.content));
  const doc = { type: 'doc', content: [{ type: 'book', content: [chapter('One', ...blocks).toJSON()] }] };
  const { docId: cid } = await anna<{ docId: number }>('create-book', { title: 'Mine', doc });
  const report = await anna('import-gtm-games-from-book', { bookId: cid });
  const errors = ['Tiny', 'Broken'].map((uuid) => ({ error: 'noGTMMovelistPgn', uuid }));
  expect(report).toMatchObject({ newQueued: { length: 2 }, errors });

  const open = (send: typeof anna, gtmGameId: unknown) =>
    send<GtmGameToPlay>('get-gtm-game-to-play', { gtmGameId, isUuid: typeof gtmGameId === 'string', cid });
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
  const short = await open(anna, 'Short');
  expect(short).toMatchObject({
    white_name: 'Anna',
    black_name: '',
    is_rated: true,
    content_pgn: expect.stringContaining('Good'),
  });
  expect(Solution.read(short.pgn).next.variations).toHaveLength(20);
  const ending = await open(anna, 'Ending');
  expect(await finish(ending)).toEqual([
    ['2.Qf7+', 1],
    ['3.Qh7#', 1],
  ]);

  // Nobody else gets at them, not even by their numbers.
  const listed = async (send: typeof anna) => {
    const { games } = await send<GtmGameList>('get-gtm-gameslist', {});
    return games.filter(({ content_id }) => content_id === cid).map(({ title }) => title);
  };
  expect([await listed(anna), await listed(berta)]).toEqual([['Short', 'Ending'], []]);
  for (const id of ['Short', short.playgm_id]) await expect(open(berta, id)).rejects.toThrow('noSuchGame');
  expect(await berta('get-gtm-game-details', { gameId: short.game_id })).not.toHaveProperty('white');
  expect((await fetch(`${service.url}/gamedb/game/${short.game_id}/8`)).status).toBe(404);

  // Whoever is guessing a game that the author changes goes on with the old one.
  const steps: object[] = [];
  bookSchema.nodeFromJSON(doc).descendants(({ text }, pos) => {
    const place = pos + Number(text?.indexOf('Nf3'));
    if (place >= pos) steps.push({ stepType: 'replace', from: place, to: place + 1, slice: { content: [QUEEN] } });
  });
  await anna('collab-steps-to-server', { bookId: cid, version: 1, steps, clientID: 1 });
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

  await anna('delete-book', { bookId: cid });
  await expect(finish(ending)).rejects.toThrow('noSuchGame');
});
