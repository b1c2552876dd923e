/*
 * Checks a slider with two knobs inside a form: dragging, typing into its value fields, setting
 * values from code, and layout. `open` builds the form and logs named changes as texts such as
 * "low 1150". The form leaves a slider out until it is touched, so an empty object from
 * `getFormJSON` means that nothing counted as input. Many tests compare that object, the shown
 * text and the log together, since one can change without the others.
 */
import { expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { openForm, part } from '../form/test-form.ts';
import type { DoubleRangeSliderElement } from './double-range-slider.ts';

function open(conf: object = {}) {
  // The knobs start at 1500 and 1600 on a scale that ends at 3500, and dragging rounds to tens.
  // `conf` is spread after these and can override them.
  const scale = { maxValue: 3500, startMin: 1500, startMax: 1600, roundTo: 10 };
  const form = openForm({
    children: [
      { type: 'DoubleRangeSlider', minName: 'low', maxName: 'high', fireChangeEvents: true, ...scale, ...conf },
    ],
  });
  const changes: unknown[] = [];
  // Events without a name are left out of the log.
  form.on('inputChange', ({ name, value }) => void (name && changes.push(`${name} ${value}`)));
  return { form, changes, slider: part<DoubleRangeSliderElement>('double-range-slider') };
}

const box = (name: string) => part(`.ov-range-${name}`).getBoundingClientRect();
const shown = () => part('.ov-range-output-values').textContent;

/** Moves a knob by a share of the track. */
function drag(knob: string, share: number, end = 'pointerup'): void {
  const send = (target: Element, type: string, clientX: number) =>
    target.dispatchEvent(new PointerEvent(type, { bubbles: true, clientX }));
  // The drag starts at 0, wherever the knob is, so the distance moved is what counts. The last
  // move comes after the end of the drag and must have no effect.
  send(part(`.ov-range-knob-${knob}`), 'pointerdown', 0);
  for (const type of ['pointermove', end]) send(document.body, type, share * box('track').width);
  send(document.body, 'pointermove', 0);
}

async function type(side: string, keys: string): Promise<void> {
  await userEvent.click(part(`.ov-range-${side}-value`));
  await userEvent.keyboard(`${keys}{Enter}`);
}

// The left knob moved by -0.101 goes 353.5 down from 1500 to 1146.5, which rounds to 1150. Moved
// by 0.2 it reaches 2200 and pushes the other knob along. Values stop at the ends of the scale.
// Letting go without a move is no news, but the form then has both values.
test.each([
  ['left', -0.101, 'pointerup', '1150', '1600', ['low 1150']],
  ['left', 0.2, 'pointerup', '2200', '2200', ['low 2200', 'high 2200']],
  ['right', -5, 'pointerup', '0', '0', ['low 0', 'high 0']],
  ['right', 5, 'pointerup', '1500', '3500', ['high 3500']],
  ['right', 0, 'pointerup', '1500', '1600', []],
])('the %s knob, moved by %s until a %s, gives %s to %s', (knob, share, end, low, high, news) => {
  const { form, changes } = open();
  expect(form.getFormJSON()).toEqual({});
  drag(knob, share, end);
  expect([form.getFormJSON(), shown(), changes]).toEqual([{ low, high }, `${low}-${high}`, news]);
});

test('a tap beside the knobs moves neither', async () => {
  const { form } = open();
  for (const x of [5, box('track').width - 5]) {
    await userEvent.click(part('.ov-range-rail-and-thumbs'), { position: { x, y: 22 } });
  }
  expect(form.getFormJSON()).toEqual({});
});

test('a finger that scrolls the page from a knob changes nothing', () => {
  const { form, changes } = open();
  drag('right', 0.2, 'pointercancel');
  expect([form.getFormJSON(), shown(), changes]).toEqual([{}, '1500-1600', []]);
});

// A typed number is neither rounded to tens nor held to the scale, and it doesn't push the other
// knob: 9000 stays beside 1600. Entering the old value, nothing or a word keeps 1500 without an
// event. The comma in "12,5" is a decimal one.
test.each([
  ['1234', { low: '1234', high: '1600' }, ['low 1234']],
  ['9000', { low: '9000', high: '1600' }, ['low 9000']],
  ['1500', { low: '1500' }, []],
  ['{Backspace}', { low: '1500' }, []],
  ['many', { low: '1500' }, []],
  ['12,5', { low: '12.5', high: '1600' }, ['low 12.5']],
])('typing %s gives %j', async (keys, values, news) => {
  const { form, changes } = open();
  await type('min', keys);
  expect([form.getFormJSON(), shown(), changes]).toEqual([values, `${values.low}-1600`, news]);
});

test('Escape drops what was typed, and leaves the dialog around the slider open', async () => {
  const { changes } = open();
  // The mock returns whether the slider had already prevented the key's default by the time the
  // event got here. Its last result belongs to Escape, the last key pressed.
  const pressed = vi.fn((event: Event) => event.defaultPrevented);
  part('double-range-slider').addEventListener('keydown', pressed);
  await userEvent.click(part('.ov-range-min-value'));
  await userEvent.keyboard('7{Escape}');
  expect([shown(), changes, pressed.mock.results.at(-1)?.value]).toEqual(['1500-1600', [], true]);
});

test('a value that is shown in units is typed in them', async () => {
  const { form } = open({ roundOutputs: true, roundLevels: [{ roundTo: 30, outputRoundTo: 60, units: 'min' }] });
  // 1600 rounds to 1590, the nearest multiple of 30, and is shown as 26 minutes. Confirming that
  // field unchanged must keep 1590 and not store 26 times 60, which is 1560. The 10 typed below
  // becomes 600.
  drag('right', 0);
  await type('max', '');
  await type('min', '10');
  expect([form.getFormJSON(), shown()]).toEqual([{ low: '600', high: '1590' }, '10 min-26 min']);
});

test('what a screen reader writes into a field moves the knob and outlasts a layout', async () => {
  const { form, slider } = open();
  // The text is selected and focused by code, without a click, and leaving with Tab confirms it.
  // The comma in "2,000" separates thousands, unlike the one in "12,5".
  part<HTMLInputElement>('.ov-range-max-field').select();
  part('.ov-range-max-field').focus();
  await userEvent.keyboard('2,000{Tab}');
  slider.layout();
  expect([form.getFormJSON(), slider.getMaxValue()]).toEqual([{ low: '1500', high: '2000' }, 2000]);
});

test('values that are set leave the slider untouched', () => {
  const { form, slider, changes } = open();
  // 3333 isn't rounded to tens, and the form stays empty until `markDirty`.
  slider.setMinMax(0, 3333);
  expect([form.getFormJSON(), shown(), changes]).toEqual([{}, '0-3333', []]);
  slider.markDirty();
  expect(form.getFormJSON()).toEqual({ low: '0', high: '3333' });
});

// The start values arrive as texts, while a drag yields numbers. Comparing "1000" with 1000
// strictly would report a change where there is none.
test('values that were saved as texts are no news when a knob is let go on them', () => {
  const { slider, changes } = open({ startMin: '1000', startMax: '2000' });
  drag('left', 0);
  slider.setMinMax('500', '900');
  drag('left', 0);
  expect([shown(), changes]).toEqual(['500-900', []]);
});

test('a slider that was made hidden shows its knobs at their values, at any width', () => {
  // A hidden element has no width to measure, so the knobs can't depend on pixels taken at the
  // start. From -20 to 20, the value 0 lies at 0.5 of the track and 10 at 30/40, or 0.75.
  const { form, slider } = open({ hide: true, minValue: -20, maxValue: 20, startMin: 0, startMax: 10 });
  expect(slider.getMinValue()).toBe(0);
  slider.classList.remove('ov-hidden');
  for (const width of ['400px', '200px']) {
    form.style.width = width;
    const share = (x: number) => (x - box('track').left) / box('track').width;
    // A value is marked by the inner edge of its knob: the right edge of the left one and the left
    // edge of the right one.
    expect([share(box('knob-left').right), share(box('knob-right').left)]).toEqual([0.5, 0.75]);
  }
});

test('a destroyed slider stands still', () => {
  open().slider.destroy();
  // On a live slider this would move the low value from 1500 to 800.
  drag('left', -0.2);
  expect(shown()).toBe('1500-1600');
});
