import { NodeSelection, TextSelection } from 'prosemirror-state';
import type { EditorProps, EditorView } from 'prosemirror-view';
import { keepKeys } from '../../foundation/input/shortcuts.ts';
import { DeviceInfo } from '../../foundation/page/device.ts';
import { openBlockSettings } from './blocks/block-settings.ts';
import { pressKey } from './blocks/browser-input.ts';
import { enterMoves } from './blocks/move-list-view.ts';
import type { PgnInput } from './insert/pgn-input.ts';
import { readInput } from './together/prosemirror-internals.ts';
import type { TrackedNodes } from './tracked-nodes.ts';

const ENTER = 13;

/** The handlers for what is typed, tapped, pasted or dropped in a book's text. */
export function textEvents(input: PgnInput, nodes: TrackedNodes): EditorProps {
  return {
    handleDrop: (view, event, slice) => input.drop(view, event, slice),
    handlePaste: (view, event) => input.paste(view, event),
    // The line break that ends a copied text would begin an empty paragraph.
    transformPastedText: (text) => text.replace(/([^\r\n])[\r\n]+$/, '$1'),
    handleDOMEvents: {
      cut: (view, event) => input.cut(view, event),
      beforeinput: pasteLines,
      // On Linux, a middle click pastes before the browser tells where the click has put the cursor.
      paste: readInput,
      focus: () => keepKeys(true),
      blur: () => keepKeys(false),
    },
    // On Android, the library leaves Enter to the browser. But if a block or several paragraphs are selected, it then
    // ignores the key.
    handleKeyPress(view, { charCode }) {
      const { selection } = view.state;
      const isWithinParagraph = selection instanceof TextSelection && selection.$from.sameParent(selection.$to);
      return charCode === ENTER && !isWithinParagraph && DeviceInfo.isAndroid() && pressKey(view, 'Enter');
    },
    handleClickOn: (view, _, node, position, event, isDirect) => {
      // A tap beside the moves selects them, too: without any moves, a game is hardly more than the room around them.
      const isBeside = isDirect && node.type.name === 'move_list_block';
      if (isBeside) enterMoves(view, position + 1);
      // Selects an empty group, so that the next problems go into it.
      const isGroup = isDirect && node.type.name === 'chess_problem_group' && node.childCount === 0;
      if (isGroup) view.dispatch(view.state.tr.setSelection(NodeSelection.create(view.state.doc, position)));
      return isBeside || isGroup || openBlockSettings({ view, nodes }, node, position, event);
    },
  };
}

/** Pastes what a phone's keyboard inserts from its own clipboard. It says that this was typed, also if it has several lines. */
function pasteLines(view: EditorView, event: InputEvent): boolean {
  const text = event.inputType === 'insertText' ? (event.data ?? '') : '';
  if (!/\S/.test(text) || !text.includes('\n')) return false;
  event.preventDefault();
  const clipboardData = new DataTransfer();
  clipboardData.setData('text/plain', text);
  return view.pasteText(text, new ClipboardEvent('paste', { clipboardData }));
}
