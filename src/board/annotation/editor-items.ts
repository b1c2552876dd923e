import { joinUp, toggleMark } from 'prosemirror-commands';
import {
  type IconSpec,
  icons,
  joinUpItem,
  liftItem,
  MenuItem,
  type MenuItemSpec,
  redoItem,
  selectParentNodeItem,
  undoItem,
} from 'prosemirror-menu';
import type { MarkType, NodeType } from 'prosemirror-model';
import { type Command, NodeSelection } from 'prosemirror-state';
import type { EditorView } from 'prosemirror-view';
import { translate } from '../../foundation/i18n/translate.ts';
import { htmlToFragment } from '../../foundation/markup.ts';
import { glyph } from '../../ui/controls/glyph.ts';
import { canInsert, ifPossible, isMarkActive } from './editor-commands.ts';
import { openPrompt, type PromptField } from './editor-prompt.ts';

type Face = Pick<MenuItemSpec, 'title' | 'label' | 'icon'>;

const GLYPHS = {
  strong: 'format_bold',
  em: 'format_italic',
  link: 'insert_link',
  undo: 'undo',
  redo: 'redo',
  selectParentNode: 'select_all',
  bulletList: 'format_list_bulleted',
  orderedList: 'format_list_numbered',
  blockquote: 'format_quote',
  underline: 'format_underlined',
};

for (const [name, iconName] of Object.entries(GLYPHS)) {
  icons[name] = { dom: htmlToFragment(glyph(iconName)) };
}
// The library made these three items with its own icons, before the loop above replaced them.
undoItem.spec.icon = icon('undo');
redoItem.spec.icon = icon('redo');
selectParentNodeItem.spec.icon = icon('selectParentNode');
// The library's own items come with English titles.
undoItem.spec.title = () => translate('Undo last change');
redoItem.spec.title = () => translate('Redo last undone change');
joinUpItem.spec.title = () => translate('Join with above block');
liftItem.spec.title = () => translate('Lift out of enclosing block');
selectParentNodeItem.spec.title = () => translate('Select parent node');
joinUpItem.spec.run = ifPossible(joinUp);
joinUpItem.spec.select = (state) => ifPossible(joinUp)(state);

/** An icon for the menus of all editors. */
export function icon(name: keyof typeof GLYPHS): IconSpec {
  return icons[name] as IconSpec;
}

/** An item that is hidden where its command cannot apply. */
export function commandItem(command: Command, face: Face): MenuItem {
  return new MenuItem({ ...face, run: command, select: (state) => command(state) });
}

/** An item that is lit where the text has a mark, and grey where its command cannot apply. */
export function markItem(type: MarkType, face: Face, command = toggleMark(type)): MenuItem {
  return new MenuItem({
    ...face,
    run: command,
    enable: (state) => command(state),
    active: (state) => isMarkActive(state, type),
  });
}

/** An item that is grey where a node cannot be inserted. */
export function insertItem(type: NodeType, face: Face, run: MenuItemSpec['run']): MenuItem {
  return new MenuItem({ ...face, run, enable: (state) => canInsert(state, type) });
}

/** An item that removes the link from the selection, or asks for the address of a new one. */
export function linkItem(type: MarkType): MenuItem {
  const fields = [
    { name: 'href', label: translate('Link target'), isAddress: true },
    { name: 'title', label: translate('Title') },
  ];
  return new MenuItem({
    title: translate('Add or remove link'),
    icon: icon('link'),
    active: (state) => isMarkActive(state, type),
    enable: ({ selection }) => !selection.empty,
    run(state, dispatch, view) {
      if (isMarkActive(state, type)) toggleMark(type)(state, dispatch);
      else ask(view, translate('Create a link'), fields, (attrs) => toggleMark(type, attrs)(view.state, view.dispatch));
    },
  });
}

/** An item that asks for a picture, and replaces the selection with it. */
export function imageItem(type: NodeType): MenuItem {
  return insertItem(
    type,
    { title: translate('Insert image'), label: translate('Image') },
    ({ selection, doc }, _, view) => {
      const old = selection instanceof NodeSelection && selection.node.type === type ? selection.node.attrs : undefined;
      const fields = [
        { name: 'src', label: translate('Location'), value: old?.src, isAddress: true },
        { name: 'title', label: translate('Title'), value: old?.title },
        {
          name: 'alt',
          label: translate('Description'),
          value: old ? old.alt : doc.textBetween(selection.from, selection.to, ' '),
        },
      ];
      ask(view, translate('Insert image'), fields, (attrs) =>
        view.dispatch(view.state.tr.replaceSelectionWith(type.create(attrs))),
      );
    },
  );
}

function ask(
  view: EditorView,
  title: string,
  fields: PromptField[],
  use: (attrs: Record<string, string>) => void,
): void {
  openPrompt(title, fields, (attrs) => {
    if (view.isDestroyed) return;
    use(attrs);
    view.focus();
  });
}
