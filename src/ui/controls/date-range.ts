/*
 * Lets the user choose a period in a select or dates in a calendar, and keeps the result in a
 * hidden text input for a form to read. A choice in the select goes through `_choose`, a tap on
 * the output straight to `_pick`, and new values end up in `_setValue`, which updates input and
 * text and may send a change event. `_lastPeriodType` is the period to return to when the calendar
 * closes without a pick, so opening the calendar leaves it alone.
 */
import './date-range.css';
import './icon.ts';
import { ComponentBase } from '../../foundation/component/base.ts';
import { ComponentFactory } from '../../foundation/component/factory.ts';
import type { PropertyValues } from '../../foundation/component/properties.ts';
import { translate } from '../../foundation/i18n/translate.ts';
import { EventDelegator } from '../../foundation/input/delegator.ts';
import { Logger } from '../../foundation/logger.ts';
import { fill, html } from '../../foundation/markup.ts';
import { serviceDate } from '../../foundation/time/service-time.ts';
import { formatDateYmd } from '../../foundation/util/dates.ts';
import { snackbar } from '../notices/snackbar.ts';
import { periodNamed, periodTexts } from './date-periods.ts';
import { inputId, inputProperties } from './input-parts.ts';
import { type SelectConfig, SelectElement } from './select.ts';

const properties = {
  ...inputProperties,
  /** The dates of a custom range, as "2024-01-05#2024-02-01", or the single date. */
  timePeriod: { type: String, default: '' },
  periodType: { type: String, default: 'allTime' },
  /** Asks for one date instead of a period. */
  isSingle: { type: Boolean },
  fireChangeEvents: { type: Boolean },
  /** Takes the place of the usual select of periods. */
  predefined: { type: Object, default: undefined as SelectConfig | undefined },
  disabled: { type: Boolean },
};
type DateRangeConfig = Partial<PropertyValues<typeof properties>>;

const CUSTOM = 'customRange';
const logger = new Logger('date-range');

/**
 * Merges with the class of the same name, which gives its instances the types of the declared
 * properties.
 */
export interface DateRange extends PropertyValues<typeof properties> {}

/** A period, chosen by name or in a calendar. A form reads "allTime", two dates joined by "#", or one date. */
export class DateRange extends ComponentBase<DateRangeConfig> {
  static override componentName = 'date-range';
  static override properties = properties;
  static readonly getRangeNameFromTo = periodNamed;
  private _lastPeriodType = '';

  constructor() {
    super();
    // The listeners sit on the element itself, so they outlast the children that `render`
    // replaces, and they end with `_life`. Matching `ov-select` keeps the input's own change
    // event, sent by `_setValue`, from coming back into `_choose`.
    const events = new EventDelegator(this._life.signal);
    events.delegate(this, 'change', 'ov-select', () => this._choose(this._select().value ?? ''));
    events.delegate(this, 'tap', '.ov-date-range-output', () => void this._pick());
  }

  /** A period's text; "" for an unknown name. */
  static getRangeNamePresentationString(period: string): string {
    return periodTexts().get(period) ?? '';
  }

  /** The configuration of the usual select of periods. */
  static getPredefinedDefaults(name = '', selected?: string): SelectConfig {
    const choices = [...periodTexts()].map(([period, text]) => SelectElement.createChoice(text, period, selected));
    return { label: '', spokenLabel: translate('Period'), name: `date_range_selector_${name}`, compact: true, choices };
  }

  async render(conf: DateRangeConfig): Promise<void> {
    const { name, timePeriod, periodType, isSingle } = this;
    // A `predefined` select is taken as it is, so it has to mark its own selected entry;
    // `periodType` is passed on to the usual one alone.
    const select = conf.predefined ?? DateRange.getPredefinedDefaults(name, periodType);
    this.classList.toggle('ov-date-range-single', isSingle);
    fill(
      this,
      html`<div class="ov-date-range"><div class="ov-date-range-selector">${SelectElement.create(select)}</div>
        <div class="ov-date-range-output">
          <input type="text" class="ov-date-range-input ov-hidden" id="${inputId(conf)}" name="${name}" ${conf.disabled && 'disabled'}>
          <button type="button" aria-haspopup="dialog"><span class="ov-date-range-presentation"></span><ov-icon name="today"></ov-icon></button>
        </div></div>`,
    );
    this._lastPeriodType = periodType;
    // A single date defaults to today. Otherwise a period with a name wins over `timePeriod`,
    // which counts for "customRange" or an unknown name, and then only with a "#" in it:
    // "2023-01-05" alone gives an empty value.
    if (isSingle) this._setValue(timePeriod || formatDateYmd(serviceDate()));
    else this._setValue(periodValue(periodType) ?? (timePeriod?.includes('#') ? timePeriod : ''));
  }

  /** The name of the period that was chosen last; "customRange" after the calendar. */
  getLastPeriodType(): string {
    return this._lastPeriodType;
  }

  private _select(): SelectElement {
    return this.querySelector('ov-select') as SelectElement;
  }

  private _input(): HTMLInputElement {
    return this.querySelector('.ov-date-range-input') as HTMLInputElement;
  }

  private _choose(period: string): void {
    // The last period stays as it was, so that closing the calendar can bring it back.
    if (period === CUSTOM) {
      void this._pick();
      return;
    }
    this._lastPeriodType = period;
    const value = periodValue(period);
    // A name without dates leaves the input's value alone, though it has been noted as the last
    // period.
    if (value) this._setValue(value);
  }

  /** Shows a period in the select, without an event. Otherwise the old one would stay, and couldn't be chosen again. */
  private _showPeriod(period: string): void {
    this._lastPeriodType = period;
    const select = this._select();
    // A `predefined` select may have no such entry. Both checks must come before the suppression:
    // with no change to use it up, it could swallow the user's next choice. The name is escaped
    // because a quote in it would break the selector.
    if (select.value === period || !select.querySelector(`[data-value="${CSS.escape(period)}"]`)) return;
    select.supressNextChangeEvent();
    select.value = period;
  }

  private _setValue(value: string): void {
    const input = this._input();
    input.value = value;
    // An empty value reads "Custom range" and "allTime" reads "All time". Dates aren't in the map,
    // so "2024-03-08#2024-03-15" becomes "2024-03-08 to 2024-03-15", and a single date stays as it
    // is.
    const text = periodTexts().get(value || CUSTOM) ?? value.split('#').join(` ${translate('to')} `);
    (this.querySelector('.ov-date-range-presentation') as Element).textContent = text;
    // Setting `value` from code sends no event, so one is sent by hand, after the text is up to
    // date. It bubbles to reach listeners further up, such as a form's.
    if (this.fireChangeEvents) input.dispatchEvent(new Event('change', { bubbles: true }));
  }

  private async _pick(): Promise<void> {
    try {
      const { pickDates } = await import('./date-picker.ts');
      // The value may also be empty or "allTime"; `pickDates` ignores texts that aren't dates.
      const dates = this._input().value.split('#');
      // Runs on every close, also before `picked`. The select, which may stand on "customRange",
      // returns to the last period.
      const closed = () => this._showPeriod(this._lastPeriodType);
      const picked = (days: string[]) => {
        // The period is set before the value, so that a listener to the change event already finds
        // "customRange" as the last one.
        this._showPeriod(CUSTOM);
        this._setValue(days.join('#'));
      };
      // The control may have been destroyed while the import was under way; the signal is aborted
      // then, and no calendar opens.
      pickDates({ owner: this, dates, isSingle: this.isSingle, closed, picked }, this._life.signal);
    } catch (error) {
      // No dialog will call `closed` if loading failed, so the select is put back here.
      this._showPeriod(this._lastPeriodType);
      logger.error(error, 'no calendar:');
      snackbar.showLongToast(translate('Could not load the calendar'));
    }
  }
}

/** The input's value for a named period; undefined if the name gives no dates. */
function periodValue(name: string): string | undefined {
  const period = periodNamed(name);
  if (!period) return undefined;
  // "allTime" is the one period without a start, so its name can stand here as a constant.
  return period.from ? `${formatDateYmd(period.from)}#${formatDateYmd(period.to)}` : 'allTime';
}

ComponentFactory.define(DateRange);
