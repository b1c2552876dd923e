/*
 * Opens the settings dialog of a problem, game or variation and writes the user's changes back to
 * the block. A tap on the block's button builds a form from its attributes at that moment, and the
 * form is kept until saving as the basis for comparison. Others may edit the book meanwhile, so
 * the block's position is tracked, and the block is looked up again when the user saves. Tags are
 * edited in a dialog of their own, opened from this one.
 */
import type { Node } from 'prosemirror-model';
import type { EditorView } from 'prosemirror-view';
import { translate, translateContext } from '../../../foundation/i18n/translate.ts';
import { type Attribute, AttributeEditor } from '../../../ui/form/attribute-editor.ts';
import type { FormValues } from '../../../ui/form/form-values.ts';
import { nodeAt, type TrackedNode, type TrackedNodes } from '../tracked-nodes.ts';
import { SETTINGS_BUTTONS } from './settings-buttons.ts';
import { editTags } from './tag-dialog.ts';

/** The settings of one kind of block. */
interface BlockForm {
  title: string;
  attributes: Attribute[];
  /**
   * Whether the dialog offers a button for editing the tags.
   */
  hasTags: boolean;
}

/** If the tap was on a block's settings button, opens the settings and returns true. */
export function openBlockSettings(
  { view, nodes }: { view: EditorView; nodes: TrackedNodes },
  node: Node,
  position: number,
  { target }: Event,
): boolean {
  // Undefined for kinds of nodes without a settings button, which ends the function at the check
  // below.
  const button = SETTINGS_BUTTONS[node.type.name];
  const tapped = button && (target as Element).closest(`.${button}`);
  // The tapped button must be the one found in this node's own element. A button elsewhere doesn't
  // count.
  if (!tapped || (view.nodeDOM(position) as Element | null)?.querySelector(`.${button}`) !== tapped) return false;
  const form = blockForm(node);
  // A plain number would point to the wrong place once someone writes before the block.
  const place = nodes.track(position);
  const editor = new AttributeEditor({
    title: form.title,
    attributes: form.attributes,
    okCallback: (values) => save(view, place, node.type.name, form, values),
    extraActions: form.hasTags
      ? [
          {
            label: translateContext('game', 'Tags'),
            raised: true,
            // The settings close through a callback, which reads the editor only when it runs,
            // after the constructor has returned.
            action: () => editTags(view, place, node.type.name, () => editor.close()),
          },
        ]
      : [],
  });
  return true;
}

/** Saves only the settings that the user has changed. Another author may have changed the others meanwhile. */
function save(view: EditorView, place: TrackedNode, typeName: string, form: BlockForm, values: FormValues): void {
  // The block may have been deleted since the dialog was opened. Then nothing is saved.
  const node = nodeAt(view.state.doc, place, typeName);
  if (!node || place.position === undefined) return;
  const { tr } = view.state;
  // Setting an attribute moves nothing in the document, so the same position serves for the whole
  // loop.
  for (const { name, value } of form.attributes) {
    // An empty or unreadable number becomes 0, and "12x" becomes 12.
    const next = name === 'data-truncateply' ? Number.parseInt(String(values[name]), 10) || 0 : values[name];
    // Compares with the value at the opening, not with the block's present one. As texts, null
    // equals an empty field, and true equals "true".
    const isLeft = next === undefined || String(next) === String(value ?? '');
    // For example, a game without "play_as_colour" shows "w". Saving writes that "w", unless
    // another author has set a colour by now.
    const isFirstChoice = next && node.attrs[name] === null; // preselected by the form, but not set in the block
    if (!isLeft || isFirstChoice) tr.setNodeAttribute(place.position, name, next);
  }
  view.dispatch(tr);
}

/**
 * Types other than variations and games get the form of a problem. The values given here are also
 * what the save compares with, so they must be in the form in which the fields return them.
 */
function blockForm({ type, attrs }: Node): BlockForm {
  const radios = (name: string, label: string, value: string, choices: [string, string][]): Attribute => ({
    name,
    label,
    type: 'radiobox',
    value,
    choices: choices.map(([choice, text]) => ({ value: choice, label: text })),
  });
  const [white, black] = [translate('White'), translate('Black')];
  if (type.name === 'repertoire_moves') {
    const label = translate('Opening colour for these repertoire moves');
    // Variations store whole words for colours, while the choices for games are single letters.
    const colours = radios('data-opening-colour', label, attrs['data-opening-colour'] || 'white', [
      ['white', white],
      ['black', black],
    ]);
    return { title: translate('Repertoire moves'), attributes: [colours], hasTags: true };
  }
  if (type.name === 'chess_game') {
    const sides: [string, string][] = [
      ['w', white],
      ['b', black],
    ];
    const label = translate('For GTM, play as this colour');
    return {
      title: translate('Chess game settings'),
      hasTags: true,
      attributes: [
        { name: 'gtm', label: translate('Enable GTM for game'), type: 'boolean', value: isOn(attrs.gtm) },
        radios('play_as_colour', label, side(attrs.play_as_colour) ?? 'w', sides),
        radios('data-colouronbottom', translate('Colour on bottom'), side(attrs['data-colouronbottom']) ?? 'auto', [
          ['auto', translate('Auto')],
          ...sides,
        ]),
        { name: 'short_title', label: translate('Game title for GTM'), value: attrs.short_title },
      ],
    };
  }
  return {
    title: translate('Chess problem settings'),
    hasTags: false,
    attributes: [
      {
        name: 'has-premove',
        label: translate('Problem has premove'),
        type: 'boolean',
        value: isOn(attrs['has-premove']),
      },
      { name: 'data-bookproblemid', label: translate('Book problem id'), value: attrs['data-bookproblemid'] },
      { name: 'data-truncateply', label: translate('Truncate at ply'), value: String(attrs['data-truncateply'] || 0) },
    ],
  };
}

/** Attributes are Booleans or texts. */
const isOn = (value: unknown) => String(value) === 'true';

/** "w" for "white" or "w", "b" for "black" or "b"; undefined for anything else. */
function side(value: unknown): string | undefined {
  // "auto" begins with neither letter and null gives an empty text, so both end as undefined and
  // the caller's default applies.
  const letter = String(value ?? '')[0];
  return letter === 'w' || letter === 'b' ? letter : undefined;
}
