import { translate } from '../../foundation/i18n/translate.ts';
import type { Motif } from './motif.ts';
import { describePositional, describeTactical, type MotifDescription } from './motif-description.ts';
import { POSITIONAL_MOTIFS } from './positional-motifs.ts';
import { TACTICAL_MOTIFS } from './tactical-motifs.ts';

/**
 * The motifs with which users tag problems. The tables are empty until this class is constructed, and keep the language
 * of that moment. Get them from `loadMotifs`, which takes care of both.
 */
export class MotifTaxonomy {
  static tacticalTagDescriptions: readonly MotifDescription[] = [];
  static positionalTagDescriptions: readonly MotifDescription[] = [];
  // If several motifs have the same key, the last one is found. All motifs without a category have the key -1.
  static tacticalTagDescriptionsById: ReadonlyMap<number, MotifDescription> = new Map();
  static positionalTagDescriptionsById: ReadonlyMap<number, MotifDescription> = new Map();
  static allTagDescriptionsById: ReadonlyMap<number, MotifDescription> = new Map();
  static allTagDescriptionsByName: ReadonlyMap<string, MotifDescription> = new Map();

  constructor() {
    if (MotifTaxonomy.tacticalTagDescriptions.length === 0) {
      MotifTaxonomy.tacticalTagDescriptions = describeAll(TACTICAL_MOTIFS, describeTactical);
      MotifTaxonomy.positionalTagDescriptions = describeAll(POSITIONAL_MOTIFS, describePositional);
    }
    const { tacticalTagDescriptions: tactical, positionalTagDescriptions: positional } = MotifTaxonomy;
    const all = [...tactical, ...positional];
    MotifTaxonomy.tacticalTagDescriptionsById = byId(tactical);
    MotifTaxonomy.positionalTagDescriptionsById = byId(positional);
    MotifTaxonomy.allTagDescriptionsById = byId(all);
    MotifTaxonomy.allTagDescriptionsByName = new Map(all.map((motif) => [motif.tag_name, motif]));
  }
}

/** Motifs by their category. */
export function byId(motifs: readonly MotifDescription[]): ReadonlyMap<number, MotifDescription> {
  return new Map(motifs.map((motif) => [motif.category_id, motif]));
}

/** Each motif is followed by those that belong to it. */
function describeAll(parents: readonly Motif[], describe: (motif: Motif) => MotifDescription): MotifDescription[] {
  return parents.flatMap(({ name, children = [] }) =>
    children.flatMap((motif) => [
      { ...describe(motif), folderNames: [translate(name)] as const },
      ...describeAll([motif], describe),
    ]),
  );
}
