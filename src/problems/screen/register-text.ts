import { english } from '../../foundation/i18n/english.ts';
import { isTranslated, translate } from '../../foundation/i18n/translate.ts';
import { translateMarkup } from '../../foundation/i18n/translate-markup.ts';
import type { Markup } from '../../foundation/markup.ts';
import { ButtonElement } from '../../ui/controls/button.ts';

const TEXTS: Record<'general' | 'fallback', string> = english({
  general:
    '{REGISTER_BUTTON} for free to get a rating, receive problems targeted at your ability level and track your progress via statistics and graphs.',
  fallback:
    '{REGISTER_BUTTON} for free to get a tactics rating, receive problems targeted at your ability level and track your progress via statistics and graphs.',
});

/**
 * Tells guests what an account offers. Chooses the first text that is translated into their language: `own`, which is
 * about the training in sight, or a general one.
 */
export function registerText({ own = TEXTS.general, leads = true } = {}): Markup {
  const button = { label: translate('Register'), accent: leads, raised: true };
  const text = [own, TEXTS.general].find(isTranslated) ?? TEXTS.fallback;
  return translateMarkup(text, { REGISTER_BUTTON: ButtonElement.create(button, 'ov-problem-register-button') });
}
