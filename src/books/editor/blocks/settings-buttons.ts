/*
 * Keeps a settings button at the start of each block that has settings, as a ProseMirror widget
 * outside the document's content. The plugin's state is the set of these widgets: init builds it
 * from the whole document, apply carries it through later changes, and the decorations prop hands
 * it to the view.
 */
import type { Node } from 'prosemirror-model';
import { Plugin } from 'prosemirror-state';
import { Decoration, DecorationSet } from 'prosemirror-view';
import { translate } from '../../../foundation/i18n/translate.ts';
import { html, htmlToFragment } from '../../../foundation/markup.ts';
import { glyph } from '../../../ui/controls/glyph.ts';
import { BLOCK_NAMES, isBlock } from '../../document/block-kinds.ts';
import { changedNodes } from './changed-nodes.ts';

/** The CSS classes of the settings buttons, by the names of the blocks that have settings. */
export const SETTINGS_BUTTONS: Record<string, string> = Object.fromEntries(
  BLOCK_NAMES.map((name) => [name, `ov-${name.replace('_', '-')}-settings-button`]),
);

/** Puts a settings button before each problem, game and variation. */
export const settingsButtons = () =>
  new Plugin<DecorationSet>({
    state: {
      init(_, { doc }) {
        const buttons: Decoration[] = [];
        doc.descendants((node, place) => {
          if (isBlock(node.type.name)) buttons.push(button(node, place));
        });
        return DecorationSet.create(doc, buttons);
      },
      apply(transaction, buttons) {
        if (!transaction.docChanged) return buttons;
        const { doc, mapping } = transaction;
        // Mapping moves the buttons along with their blocks and drops those whose place was
        // deleted. Blocks that are new or lost their button this way are then found among the
        // changed nodes, and get one.
        const kept = buttons.map(mapping, doc);
        const missing = changedNodes(transaction, doc, BLOCK_NAMES).filter(
          ({ place }) => kept.find(place + 1, place + 1).length === 0,
        );
        return kept.add(
          doc,
          missing.map(({ node, place }) => button(node, place)),
        );
      },
    },
    props: {
      decorations(state) {
        return this.getState(state);
      },
    },
  });

function button({ type }: Node, place: number): Decoration {
  const kind = SETTINGS_BUTTONS[type.name] as string;
  const draw = () =>
    htmlToFragment(
      html`<div class="ov-book-settings-button ${kind}" role="button" title="${translate('Settings')}" contenteditable="false">${glyph('settings')}</div>`,
    ).firstElementChild as Element;
  // The widget stands inside the block, before its content, so a block at 7 has its button at 8,
  // where apply looks for it. The key lets ProseMirror keep the drawn element, although draw is a
  // new function each time.
  return Decoration.widget(place + 1, draw, { side: -1, key: kind });
}
