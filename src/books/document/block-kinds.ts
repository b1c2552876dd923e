/** What reader, editor, study mode and service know of a kind of block. */
interface BlockKind {
  /** Its class in the page. */
  className: string;
  title: 'problem_title' | 'game_title' | 'variation_title';
  /** What its list of moves calls itself. */
  moves: 'problem' | 'game' | 'repertoire-moves';
  /** It has an id that no other has, and goes when its moves are deleted. */
  isExercise: boolean;
}

/** The blocks of a book that hold moves under a title, by the names of their nodes. A new kind begins here. */
export const BLOCKS = {
  chess_problem: { className: 'chessproblem', title: 'problem_title', moves: 'problem', isExercise: true },
  chess_game: { className: 'chessgame', title: 'game_title', moves: 'game', isExercise: true },
  repertoire_moves: {
    className: 'repertoiremoves',
    title: 'variation_title',
    moves: 'repertoire-moves',
    isExercise: false,
  },
} as const satisfies Record<string, BlockKind>;

export type BlockName = keyof typeof BLOCKS;
export const isBlock = (type: string): type is BlockName => Object.hasOwn(BLOCKS, type);
export const BLOCK_NAMES = Object.keys(BLOCKS) as BlockName[];
export const EXERCISES: readonly string[] = BLOCK_NAMES.filter((name) => BLOCKS[name].isExercise);
