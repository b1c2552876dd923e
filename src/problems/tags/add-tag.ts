import { compareTexts } from '../../foundation/i18n/collation.ts';
import { translate } from '../../foundation/i18n/translate.ts';
import { onMessage } from '../../foundation/net/element-socket.ts';
import { uniqueId } from '../../foundation/util/ids.ts';
import { Snackbar, snackbar } from '../../ui/notices/snackbar.ts';
import { listedName } from './motif-lookup.ts';
import { type Choose, openMotifList, openMotifTree } from './motif-picker.ts';
import type { NamedMotif } from './motif-search.ts';
import { suggestMove } from './move-suggestion.ts';
import { offerTag } from './tag-description.ts';
import { noticeMissing, type TagContext } from './tag-dialog.ts';
import { DIFFERENT_MOVE, EXTRA_MOVE } from './tag-list.ts';
import type { AddableTag, MotifsReply, TagTreeNode } from './tag-messages.ts';

/** Asks for the motifs, and lets the user find one and add it to what the panel shows. */
export function addTag(context: TagContext): void {
  const { descriptions, life } = context;
  const choose: Choose = (tag, origin, replaces) => {
    const { category_id: id } = tag;
    if (id === EXTRA_MOVE || id === DIFFERENT_MOVE) suggestMove(context, id, origin);
    else offerTag(context, tag, { origin, replaces }).catch(noticeMissing);
  };
  if (descriptions !== 'tactics') {
    request<TagTreeNode>(context, 'get-tag-tree', 'get-tag-tree-result', (root) => openMotifTree(root, choose, life));
    return;
  }
  request<AddableTag[]>(context, 'get-tag-list', 'tag-list-result', (tags) => {
    nameMotifs(tags).then((motifs) => life.aborted || openMotifList(motifs, choose, life), noticeMissing);
  });
}

/** The user's own come first, then all in alphabetical order. */
async function nameMotifs(tags: AddableTag[]): Promise<NamedMotif[]> {
  const motifs = await Promise.all(tags.map(async (tag) => ({ tag, name: await listedName(tag) })));
  return motifs.sort((a, b) => b.tag.tag_user_id - a.tag.tag_user_id || compareTexts(a.name, b.name));
}

/** `take` gets the answer to this very request, unless `life` ends before. */
function request<Motifs extends TagTreeNode | AddableTag[]>(
  { socket, tagType, targetType, life }: TagContext,
  eventName: string,
  replyName: string,
  take: (motifs: Motifs) => void,
): void {
  const getTagListId = uniqueId();
  const answered = (reply: MotifsReply<Motifs>) => {
    if (reply.getTagListId !== getTagListId) return;
    if (reply.errorResult) snackbar.showToast(translate('Error Loading Data'), Snackbar.ERROR_TIMEOUT);
    else take(reply.tags);
  };
  onMessage(socket, replyName, answered, life);
  socket.send({ eventName, data: { getTagListId, tagType, targetType } }, replyName);
}
