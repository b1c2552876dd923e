import './expression-builder.css';
import { ComponentBase } from '../../foundation/component/base.ts';
import { ComponentFactory } from '../../foundation/component/factory.ts';
import { EventDelegator } from '../../foundation/input/delegator.ts';
import { fill, htmlToFragment, type Markup } from '../../foundation/markup.ts';
import { groupMarkup, NONE, nestedGroupMarkup, type Parameter, type Rule, ruleMarkup } from './expression-markup.ts';

/** Rules of which all ("and") or any ("or") must hold. */
export interface RuleGroup {
  operator?: string;
  rules?: (Rule | { group: RuleGroup })[];
}

const GROUP = '.ov-expression-builder-group';
const RULE = '.ov-expression-rule';

type Press = { currentTarget: Element };

/** Lets the user compose a filter of nested groups of rules. It shows nothing before `setup`. */
export class ExpressionBuilderElement extends ComponentBase<{ name?: string }> {
  static override componentName = 'expression-builder';
  static override properties = { name: { type: String } };
  static override classes = 'ov-expression-builder-group';
  private _parameters: Parameter[] = [];
  /** The rules and groups inside each group, in their order. The page shows the groups last. */
  private readonly _members = new WeakMap<Element, Set<Element>>();

  constructor() {
    super();
    const events = new EventDelegator(this._life.signal);
    const onTap = (selector: string, act: (button: Element) => void) =>
      events.delegate(this, 'tap', selector, (tap: Press) => act(tap.currentTarget));
    onTap('.ov-expression-builder-add-rule', (button) => this._add(groupOf(button), newRule(0)));
    onTap('.ov-expression-builder-add-group', (button) =>
      this._add(groupOf(button), { group: { rules: [newRule(0)] } }),
    );
    onTap('.ov-expression-builder-remove-rule', (button) => this._remove(button.closest(RULE) as Element));
    onTap('.ov-expression-builder-remove-group', (button) => this._remove(groupOf(button)));
    events.delegate(this, 'change', '.ov-expression-rule-param-select', this._parameterChanged, this);
  }

  async render({ name = '' }): Promise<void> {
    this.setAttribute('name', name);
  }

  /** Draws the rules. A rule names its parameter by its position in `parameters`. */
  setup(parameters: Parameter[], group: RuleGroup = {}): void {
    this._parameters = parameters;
    fill(this, groupMarkup(group.operator, true));
    this._addAll(this, group);
  }

  /** The rules as they are now, with all values as texts; an empty record before `setup`. */
  toJSON(): RuleGroup {
    return this._members.has(this) ? this._read(this) : {};
  }

  private _addAll(group: Element, { rules = [] }: RuleGroup): void {
    this._members.set(group, new Set());
    for (const rule of rules) this._add(group, rule);
  }

  private _add(group: Element, rule: Rule | { group: RuleGroup }): Element {
    const list = group.querySelector('.ov-expression-builder-rule-list') as Element;
    const isGroup = 'group' in rule;
    const block = isGroup
      ? append(group, nestedGroupMarkup(rule.group.operator))
      : append(list, ruleMarkup(rule, this._parameters));
    this._members.get(group)?.add(block);
    if (isGroup) this._addAll(block, rule.group);
    return block;
  }

  private _remove(block: Element): void {
    const group = groupOf(block.parentElement as Element);
    this._members.get(group)?.delete(block);
    for (const control of block.querySelectorAll<ComponentBase>('ov-select, text-field')) control.destroy();
    block.remove();
  }

  /** Operator and value belong to the old parameter, so a new rule replaces the old one, as the last of its group. */
  private _parameterChanged({ currentTarget: select }: Press): void {
    const block = select.closest(RULE) as Element;
    const added = this._add(groupOf(block), newRule(inputOf(block, 'rule-param')));
    this._remove(block);
    added.querySelector<HTMLElement>('[role="button"]')?.focus();
  }

  private _read(group: Element): RuleGroup {
    const rules = [...(this._members.get(group) ?? [])]
      .map((block) => (block.matches(GROUP) ? { group: this._read(block) } : readRule(block)))
      .filter((rule) => ('group' in rule ? rule.group.rules?.length : rule.value !== String(NONE)));
    return { rules, operator: inputOf(group, 'group-operator') };
  }
}

function newRule(param: Rule['param']): Rule {
  return { param, operator: NONE, value: NONE };
}

function groupOf(element: Element): Element {
  return element.closest(GROUP) as Element;
}

function append(parent: Element, markup: Markup): Element {
  parent.append(htmlToFragment(markup));
  return parent.lastElementChild as Element;
}

function readRule(block: Element): Rule {
  return {
    param: inputOf(block, 'rule-param'),
    operator: inputOf(block, 'rule-operator'),
    value: inputOf(block, 'rule-value'),
  };
}

function inputOf(block: Element, name: string): string {
  return block.querySelector<HTMLInputElement>(`input.ov-expression-${name}`)?.value ?? '';
}

ComponentFactory.define(ExpressionBuilderElement);
