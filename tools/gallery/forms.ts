import { Form } from '../../src/ui/form/form.ts';
import type { FormChild } from '../../src/ui/form/form-types.ts';
import { addSection } from './section.ts';

const sections: [title: string, children: FormChild[]][] = [
  [
    'Slider',
    [{ type: 'SingleRangeSlider', label: 'Speed', minLabel: 'Slow', maxLabel: 'Fast', initialValue: 30, hint: 'Help' }],
  ],
  [
    'List',
    [
      {
        type: 'SelectList',
        name: 'list',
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

/** Shows what forms are made of, besides the plain controls. */
export function show(page: Element): void {
  for (const [title, children] of sections) addSection(page, title, Form.create({ children }));
}
