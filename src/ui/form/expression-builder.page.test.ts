/*
 * Runs the builder inside a real form and compares what both read back as JSON. The tests start
 * with `open`, which checks that builder and form are empty before it calls `setup`. They then
 * press the builder's own buttons or list entries, so the delegated events, the drawing and the
 * reading are tested together.
 */
import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import type { ExpressionBuilderElement, RuleGroup } from './expression-builder.ts';
import { choose, openForm, part } from './test-form.ts';

const options = (...values: string[]) => values.map((value) => ({ label: value, value }));
const parameters = [
  { label: 'Rating', value: 0, operators: options('>', '<') },
  { label: 'Colour', value: 1, operators: options('is'), values: options('w', 'b') },
];
/**
 * The builder reads its inputs, so a parameter's position comes back as a text: position 0 is
 * expected as '0'.
 */
const rating = (value: string, operator = '<') => ({ param: '0', operator, value });
const colour = (value: string) => ({ param: '1', operator: 'is', value });
const tap = (name: string, index = 0) => userEvent.click(part(`.ov-expression-builder-${name}`, index));

function open(group: RuleGroup) {
  const form = openForm({ children: [{ type: 'ExpressionBuilder', name: 'filter' }] });
  const builder = part<ExpressionBuilderElement>('expression-builder');
  expect([builder.toJSON(), form.getFormJSON()]).toEqual([{}, {}]);
  builder.setup(parameters, group);
  return { form, builder };
}

test('rules read back in their order, although groups are drawn last', () => {
  // The nested group comes first here but is drawn below the rule, so reading in page order would
  // swap the two.
  const filter = { operator: 'or', rules: [{ group: { operator: 'and', rules: [colour('b')] } }, rating('1500')] };
  expect(open(filter).form.getFormJSON()).toEqual({ filter });
});

test('a screen reader hears what each select is for', () => {
  open({ operator: 'or', rules: [colour('b')] });
  for (const name of ['Rules that must hold Any', 'Parameter Colour', 'Operator is', 'Value b']) {
    expect(page.getByRole('button', { name }).elements(), name).toHaveLength(1);
  }
});

test('rules and groups come and go, and empty groups are left out', async () => {
  const { form, builder } = open({});
  await tap('add-group');
  await tap('add-rule');
  const group = { operator: 'and', rules: [rating('', '>')] };
  // An untouched text field reads as '', which counts as a value; only -1 marks a rule to leave
  // out.
  expect(builder.toJSON().rules).toEqual([{ group }, rating('', '>')]);
  // The root's rule list stands before its nested groups, so index 0 is the root's rule and index
  // 1 the group's.
  await tap('remove-rule', 1);
  expect(builder.toJSON().rules).toEqual([rating('', '>')]);
  await tap('add-rule', 1);
  await tap('remove-group');
  await tap('remove-rule');
  builder.destroy();
  await tap('add-rule');
  // The tap after `destroy` draws no rule: the one select left is the root's operator.
  expect([form.getFormJSON(), builder.querySelectorAll('ov-select').length]).toEqual([{}, 1]);
});

test('a rule whose parameter changes starts anew at the end', () => {
  const { builder } = open({ rules: [rating('1'), rating('2'), rating('-1')] });
  choose('.ov-expression-rule-param-select', '1');
  // The first rule moves to the end with the first colour, 'w', and the third is dropped because
  // its value reads '-1'.
  expect(builder.toJSON().rules).toEqual([rating('2'), colour('w')]);
});
