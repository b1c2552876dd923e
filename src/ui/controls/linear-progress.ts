/*
 * Keeps the state of a progress bar on its element: a class while it is closed, and for a
 * determinate bar the fraction in --share and the percentage in aria-valuenow.
 */
import { ComponentFactory } from '../../foundation/component/factory.ts';
import type { PropertyValues } from '../../foundation/component/properties.ts';
import { fill, html } from '../../foundation/markup.ts';
import { Progress, properties } from './progress.ts';

const linearProperties = { ...properties, determinate: { type: Boolean } };
type LinearProgressConfig = Partial<PropertyValues<typeof linearProperties>>;

/** A bar that runs, or that fills up to a fraction. */
export class LinearProgressElement extends Progress<LinearProgressConfig> {
  static override componentName = 'linear-progress';
  static override properties = linearProperties;

  async render({ closed, determinate }: LinearProgressConfig): Promise<void> {
    this.updated('closed', closed);
    fill(this, html`<div></div>`);
    if (determinate) this.setProgress(0);
  }

  /** Fills a determinate bar to a fraction from 0 to 1. */
  setProgress(fraction: number): void {
    // A bar that isn't determinate gets no value from this call.
    if (!this.getConf().determinate) return;
    // NaN would pass through Math.min and Math.max, so it becomes 0 first. Then 1.7 is cut to 1,
    // while 0.456 stays in --share and is announced as 46.
    const share = Math.min(1, Math.max(0, fraction || 0)); // 0 / 0 is NaN
    this.setAttribute('aria-valuenow', String(Math.round(share * 100)));
    this.style.setProperty('--share', String(share));
  }

  override updated(name: string, value: unknown): void {
    if (name === 'closed') this.classList.toggle('ov-linear-progress--closed', Boolean(value));
  }
}

ComponentFactory.define(LinearProgressElement);
