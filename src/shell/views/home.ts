import './home.css';
import { english } from '../../foundation/i18n/english.ts';
import { isTranslated, translate } from '../../foundation/i18n/translate.ts';
import { translateMarkup } from '../../foundation/i18n/translate-markup.ts';
import { html, type Markup } from '../../foundation/markup.ts';
import { hasFeature } from '../../ui/chunks.ts';
import { ButtonElement } from '../../ui/controls/button.ts';
import type { StartData } from '../start/load-data.ts';

/** Up to so many features stand in one file; more fill a board of two. */
const FEW = 3;

/** The home view: a square for each feature that the app has, and for a guest the way to an account. */
export function home({ isGuest, data }: StartData): Markup {
  const squares = [
    hasFeature('playing-ui') && launch('playing', translate('Play online')),
    hasFeature('chess-tactics') && launch('tactics', translate('Tactics')),
    hasFeature('chess-endgames') && launch('endgames', translate('Endgames')),
    hasFeature('opening-training-ui') && launch('opening-training', translate('Opening training')),
    hasFeature('guess-the-move') && launch('gtm', translate('Guess the Move')),
    hasFeature('analysis-board') && launch('analysis-board', translate('Analysis board')),
    hasFeature('problems-history') && !isGuest && launch('stats', translate('Solving history')),
  ].filter(Boolean);
  return html`
    <div class="ov-home-squares ${squares.length > FEW ? 'ov-home-many' : 'ov-home-few'}">${squares}</div>
    ${data.show_rate && isTranslated('Rate app') && launch('rate-app', translate('Rate app'))}
    ${isGuest && wayIn()}`;
}

function launch(name: string, label: string): Markup {
  return ButtonElement.create({ label, raised: true }, `ov-home-feature-launch-button ov-mobile-${name}-launch`);
}

function wayIn(): Markup {
  const prompt = english(
    '{REGISTER_BUTTON} for free to get a tactics and playing rating, receive problems targeted at your ability level and play games against other registered users.',
  );
  return html`<ov-button id="ov-mobile-login-register-button" class="ov-mobile-login-register-button" raised="true" accent="true">${translate('Login/Register')}</ov-button><br>
    ${registerPrompt(prompt)}`;
}

/** Tells a guest what an account brings. The English text says where the button stands. */
export function registerPrompt(text: string): Markup {
  const button = html`<ov-button class="ov-mobile-cta-register-button" raised="true" accent="true">${translate('Register')}</ov-button>`;
  return html`<div class="ov-guest-register-prompt-text">${translateMarkup(text, { REGISTER_BUTTON: button })}</div>`;
}
