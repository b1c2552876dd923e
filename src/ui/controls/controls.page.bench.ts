/*
 * Measures how long groups of controls take to be put on the page and laid out, one benchmark for
 * each entry of `pages`.
 */
import { bench, describe } from 'vitest';
import '../../styles/app.css';
import { fill, html, type Markup } from '../../foundation/markup.ts';
import { ButtonElement } from './button.ts';
import { DateRange } from './date-range.ts';
import { DoubleRangeSliderElement } from './double-range-slider.ts';
import { MultiSelectElement } from './multi-select.ts';
import { SelectElement } from './select.ts';
import { TextFieldElement } from './text-field.ts';
import { ToggleElement } from './toggle.ts';

const choices = (length: number) => Array.from({ length }, (_, value) => ({ label: `Entry ${value}`, value }));
const ten = (control: Markup) => html`${Array(10).fill(control)}`;

/**
 * The markup is made once, as the module loads, so the cost of the `create` calls stays out of the
 * measured time.
 */
const pages = {
  'ten buttons': ten(ButtonElement.create({ label: 'Next', raised: true })),
  'ten toggles': ten(ToggleElement.create({ label: 'Sounds' })),
  'ten text fields': ten(TextFieldElement.create({ label: 'Name', value: 'rosalind' })),
  'ten selects of five entries': ten(SelectElement.create({ label: 'Set', choices: choices(5) })),
  'ten double sliders': ten(DoubleRangeSliderElement.create({ label: 'Rating' })),
  'ten date ranges': ten(DateRange.create({ name: 'played' })),
  'a multi-select of 200 entries': MultiSelectElement.create({ choices: choices(200) }),
};

describe('drawn and laid out', () => {
  for (const [name, markup] of Object.entries(pages)) {
    const draw = () => {
      fill(document.body, html`<main>${markup}</main>`);
      // Reading a box forces the browser to do the layout now; otherwise it would fall outside the
      // measured call.
      document.body.getBoundingClientRect();
    };
    bench(name, draw, { time: 300 });
  }
});
