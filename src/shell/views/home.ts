/*
 * Builds the markup of the home view from the start data and the app's features. A feature gets a
 * launch button if it has a square, and guests don't see those that need an account. No clicks are
 * handled here: the buttons carry just the ids, classes and data attributes by which other code
 * can find them.
 */
import './home.css';
import { english } from '../../foundation/i18n/english.ts';
import { isTranslated, translate } from '../../foundation/i18n/translate.ts';
import { translateMarkup } from '../../foundation/i18n/translate-markup.ts';
import { html, type Markup } from '../../foundation/markup.ts';
import { ButtonElement } from '../../ui/controls/button.ts';
import { appFeatures } from '../app-feature.ts';
import type { StartData } from '../start/load-data.ts';
import { waitingList } from './waiting-list.ts';

/**
 * Three squares still get the class `ov-home-few`; the fourth brings `ov-home-many`.
 */
const MAX_IN_ONE_COLUMN = 3;

/** The home view: the features' squares, and then the prompt for guests, or the list of what waits for the user. */
export function home(start: StartData): Markup {
  const { isGuest, data } = start;
  const offered = appFeatures.filter(({ square, needsAccount }) => square && !(needsAccount && isGuest));
  // The filter has already dropped features without a square, so the test of `square` only narrows
  // its type.
  const squares = offered.map(
    ({ view = '', square }) => square && launch(view, translate(square.label), square.pieces),
  );
  return html`
    <div class="ov-home-squares ${squares.length > MAX_IN_ONE_COLUMN ? 'ov-home-many' : 'ov-home-few'}">${squares}</div>
    ${data.show_rate && isTranslated('Rate app') && launch('rate-app', translate('Rate app'))}
    ${isGuest ? wayIn() : waitingList(start)}`;
}

function launch(name: string, label: string, pieces = ''): Markup {
  const attributes: [string, string][] = pieces ? [['data-pieces', pieces]] : [];
  // Counts characters: only a string of exactly eight gets the class. Without pieces, the button
  // has no `data-pieces` attribute either.
  const rank = pieces.length === 8 ? 'ov-home-rank' : '';
  const classes = `ov-home-feature-launch-button ov-mobile-${name}-launch ${rank}`;
  return ButtonElement.create({ label, raised: true, attributes }, classes);
}

function wayIn(): Markup {
  // The name in braces must stay the same as the key that `registerPrompt` hands to
  // `translateMarkup`, or the button has no place in the text.
  const prompt = english(
    '{REGISTER_BUTTON} for free to get a tactics and playing rating, receive problems targeted at your ability level and play games against other registered users.',
  );
  return html`<ov-button id="ov-mobile-login-register-button" class="ov-mobile-login-register-button" raised="true" accent="true">${translate('Login/Register')}</ov-button><br>
    ${registerPrompt(prompt)}`;
}

/** Tells guests what they gain from an account. The button replaces "{REGISTER_BUTTON}" in the text. */
export function registerPrompt(text: string, pieces?: string): Markup {
  const button = html`<ov-button class="ov-mobile-cta-register-button" raised="true" accent="true">${translate('Register')}</ov-button>`;
  return html`<div class="ov-guest-register-prompt-text"${pieces && html` data-pieces="${pieces}"`}>${translateMarkup(text, { REGISTER_BUTTON: button })}</div>`;
}
