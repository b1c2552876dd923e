/*
 * Draws the headings, rule lists and rule controls that the expression builder puts into the page.
 * The functions only turn data into markup; the builder inserts it, and later finds its parts
 * again by their class names. Choices pass through `select`, and its inputs carry the classes by
 * which the current filter is read back.
 */
import { translate, translateContext } from '../../foundation/i18n/translate.ts';
import { translateMarkup } from '../../foundation/i18n/translate-markup.ts';
import { html, type Markup } from '../../foundation/markup.ts';
import { uniqueId } from '../../foundation/util/ids.ts';
import { IconButton } from '../controls/icon.ts';
import { SelectElement } from '../controls/select.ts';
import { TextFieldElement } from '../controls/text-field.ts';

/**
 * One entry of a select. For a parameter, `value` must equal its position in the list, since the
 * chosen value is later used as an index into that list.
 */
interface Option {
  label: string;
  value: string | number;
}

/** What a rule can ask about. Without `values`, the user types the value. */
export interface Parameter extends Option {
  operators: Option[];
  values?: Option[];
}

/** Compares one parameter with a value. */
export interface Rule {
  /**
   * A number when a new rule is made, a text once it was read from the input; `ruleMarkup` accepts
   * both.
   */
  param: string | number;
  operator: string | number;
  value: string | number;
}

/**
 * Each name becomes part of an input's class, such as `ov-expression-rule-value`, and the builder
 * looks inputs up by the same names. Rename one in both places, or it reads as an empty text.
 */
type Input = 'group-operator' | 'rule-param' | 'rule-operator' | 'rule-value';

/** The operator and the value of a rule until they are chosen. */
export const NONE = -1;

/** The line that heads a group, and the empty list of its rules. */
export function groupMarkup(operator: string | undefined, isRoot: boolean): Markup {
  const operators = [
    { label: translate('All'), value: 'and' },
    { label: translateContext('at least one', 'Any'), value: 'or' },
  ];
  // The constant's name must match the placeholder in the sentence below, which lets a translation
  // put the select where its grammar needs it.
  const RULE_TYPE_SELECTOR = select(operators, operator, 'group-operator', 'ov-expression-group-operator-holder');
  // The rule list has to come before any nested group, which is appended after this block: the
  // builder takes the first rule list it finds inside a group as that group's own.
  return html`<div class="ov-expression-group-data-group" data-group-id="${uniqueId()}">
    <div class="ov-expression-group-operator-line">
      <div>${translateMarkup('{RULE_TYPE_SELECTOR} of the following are true', { RULE_TYPE_SELECTOR })}</div>
      <div>${button('ov-expression-builder-add-rule', 'add_circle', translate('Add new rule'))}${button('ov-expression-builder-add-group', 'group_work', translate('Add new rule group'))}${!isRoot && button('ov-expression-builder-remove-group', 'remove_circle', translate('Remove rule group'))}</div>
    </div>
    <div class="ov-expression-builder-rule-list"></div></div>`;
}

/** A group inside another. */
export function nestedGroupMarkup(operator: string | undefined): Markup {
  // This wrapper is the group as the builder knows it: it holds the heading, the rules and further
  // groups, and goes as a whole when the group is removed.
  return html`<div class="ov-expression-builder-group">${groupMarkup(operator, false)}</div>`;
}

/** The controls of one rule. */
export function ruleMarkup({ param, operator, value }: Rule, parameters: Parameter[]): Markup {
  // Both 1 and '1' find the second parameter. A position outside the list yields no operators and
  // no values, so the rule gets an empty operator select and a text field.
  const { operators = [], values } = parameters[Number(param)] ?? {};
  // Even an empty `values` list gives a select. In the text field only the number -1 becomes an
  // empty text; 0 stays '0'.
  const valueField = values
    ? select(values, value, 'rule-value', 'ov-expression-builder-value-selectfield')
    : TextFieldElement.create({
        label: labelOf('rule-value'),
        value: value === NONE ? '' : String(value),
        compact: true,
        classes: 'ov-expression-builder-value-textfield',
        inputClasses: inputClasses('rule-value'),
      });
  return html`<div class="ov-expression-rule"><div class="ov-expression-data-rule" data-rule-id="${uniqueId()}">
    ${select(parameters, param, 'rule-param', 'ov-expression-rule-param-select')}${select(operators, operator, 'rule-operator')}
    ${valueField}${button('ov-expression-builder-remove-rule', 'remove_circle', translate('Remove rule'))}</div></div>`;
}

function select(options: Option[], chosen: string | number | undefined, input: Input, classes?: string): Markup {
  const spokenLabel = labelOf(input);
  // The label is a plain text, so `html` escapes it before it becomes an entry's markup.
  const choices = options.map(({ label, value }) => SelectElement.createChoice(html`${label}`, value, chosen));
  return SelectElement.create({ spokenLabel, choices, compact: true, classes, inputClasses: inputClasses(input) });
}

function labelOf(input: Input): string {
  return {
    'group-operator': translate('Rules that must hold'),
    'rule-param': translate('Parameter'),
    'rule-operator': translate('Operator'),
    'rule-value': translate('Value'),
  }[input];
}

/** A form reads the builder as a whole, not its inputs. */
function inputClasses(input: Input): string {
  return `ov-expression-${input} ov-form-ignore`;
}

/**
 * The class name is what the builder's tap handlers select by, so it decides what the button does.
 */
function button(className: string, iconName: string, tooltip: string): Markup {
  return IconButton.createHTML({ iconName, tooltip, className });
}
