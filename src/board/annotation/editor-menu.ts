/*
 * Builds the menu items that a schema has a use for and arranges them into the groups of a menu
 * bar. `buildEditorMenu` first has the helpers make the items, which come out as undefined where
 * the schema lacks the node or mark. It then packs them into dropdowns and groups, and the gaps
 * are dropped on the way. The result holds the single items as well as the groups, so a caller can
 * take the whole bar or put together its own. Whether an item is shown, grey or lit is decided
 * later, by its command and the state of the editor.
 */
import './editor-menu.css';
import {
  blockTypeItem,
  Dropdown,
  DropdownSubmenu,
  joinUpItem,
  liftItem,
  type MenuElement,
  type MenuItem,
  redoItem,
  selectParentNodeItem,
  undoItem,
  wrapItem,
} from 'prosemirror-menu';
import type { MarkType, NodeType, Schema } from 'prosemirror-model';
import { wrapInList } from 'prosemirror-schema-list';
import type { Command } from 'prosemirror-state';
import {
  addColumnAfter,
  addColumnBefore,
  addRowAfter,
  addRowBefore,
  deleteColumn,
  deleteRow,
  deleteTable,
  mergeCells,
  splitCell,
} from 'prosemirror-tables';
import type { EditorView } from 'prosemirror-view';
import { translate, translateSub } from '../../foundation/i18n/translate.ts';
import { applyMark } from './editor-commands.ts';
import { commandItem, icon, imageItem, insertItem, linkItem, markItem } from './editor-items.ts';

export interface EditorMenuOptions {
  /** The first heading level that is offered. */
  firstHeadingLevel?: number;
  /**
   * Leaves the picture item out even if the schema has images.
   */
  noImageInsert?: boolean;
  /** Items at the beginning of the "Insert" menu. */
  extraInsertMenus?: MenuElement[];
  /** Groups of items at the end of the bar. */
  extraTopLevelMenus?: MenuElement[][];
}

/**
 * In pixels. The numbers themselves become the `fontSize` attribute of the mark.
 */
const FONT_SIZES = [8, 10, 12, 14, 16, 18, 22, 26, 36, 48, 72, 96];
/**
 * Items are made up to this level, but the "Heading" submenu stops at the next constant. Higher
 * levels can be had by their names, such as `makeHead10`.
 */
const LAST_HEADING_LEVEL = 10;
const LAST_OFFERED_LEVEL = 6;

/** Makes the menu items for a schema. Returns them and their groups by name; `fullMenu` is the whole bar. */
export function buildEditorMenu(schema: Schema, options: EditorMenuOptions = {}) {
  const { firstHeadingLevel = 1, noImageInsert, extraInsertMenus = [], extraTopLevelMenus = [] } = options;
  const marks = markItems(schema);
  const inserts = insertItems(schema, noImageInsert);
  const blocks = blockItems(schema);
  const headings = headingItems(schema.nodes.heading, firstHeadingLevel);
  // A schema without table rows gets no table items. Spreading the undefined value into the result
  // below adds nothing.
  const table = schema.nodes.table_row && tableItems();

  // The items start at `firstHeadingLevel`: with 2, the first 6 + 1 - 2 = 5 of them are levels 2
  // to 6. With 8, the difference is -1, and without `Math.max` the slice would drop just the last
  // item and offer levels 8 and 9.
  const offered = Object.values(headings).slice(0, Math.max(0, LAST_OFFERED_LEVEL + 1 - firstHeadingLevel));
  const headingMenu = offered.length > 0 ? new Submenu(offered, { label: translate('Heading') }) : undefined;
  const tableMenu = dropdown(translate('Table'), Object.values(table ?? {}));
  const insertMenu = dropdown(translate('Insert'), [...extraInsertMenus, ...Object.values(inserts)]);
  const typeMenu = dropdown(translate('Type...'), [blocks.makeParagraph, headingMenu]);
  // A list with one group in it, like `blockMenu`, which is why both are spread into the bar.
  const inlineMenu = [present([marks.toggleStrong, marks.toggleEm, marks.toggleLink])];
  const wrappers = present([blocks.wrapBulletList, blocks.wrapOrderedList, tableMenu, blocks.wrapBlockQuote]);
  // The last three are the library's own objects, shared by the menus of all editors. A change to
  // their specs shows everywhere.
  const blockMenu = [[...wrappers, joinUpItem, liftItem, selectParentNodeItem]];
  const fullMenu: MenuElement[][] = [
    ...inlineMenu,
    present([marks.fontMenu, insertMenu, typeMenu]),
    [undoItem, redoItem],
    ...blockMenu,
    ...extraTopLevelMenus,
  ];
  const groups = { tableMenu, insertMenu, typeMenu, inlineMenu, blockMenu, fullMenu };
  // Items for missing marks and nodes are in the result as undefined, so callers have to check
  // before they use one.
  return { ...marks, ...inserts, ...blocks, ...headings, ...table, ...groups };
}

function present(elements: (MenuElement | undefined)[]): MenuElement[] {
  return elements.filter((element) => element !== undefined);
}

/**
 * Gives undefined rather than an empty menu, so that `present` can drop it from its group.
 */
function dropdown(label: string, elements: (MenuElement | undefined)[]): Dropdown | undefined {
  return elements.some(Boolean) ? new Dropdown(present(elements), { label }) : undefined;
}

/** A submenu that VoiceOver can enter: on an iPhone, the content of a menu item is hidden from it. */
class Submenu extends DropdownSubmenu {
  override render(view: EditorView) {
    const item = super.render(view);
    // The library puts the element into its parent after `render` has returned, so there is no
    // parent to change yet. The microtask runs once the menu is put together.
    queueMicrotask(() => item.dom.parentElement?.setAttribute('role', 'none'));
    return item;
  }
}

function markItems({ marks: { fontSize, strong, em, link } }: Schema) {
  return {
    fontMenu: fontSize && dropdown(translate('Size'), sizeItems(fontSize)),
    toggleStrong: strong && markItem(strong, { title: translate('Toggle strong style'), icon: icon('strong') }),
    toggleEm: em && markItem(em, { title: translate('Toggle emphasis'), icon: icon('em') }),
    toggleLink: link && linkItem(link),
  };
}

function sizeItems(type: MarkType): MenuItem[] {
  // The third argument replaces the default toggling: picking 18px on text of 12px must change the
  // size and not just take the mark off.
  return FONT_SIZES.map((fontSize) =>
    markItem(type, { title: `${fontSize}px`, label: `${fontSize}px` }, applyMark(type, { fontSize })),
  );
}

function insertItems({ nodes: { image, table, horizontal_rule: rule } }: Schema, noImage = false) {
  const item = (type: NodeType, title: string, label: string) =>
    insertItem(type, { title, label }, ({ tr }, dispatch) => {
      // Filled when the item is used, not when the menu is built. A table gets its rows here, and
      // a rule needs no content. If the node cannot be filled, nothing is dispatched.
      const node = type.createAndFill(null, type === table ? emptyRows(type) : null);
      if (node) dispatch(tr.replaceSelectionWith(node));
    });
  return {
    insertImage: image && !noImage ? imageItem(image) : undefined,
    insertTable: table && item(table, translate('Insert table'), translate('Table')),
    insertHorizontalRule: rule && item(rule, translate('Insert horizontal rule'), translate('Horizontal rule')),
  };
}

/** A new table has two rows of two cells. */
function emptyRows(table: NodeType) {
  // Follows the schema from table to row to cell by the default content, so no node names are
  // needed here.
  const rowType = table.contentMatch.defaultType;
  const cell = rowType?.contentMatch.defaultType?.createAndFill();
  // The same cell and row can be used twice because nodes are immutable.
  const row = cell && rowType?.create(null, [cell, cell]);
  return row && [row, row];
}

/**
 * Lists go through `wrapInList`, which gives each selected block an item of its own. A quote holds
 * the blocks as they are, so the library's plain wrapping will do. These three are hidden where
 * they cannot apply.
 */
function blockItems({ nodes: { bullet_list: bullets, ordered_list: numbers, blockquote, paragraph } }: Schema) {
  return {
    wrapBulletList:
      bullets &&
      commandItem(wrapInList(bullets), { title: translate('Wrap in bullet list'), icon: icon('bulletList') }),
    wrapOrderedList:
      numbers &&
      commandItem(wrapInList(numbers), { title: translate('Wrap in ordered list'), icon: icon('orderedList') }),
    wrapBlockQuote:
      blockquote && wrapItem(blockquote, { title: translate('Wrap in block quote'), icon: icon('blockquote') }),
    makeParagraph:
      paragraph && blockTypeItem(paragraph, { title: translate('Change to paragraph'), label: translate('Plain') }),
  };
}

function headingItems(type: NodeType | undefined, first: number): Record<`makeHead${number}`, MenuItem> {
  const items: Record<string, MenuItem> = {};
  // Without a heading type the loop doesn't run, and the result is empty. The same happens if
  // `first` is above 10.
  for (let level = first; type && level <= LAST_HEADING_LEVEL; level++) {
    const title = translateSub('Change to heading {LEVEL}', { LEVEL: level });
    items[`makeHead${level}`] = blockTypeItem(type, {
      title,
      label: translateSub('Level {LEVEL}', { LEVEL: level }),
      attrs: { level },
    });
  }
  return items;
}

/**
 * These commands do not apply outside a table, so each item hides itself there, and the dropdown
 * around them disappears too.
 */
function tableItems() {
  const item = (title: string, command: Command) => commandItem(command, { title, label: title });
  return {
    addRowBefore: item(translate('Add row before'), addRowBefore),
    addRowAfter: item(translate('Add row after'), addRowAfter),
    addColumnBefore: item(translate('Add column before'), addColumnBefore),
    addColumnAfter: item(translate('Add column after'), addColumnAfter),
    mergeCells: item(translate('Merge cell'), mergeCells),
    splitCell: item(translate('Split cell'), splitCell),
    deleteRow: item(translate('Delete row'), deleteRow),
    deleteColumn: item(translate('Delete column'), deleteColumn),
    deleteTable: item(translate('Delete table'), deleteTable),
  };
}
