import { expect, onTestFinished, test, vi } from 'vitest';
import { loadIcons } from './lost-icons.ts';

test('a picture that never existed is requested less and less often', () => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  const picture = document.body.appendChild(document.createElement('img'));
  picture.setAttribute('src', '/images/none.svg');
  const fail = () => void picture.dispatchEvent(new Event('error'));
  const request = vi.spyOn(picture, 'setAttribute').mockImplementation(fail);
  loadIcons();
  fail();
  vi.advanceTimersByTime(3_600_000);
  expect(request).toHaveBeenCalledWith('src', '/images/none.svg');
  expect(request.mock.calls.length).toBeLessThan(20);
});
