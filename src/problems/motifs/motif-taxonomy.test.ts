/*
 * Checks the motif tables as data: each entry needs a parent, a plain text and examples whose
 * written moves can all be played, in English and in German. Because the tables are static and
 * keep their first language, the modules are reset before each test and `fillTables` imports them
 * anew, after which the test constructs the class itself. The lists of motifs and the lessons are
 * imported once, as they hold the untranslated source of the tables.
 */
import { readFileSync } from 'node:fs';
import { runInThisContext } from 'node:vm';
import { beforeEach, expect, test, vi } from 'vitest';
import { BoardState } from '../../chess/board-state.ts';
import { allNodes } from '../../chess/move-list-search.ts';
import { readGame } from '../../chess/test-games.ts';
import { LESSONS } from './lessons/all-lessons.ts';
import type { Motif } from './motif.ts';
import type { MotifDescription } from './motif-description.ts';
import { POSITIONAL_MOTIFS } from './positional-motifs.ts';
import { TACTICAL_MOTIFS } from './tactical-motifs.ts';

// The tables keep the language in which they were first filled.
beforeEach(() => vi.resetModules());

/** Fills the tables anew, in English or with the texts of some catalogues. */
async function fillTables(...catalogues: string[]) {
  // Imported after the reset, so that the catalogues go into the same copy of the module that the
  // tables will use. A static import at the top would fill another copy.
  const { addLocaleData } = await import('../../foundation/i18n/translate.ts');
  for (const name of catalogues) {
    // The catalogue is run as a script that sets a global variable, which the next line reads.
    // Each file overwrites it, so its texts have to be added before the next one runs.
    runInThisContext(readFileSync(`public/translations/${name}.json`, 'utf8'));
    addLocaleData(globalThis.ovJsonLocaleData as NonNullable<typeof ovJsonLocaleData>);
  }
  const { MotifTaxonomy } = await import('./motif-taxonomy.ts');
  const { TagDescriptions } = await import('./tag-descriptions.ts');
  return { MotifTaxonomy, TagDescriptions };
}

/**
 * The given folders themselves are left out. A motif that stands in two places is listed twice.
 */
const below = (motifs: readonly Motif[]): Motif[] =>
  motifs.flatMap(({ children = [] }) => [...children, ...below(children)]);
/**
 * Finds moves without their numbers and without marks such as "!": "1... Rxa7+! 2. Kxa7 Rxc5"
 * gives "Rxa7+", "Kxa7" and "Rxc5".
 */
const SAN = /\b(?:O-O(?:-O)?|[KQRBN]?[a-h]?[1-8]?x?[a-h][1-8](?:=[QRBN])?)[+#]?/g;

/** Every motif lies below a folder, and its examples keep the rules of chess and say what they show. */
function checkTable(motifs: readonly MotifDescription[], folders: string[]): void {
  const names = new Set(motifs.map((motif) => motif.tag_name));
  for (const { tag_name, description, folderNames = [''], examples } of motifs) {
    // The parent may be a folder or another motif of the same table, but not the motif itself.
    expect(folderNames[0] !== tag_name && (names.has(folderNames[0]) || folders.includes(folderNames[0]))).toBe(true);
    // Plain text that ends like a sentence: tags, entities and leftover braces fail here.
    expect(description).toMatch(/^[^<>&{}]+[.!]$/);
    for (const { pgnString } of examples.filter((example) => example.pgnString)) {
      const { startFen, moveList } = readGame(pgnString);
      // The PGN stands on both sides only so that a failure shows which example is meant.
      expect([pgnString, new BoardState(startFen).isIllegal()]).toEqual([pgnString, false]);
      // Tags and comments go first, because squares named in them look like moves: "The bishop
      // protected the rook on e6." would add "e6".
      const written = pgnString.replace(/\[.*?\]|\{.*?\}/gs, '').match(SAN) ?? [];
      const played = allNodes(moveList.getListStart()).flatMap((move) =>
        move.atStart || move.atEnd ? [] : (move.toSAN().match(SAN) ?? []),
      );
      // Both lists are sorted, so the order in which `allNodes` visits variations doesn't matter.
      expect(played.sort()).toEqual([...written].sort());
      expect(written.length > 0 || pgnString.includes('{')).toBe(true);
    }
  }
}

test.each([['English'], ['German', 'de_DE', 'de_DE.motifs']])(
  'every motif has its place, its text and sound examples, in %s',
  async (_, ...catalogues) => {
    const { MotifTaxonomy } = await fillTables(...catalogues);
    const { translate } = await import('../../foundation/i18n/translate.ts');
    new MotifTaxonomy();
    const { tacticalTagDescriptions: tactical, positionalTagDescriptions: positional } = MotifTaxonomy;
    checkTable(
      tactical,
      TACTICAL_MOTIFS.map(({ name }) => translate(name)),
    );
    checkTable(
      positional,
      POSITIONAL_MOTIFS.map(({ name }) => translate(name)),
    );
    // Else one of them would be found in the place of the other.
    const names = [...tactical, ...positional].map((motif) => motif.tag_name);
    // The filter keeps the second and later occurrences of a name. "Doubled Rooks" is the one name
    // that may occur twice.
    expect(names.filter((name, i) => names.indexOf(name) !== i)).toEqual([translate('Doubled Rooks')]);
  },
);

test('each lesson belongs to a motif', () => {
  const names = [...below(TACTICAL_MOTIFS), ...below(POSITIONAL_MOTIFS)].map(({ name }) => name);
  // This works in both directions. A motif without a lesson would otherwise go unnoticed here,
  // since its description falls back to an empty text and no examples.
  expect(Object.keys(LESSONS).sort()).toEqual([...new Set(names)].sort());
});

test('both editions are empty until they are constructed, and then find motifs by category and name', async () => {
  const { MotifTaxonomy, TagDescriptions } = await fillTables();
  expect([MotifTaxonomy.allTagDescriptionsById.size, TagDescriptions.allTagDescriptionsById.size]).toEqual([0, 0]);
  // Constructing this class fills the tables of the other one too, as the sizes show.
  new TagDescriptions();
  const sizes = [MotifTaxonomy, TagDescriptions].flatMap((table) => [
    table.tacticalTagDescriptions.length,
    table.positionalTagDescriptions.length,
  ]);
  expect(sizes).toEqual([162, 61, 62, 59]);

  const { allTagDescriptionsById: byId, allTagDescriptionsByName: byName } = MotifTaxonomy;
  // Category 0 is a real one; only -1 stands for a motif without a category.
  expect([2134, 2121, 0, 2].map((id) => byId.get(id)?.tag_name)).toEqual(['Space', 'Doubled Rooks', 'Pin', undefined]);
  // Two motifs bear this name. The id 2121 finds one of them, the name finds the later one, which
  // has no category.
  expect(byName.get('Doubled Rooks')).toMatchObject({ category_id: -1, folderNames: ['Vertical Battery'] });
  expect(byId.get(2236)).toMatchObject({ boardName: 'avoidTrade', examples: [{ colourOnBottom: 'w' }] });
  expect(byName.get('Move Types')).toMatchObject({ pseudoTag: true, examples: [] });

  const { tacticalTagDescriptionsById: older } = TagDescriptions;
  expect([2, 4, 6].map((id) => older.get(id)?.tag_name)).toEqual([
    'Fork/Double Attack',
    'Mate - Smother',
    'Overloading',
  ]);
  // Each pair has the count of `TagDescriptions` first: category 0 has two examples there and none
  // in `MotifTaxonomy`.
  const counts = [18, 6, 0, 26].map((id) => [older.get(id)?.examples.length, byId.get(id)?.examples.length]);
  expect(counts).toEqual([
    [1, 2],
    [1, 3],
    [2, 0],
    [1, 4],
  ]);
  expect([older.get(31)?.description, older.get(16)?.examples[0]?.colourOnBottom]).toEqual(['', undefined]);
});
