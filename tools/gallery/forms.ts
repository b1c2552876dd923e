/*
 * Turns a table of form descriptions into titled sections, one form for each entry, then adds the
 * two parts that a static description can't cover. The expression builder gets its parameters and
 * rules after its form is on the page, and the attribute editor is built when a button is tapped.
 * `options` numbers the labels for both, so the plain numbers in rules and start values are
 * positions in those label lists.
 */
import { ButtonElement } from '../../src/ui/controls/button.ts';
import { AttributeEditor } from '../../src/ui/form/attribute-editor.ts';
import type { ExpressionBuilderElement } from '../../src/ui/form/expression-builder.ts';
import { Form } from '../../src/ui/form/form.ts';
import type { FormChild } from '../../src/ui/form/form-types.ts';
import { addSection } from './section.ts';

/**
 * The order here is the order on the page. The children go to `Form.create` unchanged. `show`
 * later takes the first `expression-builder` it finds on the page, so a second builder placed
 * before the present one would receive the rules in its stead.
 */
const sections: [title: string, children: FormChild[]][] = [
  [
    'Slider',
    [{ type: 'SingleRangeSlider', label: 'Speed', minLabel: 'Slow', maxLabel: 'Fast', initialValue: 30, hint: 'Help' }],
  ],
  [
    'Double slider',
    [
      {
        type: 'DoubleRangeSlider',
        label: 'Rating',
        minName: 'low',
        maxName: 'high',
        maxValue: 3500,
        startMin: 1200,
        startMax: 2400,
        roundTo: 10,
      },
      { type: 'DoubleRangeSlider', label: 'Both knobs at one value', startMin: 1500, startMax: 1500 },
      {
        type: 'DoubleRangeSlider',
        label: 'Longest game',
        maxOnly: true,
        maxValue: 7200,
        startMax: 600,
        powerScale: true,
        powerFactor: 2,
        roundOutputs: true,
        roundLevels: [
          { max: 60, roundTo: 5, outputRoundTo: 1, units: 's' },
          { roundTo: 60, outputRoundTo: 60, units: 'min' },
        ],
      },
    ],
  ],
  [
    'Date range',
    [
      { type: 'DateRange', name: 'played', periodType: 'lastSeven' },
      { type: 'DateRange', name: 'day', isSingle: true, attachLocal: true },
    ],
  ],
  ['Expression builder', [{ type: 'ExpressionBuilder', name: 'filter' }]],
  [
    'List',
    [
      {
        type: 'SelectList',
        name: 'list',
        label: 'Board style',
        flow: true,
        choices: [
          { value: 1, content: 'One', selected: true },
          { value: 2, content: 'Two' },
        ],
      },
    ],
  ],
  [
    'Tabs',
    [
      {
        type: 'Tabs',
        tabs: [
          { label: 'Problems', children: [{ type: 'Toggle', label: 'Sounds' }], comment: 'A comment' },
          { label: 'Board', html: 'Any <b>markup</b>' },
          { label: 'Notation', html: 'Notation' },
          { label: 'Comments', html: 'Comments' },
          { label: 'Performance', html: 'Performance' },
        ],
      },
      {
        type: 'Tabs',
        dense: true,
        backForwardButtons: true,
        tabs: [
          { label: 'Chat', icon: 'chat', iconOnly: true, html: 'Chat' },
          { label: 'Notes', icon: 'edit', iconOnly: true, html: 'Notes', active: true },
          { label: 'Opponent', icon: 'person', iconOnly: true, html: 'Opponent' },
        ],
      },
    ],
  ],
  [
    'Panel and group',
    [
      { type: 'Panel', label: 'Panel', html: '<b>Markup</b>' },
      {
        type: 'Group',
        label: 'Group',
        expandable: true,
        children: [
          { type: 'Button', label: 'One' },
          { type: 'Button', label: 'Two' },
        ],
      },
    ],
  ],
  [
    'Text field with more',
    [
      {
        type: 'TextFieldWithSelect',
        textFieldData: { label: 'Time', value: '5' },
        selectData: { label: 'Unit', choices: [{ label: 'Minutes' }, { label: 'Hours' }] },
      },
      { type: 'TextFieldWithButton', textFieldData: { label: 'Coach' }, actionLabel: 'Add' },
    ],
  ],
];

/** Shows the parts of forms that aren't plain controls. */
export function show(page: Element): void {
  // The children are the module's own objects, not copies, so a second call of `show` hands the
  // same ones to new forms.
  for (const [title, children] of sections) addSection(page, title, Form.create({ children }));
  // This has to follow the loop, since the lookup finds nothing until the sections are attached.
  // The numbers in the rules refer to values in the first argument: param 0 with operator 0 and
  // value 1500 reads "Rating above 1500", and the nested rule with param 1, operator 0 and value 1
  // reads "Colour is Black".
  page.querySelector<ExpressionBuilderElement>('expression-builder')?.setup(
    [
      { label: 'Rating', value: 0, operators: options('above', 'below') },
      { label: 'Colour', value: 1, operators: options('is', 'is not'), values: options('White', 'Black') },
    ],
    {
      operator: 'and',
      rules: [
        { param: 0, operator: 0, value: 1500 },
        { group: { operator: 'or', rules: [{ param: 1, operator: 0, value: 1 }] } },
      ],
    },
  );
  const button = ButtonElement.create({ label: 'Edit', raised: true, classes: 'gallery-edit' });
  // `addSection` returns the new section, so the search is limited to it and can't hit a button of
  // the forms above. The listener sits on the inner `button` element rather than on the element
  // that `create` returned.
  addSection(page, 'Attribute editor', button).querySelector('button')?.addEventListener('tap', editAttributes);
}

/**
 * The value of a label is its position: `options('White', 'Black')` gives White 0 and Black 1.
 * Reordering or inserting labels therefore changes what the start values and the rules that use
 * them select.
 */
function options(...labels: string[]) {
  return labels.map((label, value) => ({ label, value }));
}

/**
 * Each tap builds a new editor from fresh attribute objects, so it starts with the values written
 * here and not with those of an earlier round.
 */
function editAttributes(): void {
  // The start values are positions from `options`: side 1 is Black, speeds 0 and 1 tick both Blitz
  // and Rapid, and size 0 is Small. Title and notes have no start value. The callback below refers
  // to this constant, which works because it runs after the constructor has returned.
  const editor: AttributeEditor = new AttributeEditor({
    title: 'Chart settings',
    useErrorPanel: true,
    attributes: [
      { name: 'title', label: 'Title', comment: 'Without one, "Ok" is refused' },
      { name: 'depth', type: 'number', label: 'Depth', value: 12, hint: 'Half moves' },
      { name: 'side', type: 'select', label: 'Side', value: 1, choices: options('White', 'Black') },
      { name: 'legend', type: 'boolean', label: 'Legend', value: true },
      { name: 'speeds', type: 'checkbox', label: 'Speeds', value: [0, 1], choices: options('Blitz', 'Rapid') },
      { name: 'size', type: 'radiobox', label: 'Size', value: 0, choices: options('Small', 'Large') },
      { name: 'notes', type: 'textarea', label: 'Notes' },
    ],
    // A missing or empty title sets the message and returns false, which is the refusal that the
    // comment of the title attribute announces. Other titles return true, even one that is a
    // single space, because the text isn't trimmed.
    okCallback: ({ title }) => {
      if (!title) editor.setErrorMessage('The chart needs a title.');
      return Boolean(title);
    },
  });
}
