import './double-range-slider.css';
import { ComponentBase } from '../../foundation/component/base.ts';
import { ComponentFactory } from '../../foundation/component/factory.ts';
import type { PropertyValues } from '../../foundation/component/properties.ts';
import { writeNumber } from '../../foundation/i18n/number-text.ts';
import { translate } from '../../foundation/i18n/translate.ts';
import { type DelegatedEvent, EventDelegator } from '../../foundation/input/delegator.ts';
import { fill, html, type Markup } from '../../foundation/markup.ts';
import { readTypedNumber } from '../notices/typed-number.ts';
import { askForNumber } from './number-entry.ts';
import { levelOf, nearestStep, type RoundLevel, shareOf, valueAt } from './range-scale.ts';
import { followSlide } from './slide.ts';
import { TextFieldElement } from './text-field.ts';

const properties = {
  label: { type: String },
  minValue: { type: Number, default: 0 },
  maxValue: { type: Number, default: 3000 },
  startMin: { type: Number },
  startMax: { type: Number },
  /** The names under which a form reads the two values. */
  minName: { type: String },
  maxName: { type: String },
  minTextLabel: { type: String },
  maxTextLabel: { type: String },
  /** A form reads this value from the start. Otherwise it does so only after the user has touched the slider. */
  minDirty: { type: Boolean },
  maxDirty: { type: Boolean },
  maxOnly: { type: Boolean },
  roundTo: { type: Number, default: 5 },
  roundLevels: { type: Array, default: undefined as RoundLevel[] | undefined },
  powerScale: { type: Boolean },
  powerFactor: { type: Number },
  /** Shows values set by the user in the units of their level. */
  roundOutputs: { type: Boolean },
  fireChangeEvents: { type: Boolean },
};
type SliderConfig = Partial<PropertyValues<typeof properties>>;

const SIDES = ['min', 'max'] as const;
type Side = (typeof SIDES)[number];
const VALUE = { min: '.ov-range-min-value', max: '.ov-range-max-value' };
const FIELD = { min: 'ov-range-min-field', max: 'ov-range-max-field' };

export interface DoubleRangeSliderElement extends PropertyValues<typeof properties> {}

/** A slider with two knobs, for a range. Two fields out of sight carry its values for forms and screen readers. */
export class DoubleRangeSliderElement extends ComponentBase<SliderConfig> {
  static override componentName = 'double-range-slider';
  static override properties = properties;
  static override classes = 'ov-noselect';
  /** The values in the fields. */
  private _stored = { min: 0, max: 0 };
  /** The values at the knobs, unrounded. */
  private _knobs = { min: 0, max: 0 };
  /** How much 1 in the shown text adds to the value: 60 if the text is in minutes and the value in seconds. */
  private readonly _units = { min: 1, max: 1 };

  constructor() {
    super();
    const events = new EventDelegator(this._life.signal);
    events.delegate(this, 'pointerdown', '.ov-range-knob', this._knobPressed, this);
    for (const side of SIDES) {
      events.delegate(this, 'tap', VALUE[side], () => this._startTyping(side));
      events.delegate(this, 'change', `.${FIELD[side]}`, () => this._fieldChanged(side));
    }
  }

  async render(conf: SliderConfig): Promise<void> {
    // A range that was saved from a form comes back as texts.
    this._stored = { min: Number(conf.startMin ?? this.minValue), max: Number(conf.startMax ?? this.maxValue) };
    this.classList.toggle('ov-range-max-only', Boolean(conf.maxOnly));
    fill(
      this,
      html`<div class="ov-range-slider-label">${conf.label}</div>
        <div class="ov-range-output-values"><span class="ov-range-min-value ov-clickable"></span><span class="ov-range-hyphen">-</span><span class="ov-range-max-value ov-clickable"></span></div>
        <div class="ov-range-rail-and-thumbs"><div class="ov-range-track"></div><div class="ov-range-range"></div>
          <div class="ov-range-knob ov-range-knob-left"></div><div class="ov-range-knob ov-range-knob-right"></div></div>
        <div class="ov-range-slider-accessibility-panel ov-accessible-content" role="group" aria-label="${conf.label}">${SIDES.map((side) => this._fieldMarkup(side))}</div>`,
    );
    this._showStored();
  }

  /** Sets both values without rounding them. Fires no event, and doesn't make a form read them. */
  setMinMax(min: number | string, max: number | string): void {
    this._store('min', Number(min));
    this._store('max', Number(max));
    this._showStored();
  }

  /** From now on a form reads both values. */
  markDirty(): void {
    for (const side of SIDES) this._field(side).classList.remove('ov-form-ignore');
  }

  getMinValue(): number {
    return this._current('min');
  }

  getMaxValue(): number {
    return this._current('max');
  }

  redraw(): void {
    if (this._isDisplayed() && !this._isMoving()) this._showStored();
  }

  layout(): void {
    this.redraw();
  }

  private _fieldMarkup(side: Side): Markup {
    return TextFieldElement.create({
      name: this[`${side}Name`],
      label: this._labelOf(side),
      value: String(this._stored[side]),
      inputClasses: `${FIELD[side]} ${this[`${side}Dirty`] ? '' : 'ov-form-ignore'}`,
    });
  }

  private _labelOf(side: Side): string {
    return this[`${side}TextLabel`] || (side === 'min' ? translate('Minimum value') : translate('Maximum value'));
  }

  private _part<Part extends HTMLElement>(selector: string): Part {
    return this.querySelector(selector) as Part;
  }

  private _field(side: Side): HTMLInputElement {
    return this._part(`.${FIELD[side]}`);
  }

  private _isDisplayed(): boolean {
    return this.getClientRects().length > 0;
  }

  private _isMoving(): boolean {
    return this.querySelector('.ov-range-knob-moving') !== null;
  }

  private _current(side: Side): number {
    return this._isDisplayed() ? nearestStep(this, this._knobs[side]) : this._stored[side];
  }

  /** Moves the knobs. The style sheet gets their places as shares of the track, so they hold for any width. */
  private _place(knobs: Record<Side, number>): void {
    this._knobs = knobs;
    for (const side of SIDES) this.style.setProperty(`--ov-range-${side}`, String(shareOf(this, knobs[side])));
  }

  private _showStored(inUnits = false): void {
    this._place({ ...this._stored });
    for (const side of SIDES) {
      if (!this._isTyping(side)) this._showValue(side, this._stored[side], inUnits);
    }
  }

  private _showValue(side: Side, value: number, inUnits = this.roundOutputs): void {
    const { units, outputRoundTo } = (inUnits && levelOf(this, value)) || {};
    const hasUnits = units && outputRoundTo;
    this._units[side] = hasUnits ? outputRoundTo : 1;
    const text = hasUnits ? `${Math.trunc(nearestStep(this, value) / outputRoundTo)} ${units}` : writeNumber(value);
    this._part(VALUE[side]).textContent = text;
  }

  /** Stores a value in its field. Returns false if the field had it already. */
  private _store(side: Side, value: number): boolean {
    const isNew = value !== this._stored[side];
    this._stored[side] = value;
    this._field(side).value = String(value);
    return isNew;
  }

  private _announce(side: Side): void {
    if (this.fireChangeEvents) this._field(side).dispatchEvent(new Event('change', { bubbles: true }));
  }

  private _knobPressed(press: DelegatedEvent<'pointerdown'>): void {
    if (press.button !== 0 || this._isMoving()) return;
    const knob = press.currentTarget;
    const side = knob.matches('.ov-range-knob-left') ? 'min' : 'max';
    const { width } = this._part('.ov-range-track').getBoundingClientRect();
    const before = this._knobs;
    const start = shareOf(this, before[side]);
    const moved = (distance: number) => {
      if (distance === 0) return; // a knob that hasn't moved keeps its value, which may lie beyond the scale
      this._moveKnob(side, valueAt(this, start + distance / width));
    };
    const ended = (counts: boolean) => {
      knob.classList.remove('ov-range-knob-moving');
      if (counts) this._takeKnobs();
      else if (this._knobs !== before) this._showStored(this.roundOutputs);
    };
    knob.classList.add('ov-range-knob-moving');
    followSlide(press, { moved, ended }, this._life.signal);
  }

  /** Moves a knob. It pushes the other one along. */
  private _moveKnob(moved: Side, value: number): void {
    const { min, max } = this._knobs;
    this._place(
      moved === 'min' ? { min: value, max: Math.max(max, value) } : { min: Math.min(min, value), max: value },
    );
    this._showKnobs();
  }

  private _showKnobs(): void {
    for (const side of SIDES) this._showValue(side, nearestStep(this, this._knobs[side]));
  }

  private _takeKnobs(): void {
    this.markDirty();
    this._showKnobs();
    // Both are stored first: a listener reads the whole range.
    const changed = SIDES.filter((side) => this._store(side, nearestStep(this, this._knobs[side])));
    for (const side of changed) this._announce(side);
  }

  private _isTyping(side: Side): boolean {
    return this._part(VALUE[side]).childElementCount > 0;
  }

  private _startTyping(side: Side): void {
    if (this._isTyping(side)) return;
    const place = this._part(VALUE[side]);
    const shown = Number.parseFloat(place.textContent.replace(',', '.'));
    const done = (typed = shown) => {
      const isNew = this._take(side, typed === shown ? this._stored[side] : typed * this._units[side]);
      this._field(side).classList.remove('ov-form-ignore');
      if (!isNew) return;
      this.markDirty();
      this._announce(side);
    };
    const entry = { value: shown, label: this._labelOf(side), type: side, canBeNegative: this.minValue < 0, done };
    askForNumber(place, entry, this._life.signal);
  }

  /** A keyboard or a screen reader writes into the field itself. */
  private _fieldChanged(side: Side): void {
    const { value } = this._field(side);
    const stored = this._stored[side];
    if (value !== String(stored)) this._take(side, readTypedNumber(value) ?? stored);
    this.markDirty();
  }

  /** Takes a typed value as it is, even beyond the scale or the other value. Returns false if it is the old one. */
  private _take(side: Side, value: number): boolean {
    this._place({ ...this._knobs, [side]: value });
    this._showValue(side, value);
    return this._store(side, value);
  }
}

ComponentFactory.define(DoubleRangeSliderElement);
