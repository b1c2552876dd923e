import { translate } from '../../foundation/i18n/translate.ts';

/** The properties of a kind of block, for the reader, the editor, the study mode and the service. */
interface BlockKind {
  title: 'problem_title' | 'game_title' | 'variation_title';
  /** What the editor shows in an empty title. */
  placeholder: () => string;
  /** The `data-type` of its list of moves. */
  moves: 'problem' | 'game' | 'repertoire-moves';
  /** Whether each block has a unique id, and is deleted together with its moves. */
  isExercise: boolean;
  /** The block's attributes with their defaults. */
  attributes: Record<string, unknown>;
}

/** The blocks of a book that hold moves under a title, by the names of their nodes. To add a new kind, begin here. */
export const BLOCKS = {
  chess_problem: {
    title: 'problem_title',
    placeholder: () => translate('Problem title'),
    moves: 'problem',
    isExercise: true,
    attributes: {
      'data-problemid': null,
      'data-bookproblemid': null,
      'data-truncateply': 0,
      'data-problemstartply': null,
      'data-use-play-best-alts': false,
      'data-use-optional-play-best-alts': false,
      'data-use-show-best-alts': false,
      'data-use-auto-show-best-alts': false,
      'data-use-optional-show-best-alts': false,
      'data-use-opponent-alts': false,
      'data-use-solution-alts': false,
      'data-use-auto-show-best-alts-for-annoying-alts': false,
      'data-use-auto-create-opponent-alts': false,
      'data-use-first-move-alternative': false,
      'data-instructional': false,
      'data-mover-on-bottom': false,
      'data-colouronbottom': null,
      'has-premove': false,
      'data-uuid': null,
      content_num: null,
    },
  },
  chess_game: {
    title: 'game_title',
    placeholder: () => translate('Game title'),
    moves: 'game',
    isExercise: true,
    attributes: {
      gtm: null,
      gtm_id: null,
      gtm_game_id: null,
      play_as_colour: null,
      content_num: null,
      short_title: null,
      suppress_header: null,
      'data-colouronbottom': null,
      'data-uuid': null,
    },
  },
  repertoire_moves: {
    title: 'variation_title',
    placeholder: () => translate('Variation title'),
    moves: 'repertoire-moves',
    isExercise: false,
    attributes: {
      'data-uuid': null,
      'data-opening-colour': null,
      'data-variation-start-moves': null,
      'data-variation-folder': null,
      'data-colouronbottom': null,
    },
  },
} as const satisfies Record<string, BlockKind>;

export type BlockName = keyof typeof BLOCKS;
export const isBlock = (type: string): type is BlockName => Object.hasOwn(BLOCKS, type);
export const BLOCK_NAMES = Object.keys(BLOCKS) as BlockName[];
export const EXERCISES: readonly string[] = BLOCK_NAMES.filter((name) => BLOCKS[name].isExercise);

/** The CSS class of a block, or of its title. */
export const classOf = (nodeName: string) => nodeName.replaceAll('_', '');

// The CSS selectors of blocks.
const selectorOf = (...names: string[]) => names.map((name) => `.${classOf(name)}`).join();
export const PROBLEM = selectorOf('chess_problem');
export const GAME = selectorOf('chess_game');
export const VARIATION = selectorOf('repertoire_moves');
export const EXERCISE = selectorOf(...EXERCISES);
export const BLOCK = selectorOf(...BLOCK_NAMES);
export const BLOCK_TITLE = selectorOf(...BLOCK_NAMES.map((name) => BLOCKS[name].title));
