import { compareTexts } from '../../foundation/i18n/collation.ts';
import { dateLocale } from '../../foundation/i18n/date-locale.ts';
import { translate } from '../../foundation/i18n/translate.ts';
import { html } from '../../foundation/markup.ts';
import type { TreeNode } from '../../ui/tree/tree-node.ts';
import type { TagChoice, TagTreeNode } from './tag-messages.ts';

/** A motif with its name in the user's language. */
export interface NamedMotif {
  tag: TagChoice;
  name: string;
}

/** A motif or, without a tag, a folder. */
export interface MotifNode extends TreeNode {
  tag?: TagChoice;
  name: string;
  children: MotifNode[];
}

/** Translates the tree, and sorts each branch by name. */
export function toMotifNode({ id, label, category_id, children = [], tag_desc, group_id }: TagTreeNode): MotifNode {
  const name = translate(label);
  return {
    id,
    name,
    label: html`${name}`,
    ...(category_id !== undefined && { tag: { category_id, tag_name: label, tag_desc, group_id } }),
    children: children.map(toMotifNode).sort(byName),
  };
}

/** All motifs of a tree in alphabetical order. A motif that is in several places comes once. */
export function motifsOf(root: MotifNode): NamedMotif[] {
  const all = new Map<number, NamedMotif>();
  const collect = ({ tag, name, children }: MotifNode) => {
    if (tag) all.set(tag.category_id, { tag, name });
    children.forEach(collect);
  };
  collect(root);
  return [...all.values()].sort(byName);
}

/**
 * The motifs whose names contain a text. Names that begin with it come first. Compares only letters and digits, without
 * their accents: each keyboard has another apostrophe for "Anastasia's Mate".
 */
export function searchMotifs(motifs: readonly NamedMotif[], text: string): NamedMotif[] {
  // In the app's language, not the phone's: in Turkish, the small letter of "I" is "ı".
  const small = (words: string) =>
    words
      .toLocaleLowerCase(dateLocale())
      .normalize('NFKD')
      .replace(/[^\p{L}\p{N}]/gu, '');
  const wanted = small(text);
  const place = ({ name }: NamedMotif) => small(name).indexOf(wanted);
  const found = motifs.filter((motif) => place(motif) >= 0);
  return found.sort((a, b) => Number(place(a) > 0) - Number(place(b) > 0));
}

const byName = (a: { name: string }, b: { name: string }) => compareTexts(a.name, b.name);
