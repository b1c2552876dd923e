import { expect, onTestFinished, test } from 'vitest';
import { applyGuestTheme } from './theme.ts';

test.each([
  ['"light"', 'ov-theme-light'],
  ['{', 'ov-theme-dark'],
])('the stored text %s gives a guest the class %s', (text, themeClass) => {
  onTestFinished(() => {
    localStorage.removeItem('theme-prefs:theme');
    document.body.className = '';
  });
  localStorage.setItem('theme-prefs:theme', text);
  applyGuestTheme();
  expect(document.body.className).toBe(themeClass);
});
