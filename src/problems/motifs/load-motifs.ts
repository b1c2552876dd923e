import { loadTextsOf } from '../../foundation/i18n/load-catalogue.ts';

type Tables = Awaited<ReturnType<typeof load>>;

let tables: Promise<Tables> | undefined;

/**
 * Loads the tables of the motifs, filled and in the user's language. They are large, so code that seldom needs them
 * should import this file instead. Rejects if loading fails; the next call tries again.
 */
export function loadMotifs(): Promise<Tables> {
  tables ??= load().catch((error) => {
    tables = undefined;
    throw error;
  });
  return tables;
}

async function load() {
  const [{ MotifTaxonomy }, { TagDescriptions }] = await Promise.all([
    import('./motif-taxonomy.ts'),
    import('./tag-descriptions.ts'),
    loadTextsOf('motifs'),
  ]);
  new MotifTaxonomy();
  new TagDescriptions();
  return { MotifTaxonomy, TagDescriptions };
}
