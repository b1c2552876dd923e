/*
 * Defines the element that shows an achievement. When it enters the page, it parses the JSON
 * record inside it and passes it to `setupFromJSON`, which other code can also call with a new
 * record. That method first writes the texts and an empty holder, then has `drawBadge` put the
 * picture into the holder. The attributes are read at each drawing, so a later change to them
 * shows only after the next `setupFromJSON`.
 */
import './achievement-badge.css';
import { translate, translatePlural } from '../../foundation/i18n/translate.ts';
import { Logger } from '../../foundation/logger.ts';
import { fill, html, type Markup } from '../../foundation/markup.ts';
import { type AchievementRecord, achievementText } from '../../problems/notices/achievement-record.ts';
import { type BadgePicture, drawBadge } from './badge-picture.ts';

/** An achievement with its picture. */
interface Achievement extends Partial<AchievementRecord>, BadgePicture {}

const log = new Logger('achievement-badge');

/**
 * Shows an achievement's name and picture. The attributes `showDescription`, `showPoints` and `appendBadgeName` add its
 * description, points and level. The record is read from the JSON script inside the element.
 */
export class AchievementBadge extends HTMLElement {
  /** The names of the levels, from level 0 on. */
  static get badgeLevelNames(): string[] {
    // The position in the list is the level. The texts are translated at each call, so they follow
    // the current language.
    return [
      'NONE',
      translate('Bronze'),
      translate('Silver'),
      translate('Gold'),
      translate('Onyx'),
      translate('Diamond'),
    ];
  }

  connectedCallback(): void {
    const script = this.querySelector('.ov-config-data');
    // Drawing the badge replaces the script. If the element is moved later, there is no script to
    // find and the badge stays as it is.
    if (!script) return;
    try {
      this.setupFromJSON(JSON.parse(script.textContent));
    } catch (error) {
      // Errors in drawing end up here too, not only those in parsing. Emptying the element also
      // removes the raw JSON and anything half drawn.
      log.error(error, 'unreadable achievement');
      this.replaceChildren();
    }
  }

  /** Shows an achievement instead of the previous one. */
  setupFromJSON(record: Achievement): void {
    const { display_name: name, description, placeholders_data: values, badge_text: text } = record;
    fill(
      this,
      html`<div class="ov-badge-label">${this._fillFromPlaceholder(name, values)}${this._levelName(record)}</div>
        <div class="ov-badge-image-holder" aria-hidden="true"></div>
        ${this._has('showDescription') && html`<div class="ov-badge-description">${this._fillFromPlaceholder(description, values)}</div>`}
        ${this._has('showPoints') && html`<div class="ov-badge-points">${pointsText(record.points)}</div>`}
        ${progress(record)}`,
    );
    const holder = this.querySelector('.ov-badge-image-holder') as Element;
    // Without values the text is passed on unchanged. If there is no text, `drawBadge` leaves the
    // one in the drawing.
    drawBadge(holder, record, text && values ? this._fillFromPlaceholder(text, values) : text);
  }

  _fillFromPlaceholder(text?: string, placeholders?: Achievement['placeholders_data']): string {
    return achievementText(text ?? '', placeholders);
  }

  /**
   * Level 2 gives " - Silver". Level 0 or a missing level gives nothing, so "NONE" isn't shown.
   */
  private _levelName({ level }: Achievement): string | undefined {
    return this._has('appendBadgeName') && level ? ` - ${AchievementBadge.badgeLevelNames[level]}` : undefined;
  }

  /**
   * An empty value counts as not set, while any other text switches the part on, even "false".
   */
  private _has(attribute: string): boolean {
    return Boolean(this.getAttribute(attribute));
  }
}

function pointsText(points: Achievement['points']): string {
  // Points may come as a number or as text: "2" gives 2. Missing points give NaN and so count as
  // 0.
  const count = Number.parseInt(String(points), 10) || 0;
  return translatePlural('{POINTS} Point', '{POINTS} Points', count, { POINTS: count });
}

function progress({ progress_data: way }: Achievement): Markup | undefined {
  // This also rules out a target of 0, by which the next step would divide.
  if (!way?.current || !way.target || way.current >= way.target) return undefined;
  const { current, target } = way;
  // Rounding down keeps an unfinished bar below 100: 299 of 300 gives 99.
  const percent = Math.trunc((current / target) * 100);
  return html`<div class="ov-badge-progress ov-progress-heading"><progress aria-hidden="true" class="ov-target-progress-bar" max="100" value="${percent}"></progress> ${current}/${target}</div>`;
}

customElements.define('achievement-badge', AchievementBadge);
