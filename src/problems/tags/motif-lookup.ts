import { translate } from '../../foundation/i18n/translate.ts';
import { html, type Markup, trusted } from '../../foundation/markup.ts';
import { loadMotifs } from '../motifs/load-motifs.ts';
import type { MotifExample } from '../motifs/motif-description.ts';
import type { DescriptionSource } from './tag-dialog.ts';
import type { TagChoice } from './tag-messages.ts';

interface TagDescription {
  name: string;
  text: Markup;
  examples: readonly MotifExample[];
}

/** The group of personal tags. A motif with the same name may mean something else. */
const PERSONAL_GROUP = 1;

/**
 * Looks up the description of a tag. Tags that aren't in the tables, such as personal tags, have only their own text.
 */
export async function describeMotif(tag: TagChoice, source: DescriptionSource): Promise<TagDescription> {
  const { MotifTaxonomy, TagDescriptions } = await loadMotifs();
  const { category_id: id, group_id, tag_desc } = tag;
  const name = translate(tag.tag_name);
  const find = {
    tree: () =>
      MotifTaxonomy.allTagDescriptionsById.get(id) ??
      (group_id === PERSONAL_GROUP ? undefined : MotifTaxonomy.allTagDescriptionsByName.get(name)),
    list: () => TagDescriptions.allTagDescriptionsById.get(id),
    tactics: () => TagDescriptions.tacticalTagDescriptionsById.get(id),
  };
  const motif = find[source]();
  if (!motif) return { name, text: html`${tag_desc || name}`, examples: [] };
  const { tag_name, description, examples } = motif;
  return { name: tag_name, text: trusted(description), examples: examples.filter(({ pgnString }) => pgnString) };
}

/** The name of a motif in the plain list. */
export async function listedName({ category_id, tag_name }: TagChoice): Promise<string> {
  const { TagDescriptions } = await loadMotifs();
  return TagDescriptions.tacticalTagDescriptionsById.get(category_id)?.tag_name ?? translate(tag_name);
}
