import { expect, test } from 'vitest';

test('also an older browser tells whether an element shows', async () => {
  Reflect.deleteProperty(Element.prototype, 'checkVisibility');
  await import('./check-visibility.ts');
  document.body.innerHTML = '<main></main><aside style="display: none"><p></p></aside>';
  expect(['main', 'p'].map((tag) => document.querySelector(tag)?.checkVisibility())).toEqual([true, false]);
});
