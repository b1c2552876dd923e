import { readFileSync } from 'node:fs';
import { SECOND } from '../../src/foundation/time/units.ts';
import type { PreferenceRecord, PreferenceValue } from '../../src/shell/preferences/preference-values.ts';
import type { PreferenceChange } from '../../src/shell/preferences/preferences.ts';
import type { User } from '../accounts/accounts.ts';
import type { Push } from '../app-messages.ts';
import { wholeNumber } from '../input/whole-number.ts';
import { untracked } from '../storage/tracking.ts';

const DEFAULTS: PreferenceRecord = JSON.parse(
  readFileSync(new URL('../data/default-preferences.json', import.meta.url), 'utf8'),
) as PreferenceRecord;
/** As long as the app allows the longest text, the formula for challenges. */
const MAX_LENGTH = 5000;
/** Devices can be wrong about the time by seconds. A change that arrives this soon counts as made when it arrives. */
const LATE_MS = 15 * SECOND;
/** The preferences that the app reads only when it starts. */
const READ_AT_START = /^parent_control_/;

/** All preferences of a user. Without a user, the defaults, which guests have. */
export function preferencesOf(user: User | undefined): PreferenceRecord {
  return user ? { ...DEFAULTS, ...untracked(user.preferences), user_email: user.email } : DEFAULTS;
}

/** Whether users can set this preference. The email address is only listed among the preferences. */
export function isPreference(name: unknown): name is string {
  return typeof name === 'string' && Object.hasOwn(DEFAULTS, name) && name !== 'user_email';
}

/**
 * Converts a value to the type of its preference: controls send their choice as text, while the screens compare
 * numbers. Undefined if that isn't possible.
 */
export function typedValue(name: string, value: unknown): PreferenceValue | undefined {
  const standard = DEFAULTS[name];
  if (value === null) return standard === null ? null : undefined;
  if (value === undefined || typeof value === 'object') return undefined;
  if (typeof standard === 'boolean') return value === true || value === 1 || value === '1' || value === 'true';
  if (typeof standard !== 'number') return String(value).slice(0, MAX_LENGTH);
  const number = String(value).trim() === '' ? Number.NaN : Number(value);
  return Number.isFinite(number) ? number : undefined;
}

/** The data of "preference-changed" for a preference's current value. */
export function changeOf(user: User, name: string): PreferenceChange {
  const preferenceValue = preferencesOf(user)[name] ?? null;
  return { preferenceName: name, preferenceValue, requiresReload: READ_AT_START.test(name) };
}

/** Stores preferences, and tells their user's devices. The caller must check who may change what. */
export class Preferences {
  private readonly _push: Push;

  constructor(push: Push) {
    this._push = push;
  }

  /**
   * Stores a preference without telling anybody. `at` is when it was set: a device that was offline may tell it late. The
   * value then stays as another device has set it since.
   */
  store(user: User, name: string, value: PreferenceValue, at?: unknown): void {
    const now = Date.now();
    const told = wholeNumber(at, now) || now; // older versions of the app don't send it
    const time = now - told < LATE_MS ? now : told;
    const last = user.preferencesSetAt?.[name] ?? 0;
    if (time < last && last <= now) return;
    user.preferences[name] = value;
    user.preferencesSetAt = { ...user.preferencesSetAt, [name]: time };
  }

  announce(user: User, name: string): void {
    this._push(user, 'preference-changed', changeOf(user, name));
  }

  set(user: User, name: string, value: PreferenceValue): void {
    this.store(user, name, value);
    this.announce(user, name);
  }
}
