/*
 * Checks when a search for a position switches to another repertoire. The current one, Short, is
 * filled from games, and a stub controller records the name of each repertoire that the search
 * opens.
 */
import { expect, test, vi } from 'vitest';
import { BoardSetupPanel } from '../../board/setup/board-setup-panel.ts';
import { readGame } from '../../chess/test-games.ts';
import type { DialogElement } from '../../ui/notices/dialog.ts';
import type { RepertoireController } from '../control/repertoire-controller.ts';
import { openRepertoires } from '../model/test-repertoire.ts';
import { _findInOpeningTree } from './find-position.ts';

// After 1.e4 e5 Short has no further move, but Vienna goes on with Nc3. After 1.e4 c5 Vienna has
// nothing, so Short stays. After 1.d4 d5 Short has c4 but no move that leads there, while Vienna
// has one.
test.each([
  ['1.e4 e5', 'rnbqkbnr/pppp1ppp/8/4p3/4P3/8/PPPP1PPP/RNBQKBNR w KQkq - 0 2', ['Vienna']],
  ['1.e4 c5', 'rnbqkbnr/pp1ppppp/8/2p5/4P3/8/PPPP1PPP/RNBQKBNR w KQkq - 0 2', []],
  ['1.d4 d5', 'rnbqkbnr/ppp1pppp/8/3p4/3P4/8/PPP1PPPP/RNBQKBNR w KQkq - 0 2', ['Vienna']],
])(
  'a search for %s leaves the current repertoire if only another one leads there or goes on from there',
  (_, fen, opened) => {
    const repertoires = openRepertoires(
      { name: 'Short', lines: [] },
      { name: 'Vienna', lines: ['e4 e5 Nc3', 'd4 d5'] },
    );
    // No move leads to the start of the last game.
    const apart = '[FEN "rnbqkbnr/ppp1pppp/8/3p4/3P4/8/PPP1PPPP/RNBQKBNR w KQkq - 0 2"]\n\n2. c4';
    const games = ['1. e4 e5', '1. e4 c5', apart].map((text) => readGame(text));
    repertoires[0]?.fillRepFromGames(games, 0, 0);
    // No dialog opens. The spy only keeps the options, whose callback is then called as if a
    // position had been chosen.
    const dialog = vi.spyOn(BoardSetupPanel, 'createDialog').mockReturnValue({} as DialogElement);
    const found: string[] = [];
    _findInOpeningTree({
      getCurrentRepertoire: () => repertoires[0],
      getCurrentRepertoireContainer: () => ({ getAllRepertoires: () => repertoires }),
      setCurrentRepertoire: ({ name }: { name: string }) => found.push(name),
      forceJumpToFen: () => {},
    } as unknown as RepertoireController);
    dialog.mock.lastCall?.[0]?.usePositionCallback?.(fen);
    expect(found).toEqual(opened);
  },
);
