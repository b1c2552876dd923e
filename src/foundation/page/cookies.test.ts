import { expect, test, vi } from 'vitest';
import { setCookie } from './cookies.ts';

test.each([
  ['https:', true],
  ['http:', false],
])('a cookie of a page on %s travels only encrypted: %s', (protocol, isSecure) => {
  const page = { cookie: '' };
  vi.stubGlobal('document', page);
  vi.stubGlobal('location', { protocol });
  setCookie('a', 'b', 1);
  expect(page.cookie.endsWith('; Secure')).toBe(isSecure);
});
