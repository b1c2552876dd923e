import { english } from '../../foundation/i18n/english.ts';
import { isTranslated, translate } from '../../foundation/i18n/translate.ts';
import { translateMarkup } from '../../foundation/i18n/translate-markup.ts';
import type { Markup } from '../../foundation/markup.ts';
import { ButtonElement } from '../../ui/controls/button.ts';

const TEXTS = english({
  tactics:
    '{REGISTER_BUTTON} for free to get a chess tactics rating, receive puzzles targeted at your ability level and track your tactics training progress via statistics and graphs.',
  general:
    '{REGISTER_BUTTON} for free to get a rating, receive problems targeted at your ability level and track your progress via statistics and graphs.',
  fallback:
    '{REGISTER_BUTTON} for free to get a tactics rating, receive problems targeted at your ability level and track your progress via statistics and graphs.',
});

/** Tells guests what an account offers. Chooses the most fitting text that is translated into their language. */
export function registerText({ isAboutTactics = false, leads = true } = {}): Markup {
  const button = { label: translate('Register'), accent: leads, raised: true };
  const fitting = isAboutTactics ? [TEXTS.tactics, TEXTS.general] : [TEXTS.general];
  return translateMarkup(fitting.find(isTranslated) ?? TEXTS.fallback, {
    REGISTER_BUTTON: ButtonElement.create(button, 'ov-problem-register-button'),
  });
}
