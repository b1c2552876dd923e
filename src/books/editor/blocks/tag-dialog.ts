import './tag-editor.ts';
import type { EditorView } from 'prosemirror-view';
import { PgnGame } from '../../../chess/pgn/pgn-game.ts';
import { PgnParser } from '../../../chess/pgn/pgn-parser.ts';
import { readTag } from '../../../chess/pgn/pgn-tags.ts';
import { translate } from '../../../foundation/i18n/translate.ts';
import { DialogElement } from '../../../ui/notices/dialog.ts';
import { snackbar } from '../../../ui/notices/snackbar.ts';
import { cancelButton, mainButton } from '../../../ui/notices/stock-dialogs.ts';
import { movesText } from '../../document/move-list-node.ts';
import { movesIn } from '../together/find-games.ts';
import { rewriteText } from '../together/rewrite-text.ts';
import { nodeAt, type TrackedNode } from '../tracked-nodes.ts';
import { TagEditor, type Tags } from './tag-editor.ts';

/** Lets the user change the tags of a game or variation. Its block may move while the dialog is open. */
export function editTags(view: EditorView, place: TrackedNode, typeName: string, saved: () => void): void {
  const [game] = gamesOf(findMoves(view, place, typeName)?.text ?? '');
  const old: Tags = Object.fromEntries(game?.tags ?? []);
  const shown: Tags = { ...Object.fromEntries(PgnGame.defaultTags), ...old };
  const dialog = DialogElement.create({
    dialogClass: 'ov-book-game-tag-edit-dialog',
    title: translate('Edit game tags'),
    content: TagEditor.create({ tags: shown }),
    buttons: [
      cancelButton(),
      mainButton(translate('Save'), () => {
        const tags = dialog.querySelector<TagEditor>('tag-editor')?.getTags() ?? {};
        if (!saveTags(view, place, typeName, tags, { old, shown })) return;
        dialog.close();
        saved();
      }),
    ],
    closeCallback: () => dialog.querySelector<TagEditor>('tag-editor')?.destroy(),
  });
}

/** The tags of a game when the dialog opened, without and with the empty fields that it showed for others. */
interface OpenedTags {
  old: Tags;
  shown: Tags;
}

/** Writes the tags into the game. Returns false, and writes nothing, if the game would then be unreadable. */
function saveTags(
  view: EditorView,
  place: TrackedNode,
  typeName: string,
  tags: Tags,
  { old, shown }: OpenedTags,
): boolean {
  const moves = findMoves(view, place, typeName);
  const [game] = gamesOf(moves?.text ?? '');
  if (!moves || !game) return true;
  // Another author may have changed or removed tags that this one hasn't changed.
  for (const name of Object.keys(old)) if (tags[name] === old[name] && !game.tags.has(name)) delete tags[name];
  for (const [name, value] of game.tags) if (tags[name] === shown[name]) tags[name] = value;
  const text = withTags(moves.text, tags);
  if (gamesOf(text).length === 0) {
    snackbar.showLongToast(translate('Error processing pgn'));
    return false;
  }
  const { tr } = view.state;
  rewriteText(tr, moves.place, text);
  if (moves.node.attrs['data-ob']) tr.setNodeAttribute(moves.place, 'data-ob', null);
  view.dispatch(tr);
  return true;
}

function findMoves({ state }: EditorView, place: TrackedNode, typeName: string) {
  const block = nodeAt(state.doc, place, typeName);
  const found = block && movesIn({ node: block, place: place.position ?? 0 });
  return found && { ...found, text: movesText(found.node) };
}

function gamesOf(pgn: string): PgnGame[] {
  const { pgnGames, errorString } = new PgnParser().parsePGN(pgn);
  return errorString ? [] : pgnGames;
}

/** Replaces the tags of a game. The text of its moves stays the same. */
function withTags(pgn: string, tags: Tags): string {
  const header = new PgnGame({ tags: new Map(Object.entries(tags)) }).getPGNHeader();
  return `${header}\n${pgn.slice(endOfTags(pgn)).trimStart()}`;
}

function endOfTags(pgn: string): number {
  let end = 0;
  for (;;) {
    const start = end + (pgn.slice(end).match(/^\s*/)?.[0].length ?? 0);
    if (pgn[start] !== '[') return end;
    end = readTag(pgn, start).end;
  }
}
