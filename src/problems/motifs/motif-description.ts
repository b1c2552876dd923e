import { PgnGame } from '../../chess/pgn/pgn-game.ts';
import { writeTag } from '../../chess/pgn/pgn-tags.ts';
import { translate } from '../../foundation/i18n/translate.ts';
import type { Example } from './lesson.ts';
import { LESSONS } from './lessons/all-lessons.ts';
import type { Motif } from './motif.ts';

/** A motif with its texts, in the language that was set when its table was built. */
export interface MotifDescription {
  tag_name: string;
  /** The service's tag category; -1 if it has none. */
  category_id: number;
  /** The folder or the motif that it belongs to. */
  folderNames?: readonly [string];
  /** Markup written in the app, and therefore trusted. */
  description: string;
  examples: MotifExample[];
  /** The explorer leaves it out. */
  disabled?: true;
  /** Only groups other motifs. */
  pseudoTag?: true;
  /** The key of a positional motif, such as "avoidTrade". */
  boardName?: string;
}

/** A game that shows a motif. */
export interface MotifExample {
  /** White if undefined. */
  colourOnBottom?: 'w' | 'b';
  /** Start with the position before the first move, not after it. */
  dontJumpStart?: true;
  /** Empty for an example that is still to be written. */
  pgnString: string;
}

/** Describes a tactical motif. Its examples have all the tags of a game. */
export function describeTactical(motif: Motif): MotifDescription {
  const tags = Object.fromEntries(PgnGame.defaultTags);
  return describe(motif, ({ fen, game }) => ({ ...tags, ...game, SetUp: '1', FEN: fen }));
}

/** Describes a positional motif. Its examples have only the FEN as a tag. */
export function describePositional(motif: Motif): MotifDescription {
  const words = motif.name.replace("'", '').toLowerCase().match(/\w+/g)?.join(' ') ?? '';
  const boardName = words.replace(/ (\w)/g, (_, letter: string) => letter.toUpperCase());
  return { ...describe(motif, ({ fen }) => ({ FEN: fen })), boardName };
}

type TagsOf = (example: Example) => Record<string, string>;

function describe({ name, id = -1, isDisabled, isGroup }: Motif, tagsOf: TagsOf): MotifDescription {
  const { about = '', examples = [] } = LESSONS[name] ?? {};
  return {
    tag_name: translate(name),
    category_id: id,
    description: translate(about),
    examples: examples.map((example) => writeExample(example, tagsOf(example))),
    ...(isDisabled && { disabled: true }),
    ...(isGroup && { pseudoTag: true }),
  };
}

/** Writes an example as PGN. The side to move is at the bottom. */
function writeExample({ fen, moves }: Example, tags: Record<string, string>): MotifExample {
  if (!fen) return { pgnString: '' };
  const header = Object.entries(tags).map(([name, value]) => writeTag(name, value));
  const colourOnBottom = fen.includes(' b ') ? 'b' : 'w';
  return { colourOnBottom, dontJumpStart: true, pgnString: `${header.join('\n')}\n\n${moves()}` };
}
