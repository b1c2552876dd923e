/** What reader, editor, study mode and service know of a kind of block. */
interface BlockKind {
  title: 'problem_title' | 'game_title' | 'variation_title';
  /** What its list of moves calls itself. */
  moves: 'problem' | 'game' | 'repertoire-moves';
  /** It has an id that no other has, and goes when its moves are deleted. */
  isExercise: boolean;
}

/** The blocks of a book that hold moves under a title, by the names of their nodes. A new kind begins here. */
export const BLOCKS = {
  chess_problem: { title: 'problem_title', moves: 'problem', isExercise: true },
  chess_game: { title: 'game_title', moves: 'game', isExercise: true },
  repertoire_moves: { title: 'variation_title', moves: 'repertoire-moves', isExercise: false },
} as const satisfies Record<string, BlockKind>;

export type BlockName = keyof typeof BLOCKS;
export const isBlock = (type: string): type is BlockName => Object.hasOwn(BLOCKS, type);
export const BLOCK_NAMES = Object.keys(BLOCKS) as BlockName[];
export const EXERCISES: readonly string[] = BLOCK_NAMES.filter((name) => BLOCKS[name].isExercise);

/** The class of a block, or of its title, in the page. */
export const classOf = (nodeName: string) => nodeName.replaceAll('_', '');

// What finds them in the page.
const selectorOf = (...names: string[]) => names.map((name) => `.${classOf(name)}`).join();
export const PROBLEM = selectorOf('chess_problem');
export const GAME = selectorOf('chess_game');
export const VARIATION = selectorOf('repertoire_moves');
export const EXERCISE = selectorOf(...EXERCISES);
export const BLOCK = selectorOf(...BLOCK_NAMES);
export const BLOCK_TITLE = selectorOf(...BLOCK_NAMES.map((name) => BLOCKS[name].title));
