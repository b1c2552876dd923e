/*
 * Checks which theme class the body gets when a controller starts, be it from stored text, from an
 * account's preferences or from a click on a switcher. The tests work on the real body and the
 * real local storage, so what one leaves behind could decide the result of the next.
 */
import { afterEach, expect, onTestFinished, test, vi } from 'vitest';
import { Preferences } from '../preferences/preferences.ts';
import { ThemeController } from './theme.ts';

/**
 * Empties the class first, so that a class found afterwards was set by this start. The controller
 * is destroyed even if the test fails.
 */
function start(uid: number, preferences?: Preferences): ThemeController {
  document.body.className = '';
  const theme = new ThemeController(uid, preferences);
  onTestFinished(() => theme.destroy());
  return theme;
}

afterEach(() => {
  for (const key of ['theme', 'theme-7']) localStorage.removeItem(`theme-prefs:${key}`);
  document.body.className = '';
});

// The second text is broken JSON: it must lead to the dark class, not to an exception.
test.each([
  ['"light"', 'ov-theme-light'],
  ['{', 'ov-theme-dark'],
])('the stored text %s gives a guest the class %s', (text, themeClass) => {
  localStorage.setItem('theme-prefs:theme', text);
  start(0);
  expect(document.body.className).toBe(themeClass);
});

test('an account without a theme keeps the one that was chosen before the login', () => {
  localStorage.setItem('theme-prefs:theme', '"light"');
  start(7);
  expect(document.body.className).toBe('ov-theme-light');
});

test("a player gets the account's theme, at the next start at once, and a switch is saved", async () => {
  const preferences = new Preferences();
  vi.spyOn(preferences, 'getPreferences').mockResolvedValue({ theme_name: 'light' });
  localStorage.setItem('theme-prefs:theme-7', '"dark"');
  // This promise never settles, so the switch below can't wait for the answer to a save.
  const save = vi.spyOn(preferences, 'setPreference').mockReturnValue(new Promise(() => {}));
  // Destroyed while the preferences are still on their way. The stored "dark" shows at once, and
  // the account's "light" must arrive all the same.
  start(7, preferences).destroy();
  expect(document.body.className).toBe('ov-theme-dark');
  await expect.poll(() => document.body.className).toBe('ov-theme-light');
  expect(save).not.toHaveBeenCalled();

  // The storage held "dark" before the first start, so "light" without a wait shows that the
  // account's theme was stored in between.
  start(7, preferences);
  expect(document.body.className).toBe('ov-theme-light');
  const switcher = Object.assign(document.createElement('button'), { className: 'ov-theme-switcher' });
  document.body.append(switcher);
  switcher.click();
  expect(document.body.className).toBe('ov-theme-dark');
  expect(save.mock.calls).toEqual([['theme_name', 'dark']]);
});
