/*
 * Holds the English texts for error codes and turns codes into what the user reads. The browser's
 * own validation and the service's answers share these codes: `faultCode` names the fault of an
 * invalid field, and `errorText` translates a code from either source. `refusalText` is for logins
 * alone, as some of its texts contain links. Unknown codes give undefined, so callers need a
 * fallback of their own.
 */
import { english } from '../../foundation/i18n/english.ts';
import { translate } from '../../foundation/i18n/translate.ts';
import { translateMarkup } from '../../foundation/i18n/translate-markup.ts';
import { html, type Markup } from '../../foundation/markup.ts';

/** The texts for the service's error codes, in English. */
export const ERROR_STRINGS: Readonly<Record<string, string>> = english({
  noUsername: 'Please enter username',
  usernameExists: 'Username taken',
  usernameTooShort: 'Use at least 2 characters for username',
  usernameTooLong: 'Use less than 16 characters for username',
  illegalCharactersInName: 'Some letters not allowed',
  reservedName: 'Username has reserved words',
  tooManySpaces: 'Username has too many spaces',
  noPassword: 'Please enter password',
  passwordDontMatch: 'Password do not match',
  noEmail: 'Please enter email',
  duplicateEmail: 'Email already in use',
  emailToLong: 'Email too long',
  invalidEmail: 'Invalid email',
  notAcceptedTos: 'Please accept the terms of service',
  nobodyWithThatEmail: 'Email address not attached to any account',
  alreadyVerified: 'Your email address is already verified',
  notVerifiedOnReset: 'Account email needs to be verified before resetting',
  resetError: 'Error resetting password',
  resetExpired: 'Your password reset link has expired. Please request another reset.',
  tooManyMails:
    'Several emails have already been sent to this address. Please look for the latest one, also in your spam folder, or try again tomorrow.',
  noCookies: 'Your browser blocks cookies for this page. To log in, please allow them.',
  busy: 'The service is busy at the moment. Please try again in a minute.',
});

/** The translated text for an error code; undefined for an unknown one. */
export function errorText(code = ''): string | undefined {
  // The code can come from the service, so only own keys count. A plain lookup of "constructor"
  // would find the function that objects inherit. A missing code becomes an empty string, which is
  // no key either.
  const text = Object.hasOwn(ERROR_STRINGS, code) && ERROR_STRINGS[code];
  return text ? translate(text) : undefined;
}

/** The error code for a field that the browser finds invalid: an empty one, or one with an invalid e-mail address. */
export function faultCode({ name, validity }: HTMLInputElement): string {
  // Only the e-mail field has two faults: left empty it gives "noEmail", while "nowhere" gives
  // "invalidEmail". The other fields are taken to be empty.
  if (name === 'ov-email-field') return validity.valueMissing ? 'noEmail' : 'invalidEmail';
  return name === 'ov-username-field' ? 'noUsername' : 'noPassword';
}

/** Explains why a login was refused, with a link that may help. Returns undefined for an unknown error code. */
export function refusalText(code: string | undefined): Markup | string | undefined {
  // Two refusals share this link. Its name must match the placeholder in their texts.
  const RESET_LINK = html`<a class="ov-forgot-password" href="#">${translate('Reset your password')}</a>`;
  if (code === 'failed') {
    return translateMarkup('Incorrect login. {RESET_LINK} if you continue to have problems.', { RESET_LINK });
  }
  if (code === 'tooManyAttempts') {
    return translateMarkup('Too many wrong passwords for this username. {RESET_LINK}, or try again in 15 minutes.', {
      RESET_LINK,
    });
  }
  if (code === 'unverified') {
    const link = html`<a class="ov-resend-verification" href="#">${translate('request a resend')}</a>`;
    return translateMarkup(
      'Your email address has not been verified. If you did not receive the verification email, check your spam folder or {RESEND_LINK}.',
      { RESEND_LINK: link },
    );
  }
  if (code === 'notBetaTester') {
    return translate('You are not a beta tester, please try again when the beta is released to all members.');
  }
  // Of the general codes, only "busy" also explains a refused login. Others, such as "noEmail",
  // give undefined here although they have a text.
  return code === 'busy' ? errorText(code) : undefined;
}
