import { loadTextsOf } from '../../foundation/i18n/load-catalogue.ts';

type Tables = Awaited<ReturnType<typeof load>>;

let tables: Promise<Tables> | undefined;

/**
 * Fetches the tables of the motifs, filled and in the user's language. They are large: whoever needs them only now and
 * then imports this file and not the tables. Fails when they can't be had, and tries anew at the next call.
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
