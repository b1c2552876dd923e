/*
 * Asks the server for the tags that fit the panel's tag type and target type, and opens them as a
 * flat list or as a tree, depending on `descriptions`. A tap in either picker goes through the
 * same `choose` callback, which opens the move form or the description. Those dialogs do the
 * adding, through the context.
 */
import { compareTexts } from '../../foundation/i18n/collation.ts';
import { ask } from '../../foundation/net/ask.ts';
import { withWaitNotice } from '../../ui/notices/long-wait.ts';
import { listedName } from './motif-lookup.ts';
import { type Choose, type NamedMotif, openMotifList, openMotifTree } from './motif-picker.ts';
import { suggestMove } from './move-suggestion.ts';
import { offerTag } from './tag-description.ts';
import { noticeMissing, type TagContext } from './tag-dialog.ts';
import { DIFFERENT_MOVE, EXTRA_MOVE } from './tag-list.ts';
import { type AddableTag, tagMessages } from './tag-messages.ts';

/** Loads the motifs, and lets the user add one to the panel's target. */
export async function addTag(context: TagContext): Promise<void> {
  const { socket, tagType, targetType, descriptions, life } = context;
  const choose: Choose = (tag, origin, replaces) => {
    const { category_id: id } = tag;
    // These two categories need a move typed by the user, so they get a form instead of a
    // description.
    if (id === EXTRA_MOVE || id === DIFFERENT_MOVE) suggestMove(context, id, origin);
    else offerTag(context, tag, { origin, replaces }).catch(noticeMissing);
  };
  const request = { tagType, targetType };
  if (descriptions === 'tactics') {
    const { tags } = await withWaitNotice(ask(socket, tagMessages, 'get-tag-list', request));
    const motifs = await nameMotifs(tags);
    if (!life.aborted) openMotifList(motifs, choose, life);
  } else {
    const { tags } = await withWaitNotice(ask(socket, tagMessages, 'get-tag-tree', request));
    if (!life.aborted) openMotifTree(tags, choose, life);
  }
}

/** Adds the names, and sorts the motifs: the user's own first, then all others in alphabetical order. */
async function nameMotifs(tags: AddableTag[]): Promise<NamedMotif[]> {
  // The names are loaded before the sort, since a comparison can't wait for a promise.
  const motifs = await Promise.all(tags.map(async (tag) => ({ tag, name: await listedName(tag) })));
  // A tag with user id 57 comes before one with 0, as 0 - 57 is negative; equal ids leave the
  // order to the names.
  return motifs.sort((a, b) => b.tag.tag_user_id - a.tag.tag_user_id || compareTexts(a.name, b.name));
}
