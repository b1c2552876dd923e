/*
 * Renders form controls in their various states from a table of titles and form children. The same
 * form code that turns such descriptions into markup elsewhere does so here, one gallery section
 * per entry. Two things are set only after rendering: the progress of a determinate bar and the
 * error messages. The classes "gallery-third" and "gallery-wrong" in the table mark the controls
 * concerned, so a class renamed there must be renamed in the queries below, too.
 */
import '../../src/ui/form/form.ts';
import { html } from '../../src/foundation/markup.ts';
import { ButtonElement } from '../../src/ui/controls/button.ts';
import type { LinearProgressElement } from '../../src/ui/controls/linear-progress.ts';
import type { SelectElement } from '../../src/ui/controls/select.ts';
import type { TextFieldElement } from '../../src/ui/controls/text-field.ts';
import type { TickControl } from '../../src/ui/controls/tick-control.ts';
import { childrenToHTML, type FormChild } from '../../src/ui/form/form-types.ts';
import { addSection } from './section.ts';

/** The entries of the gallery's selects. */
export const colours = [
  { label: 'White', value: 'w' },
  { label: 'Black', value: 'b', selected: true },
  { label: 'Either', value: 'e' },
  { label: 'Not today', value: 'n', disabled: true },
];
/**
 * The value is the index, so "Pin" is 1 and the only one selected. The single select with long
 * entries takes a reversed copy with labels as values and drops the selection; this list itself
 * stays in order for the multi-selects, the compact one of which takes "Fork" and "Pin".
 */
const motifs = ['Fork', 'Pin', 'Skewer', 'Capturing the defender of a piece that is needed elsewhere'].map(
  (label, value) => ({ label, value, selected: label === 'Pin' }),
);
/**
 * Each state is paired with the name at the same index below: the third, which is only disabled,
 * is labelled "Disabled". Both lists must change together.
 */
const states = [{}, { checked: true }, { disabled: true }, { checked: true, disabled: true }];
/**
 * A state without a name here would get an undefined label.
 */
const stateNames = ['Off', 'On', 'Disabled', 'Disabled, on'];
/**
 * Makes five controls of one kind: one for each state, and one that gets an error message later.
 * The index is part of the name, as in "Radio0" to "Radio3". Radio buttons that share a name
 * exclude each other, so with one common name "On" and "Disabled, on" couldn't both be checked.
 */
const ticks = (type: string): FormChild[] => [
  ...states.map((state, i) => ({ type, label: stateNames[i], name: type + i, value: String(i), ...state })),
  { type, label: 'With a message', helperClass: 'gallery-wrong' },
];

/** The controls by kind, as a form lists them. */
export const sections: [title: string, children: FormChild[]][] = [
  [
    'Buttons',
    [
      { type: 'Button', label: 'Next', raised: true, accent: true },
      { type: 'Button', label: 'Retry', raised: true },
      { type: 'Button', label: 'Cancel' },
      { type: 'Button', label: 'Details', outlined: true },
      { type: 'Button', label: 'Saving', raised: true, disabled: true, appendSpinner: true, startSpinner: true },
      { type: 'Button', label: 'Compact', raised: true, compact: true },
      { type: 'Button', label: 'Seeking', raised: true, accent: true, appendSpinner: true, startSpinner: true },
      { type: 'Button', label: 'Cancel', disabled: true },
      { type: 'Button', label: 'Details', outlined: true, disabled: true },
    ],
  ],
  [
    'Icon buttons',
    [
      { type: 'Button', iconOnly: true, iconName: 'settings', title: 'Settings' },
      { type: 'Button', iconOnly: true, iconName: 'settings', title: 'Settings', disabled: true },
      { type: 'Button', iconOnly: true, labelAsIcon: true, label: '?!' },
      { type: 'Button', iconOnly: true, svgIconName: 'resign', title: 'Resign' },
      { type: 'Button', iconOnly: true, iconName: 'star', toggleIconName: 'star_border', title: 'Favourite' },
      { type: 'Button', fab: true, iconName: 'add', title: 'Add' },
      { type: 'Button', fabMini: true, iconName: 'edit', title: 'Edit' },
    ],
  ],
  ['File input', [{ type: 'FileInput', label: 'Import from PGN', accept: '.pgn' }]],
  ['Checkbox', ticks('Checkbox')],
  ['Radio', ticks('Radio')],
  ['Toggle', [...ticks('Toggle'), { type: 'Toggle', label: 'With hint', hint: 'Help', comment: 'and a comment' }]],
  [
    'Groups',
    [
      {
        type: 'CheckboxGroup',
        name: 'continue',
        label: 'Continue on',
        choices: [{ label: 'Correct' }, { label: 'Failed' }],
      },
      {
        type: 'RadioGroup',
        name: 'side',
        label: 'Side',
        choices: [{ label: 'White', checked: true }, { label: 'Black' }],
      },
      {
        type: 'ImageRadio',
        name: 'piece',
        label: 'Piece',
        choices: [
          { label: 'Star', icon: 'star', value: 1, checked: true },
          { label: 'Text', text: 'Text', value: 2 },
          { label: 'Picture', imgUrl: '/images/ovlogo-new.svg', value: 3 },
        ],
      },
      {
        type: 'ImageRadio',
        name: 'speeds',
        label: 'Several',
        checkType: 'checkbox',
        choices: ['Bullet', 'Blitz', 'Rapid'].map((text, i) => ({ text, value: text, checked: i > 0 })),
      },
    ],
  ],
  [
    'Select',
    [
      { type: 'Select', label: 'Colour', choices: colours },
      {
        type: 'Select',
        label: 'Nothing chosen',
        choices: colours.map((choice) => ({ ...choice, selected: false })),
        addEmpty: true,
      },
      {
        type: 'Select',
        label: 'A long entry',
        choices: motifs.toReversed().map(({ label }) => ({ label, value: label })),
      },
      { type: 'Select', label: 'Disabled', choices: colours, disabled: true },
      { type: 'Select', label: 'Wrong', choices: colours, classes: 'gallery-wrong' },
      { type: 'Select', label: 'Compact', choices: colours, compact: true },
      { type: 'Select', choices: colours, compact: true, comment: 'Compact, with a comment' },
    ],
  ],
  [
    'Multi-select',
    [
      { type: 'MultiSelect', label: 'Motifs', name: 'motifs', choices: motifs },
      { type: 'MultiSelect', label: 'Compact', name: 'few', choices: motifs.slice(0, 2), compact: true },
    ],
  ],
  [
    'Text field',
    [
      { type: 'TextField', label: 'Empty' },
      { type: 'TextField', label: 'Name', value: 'rosalind_k' },
      { type: 'TextField', label: 'Disabled', value: 'rosalind_k', disabled: true },
      { type: 'TextField', label: 'Email', value: 'rosalind', helperClass: 'gallery-wrong' },
      { type: 'TextField', label: 'Search', icon: 'search' },
      { type: 'TextField', label: 'Picture', imgIcon: '/images/ovlogo-new.svg', required: true },
      { type: 'TextField', label: 'Compact', compact: true },
      { type: 'TextField', label: 'Compact', value: 'e4', compact: true },
      { type: 'TextField', value: 'Without a label' },
      {
        type: 'TextField',
        label: 'Rating',
        fieldType: 'number',
        value: '1500',
        comment: 'A comment',
        hint: 'Help',
        reset: '1200',
      },
      { type: 'TextField', label: 'Notes', fieldType: 'textarea', rows: 3, value: '1. e4\n1. d4' },
    ],
  ],
  [
    'Progress',
    [
      { type: 'CircularProgress', closed: false },
      { type: 'LinearProgress', closed: false },
      { type: 'LinearProgress', closed: false, determinate: true, classes: 'gallery-third' },
    ],
  ],
  [
    'Card',
    [
      {
        type: 'Card',
        titleText: 'Card',
        titleIcon: 'close',
        titleIconLabel: 'Close',
        bodyContent: 'Body',
        actionsContent: ButtonElement.create({ label: 'Open' }),
      },
    ],
  ],
];

/** Shows every control in every state. */
export function show(page: Element): void {
  // All sections must be on the page before the queries below run, as these search the whole page
  // for the marked controls.
  for (const [title, children] of sections) {
    // Only sections made up entirely of buttons are laid out as a row, which holds for "Buttons"
    // and "Icon buttons". A single child of another type, as in "Card", turns this off for the
    // whole section.
    const isRow = children.every(({ type }) => type === 'Button');
    addSection(page, title, html`<div class="${isRow && 'row'}">${childrenToHTML(children)}</div>`);
  }
  // Only the first match is set, so a second bar with this class would stay as it was rendered.
  // The progress is a fraction of 1, not a percentage.
  page.querySelector<LinearProgressElement>('.gallery-third')?.setProgress(1 / 3);
  // TypeScript can't derive an element type from a list of selectors, so the union names the
  // classes by hand. A new kind of control with a message needs an entry here and its tag in the
  // selector below.
  type Marked = TickControl | SelectElement | TextFieldElement;
  // Five controls carry this mark: the last checkbox, radio button and toggle made by the helper
  // above, the select labelled "Wrong" and the email field.
  for (const wrong of page.querySelectorAll('.gallery-wrong')) {
    // The mark may be on the control itself or on an element inside it, because the table sets it
    // by "classes" for the select and by "helperClass" for the others. The search begins with the
    // marked element and goes up through its ancestors, so it covers both cases. A mark outside
    // these five kinds of control finds nothing and is skipped.
    wrong.closest<Marked>('ov-checkbox, ov-radio, ov-toggle, ov-select, text-field')?.setHelperText('This is wrong');
  }
}
