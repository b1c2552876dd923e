/*
 * Checks that a late retry of a lost picture leaves an icon alone if its address has changed in
 * the meantime.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { loadIcons } from './lost-icons.ts';

afterEach(() => vi.restoreAllMocks());

test('an icon that the page has replaced by another while it was lost does not come back', async () => {
  loadIcons();
  let arrive = () => {};
  const decode = vi.spyOn(Image.prototype, 'decode').mockReturnValue(new Promise<void>((done) => (arrive = done)));
  const icon = document.body.appendChild(document.createElement('img'));
  icon.setAttribute('src', '/images/fire.svg');
  icon.dispatchEvent(new Event('error'));
  // The retry now waits with the old address, so the change below falls between its start and its
  // last look at the icon.
  await expect.poll(() => decode.mock.calls).toHaveLength(1);
  icon.setAttribute('src', '/images/tick.svg');
  arrive();
  await new Promise((done) => setTimeout(done));
  expect(icon.getAttribute('src')).toBe('/images/tick.svg');
});
