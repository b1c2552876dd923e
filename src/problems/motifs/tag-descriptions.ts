import { english } from '../../foundation/i18n/english.ts';
import { translate } from '../../foundation/i18n/translate.ts';
import type { MotifDescription } from './motif-description.ts';
import { byId, MotifTaxonomy } from './motif-taxonomy.ts';

/** The categories of the tactical table, in its order. */
const TACTICAL = [
  16, 24, 1141, 1142, 27, 18, 19, 1143, 1144, 1145, 1146, 3, 22, 29, 23, 2, 13, 7, 2676, 2677, 12, 2678, 2679, 2680,
  2682, 2681, 2684, 2685, 2686, 2688, 2687, 2689, 2690, 2691, 2692, 2693, 2694, 2695, 2683, 2696, 2697, 4, 2698, 2699,
  2700, 2701, 1147, 32, 31, 6, 0, 1148, 5, 17, 1, 14, 1149, 30, 25, 26, 21, 28,
];

/** Names that differ from those in the taxonomy, by category. */
const NAMES: Readonly<Record<number, string>> = english({
  2: 'Fork/Double Attack',
  4: 'Mate - Smother',
  12: 'Mate - Back Rank Mate',
  2676: "Mate - Anastasia's",
  2677: 'Mate - Arabian',
  2678: 'Mate - Balestra',
  2679: "Mate - Blackburne's",
  2680: "Mate - Boden's",
  2681: "Mate - Damiano's Bishop",
  2682: "Mate - Damiano's",
  2683: 'Mate - Pawn',
  2684: 'Mate - Double Bishop',
  2685: 'Mate - Dovetail',
  2686: 'Mate - Dovetail - Bishop',
  2687: 'Mate - Escalator',
  2688: 'Mate - Epaulette',
  2689: "Mate - Greco's",
  2690: 'Mate - Hook',
  2691: 'Mate - Kill Box',
  2692: 'Mate - Lawnmower',
  2693: "Mate - Lolli's",
  2694: "Mate - Morphy's",
  2695: 'Mate - Opera',
  2696: "Mate - Pillsbury's",
  2697: 'Mate - Railroad',
  2698: 'Mate - Suffocation',
  2699: "Mate - Swallow's Tail",
  2700: 'Mate - Triangle',
  2701: 'Mate - Vukovic',
});

/** Motifs that the taxonomy splits. They take their examples from the motifs named here. */
const BROADER: Readonly<Record<number, readonly string[]>> = {
  0: ['Absolute Pin', 'Relative Pin'],
  2: ['Fork', 'Double Attack'],
};
/** Categories without a description: they ask for a suggestion, which has its own dialog. */
const SUGGESTIONS = [31, 32];

/**
 * The older form of the motifs: a plain list, without the motifs that have no category. Constructing the class fills
 * the tables, as with `MotifTaxonomy`.
 */
export class TagDescriptions {
  static tacticalTagDescriptions: readonly MotifDescription[] = [];
  static positionalTagDescriptions: readonly MotifDescription[] = [];
  static tacticalTagDescriptionsById: ReadonlyMap<number, MotifDescription> = new Map();
  static positionalTagDescriptionsById: ReadonlyMap<number, MotifDescription> = new Map();
  static allTagDescriptionsById: ReadonlyMap<number, MotifDescription> = new Map();

  constructor() {
    if (TagDescriptions.tacticalTagDescriptions.length === 0) {
      new MotifTaxonomy();
      TagDescriptions.tacticalTagDescriptions = TACTICAL.map(describe);
      TagDescriptions.positionalTagDescriptions = MotifTaxonomy.positionalTagDescriptions
        .filter((motif) => motif.category_id !== -1)
        .map(({ folderNames, ...motif }) => motif);
    }
    const { tacticalTagDescriptions: tactical, positionalTagDescriptions: positional } = TagDescriptions;
    TagDescriptions.tacticalTagDescriptionsById = byId(tactical);
    TagDescriptions.positionalTagDescriptionsById = byId(positional);
    TagDescriptions.allTagDescriptionsById = byId([...tactical, ...positional]);
  }
}

/** A motif from the taxonomy, with only the first of its examples, seen from White's side. */
function describe(id: number): MotifDescription {
  const { tacticalTagDescriptionsById: known, allTagDescriptionsByName: named } = MotifTaxonomy;
  const sources = BROADER[id]?.map((name) => named.get(translate(name))) ?? [];
  const motif = (known.get(id) ?? sources[0]) as MotifDescription;
  const name = NAMES[id];
  return {
    tag_name: name ? translate(name) : motif.tag_name,
    category_id: id,
    description: SUGGESTIONS.includes(id) ? '' : motif.description,
    examples: (sources.length > 0 ? sources : [motif]).flatMap((source) =>
      (source?.examples ?? []).slice(0, 1).map(({ pgnString }) => ({ pgnString })),
    ),
  };
}
