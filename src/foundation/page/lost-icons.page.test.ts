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
  await expect.poll(() => decode.mock.calls).toHaveLength(1);
  icon.setAttribute('src', '/images/tick.svg');
  arrive();
  await new Promise((done) => setTimeout(done));
  expect(icon.getAttribute('src')).toBe('/images/tick.svg');
});

test("the icons' font comes although a browser's extension has added a sheet that the page can't read", async () => {
  const font = '@font-face { font-family: "Material Icons"; src: url("/lost.woff2"); }';
  const [foreign, own] = ['', font].map((rules) => {
    const sheet = document.head.appendChild(document.createElement('style'));
    sheet.textContent = rules;
    return sheet.sheet as CSSStyleSheet;
  }) as [CSSStyleSheet, CSSStyleSheet];
  const refuse = () => {
    throw new DOMException('', 'SecurityError');
  };
  Object.defineProperty(foreign, 'cssRules', { get: refuse });
  const insert = vi.spyOn(own, 'insertRule');
  const load = vi.spyOn(document.fonts, 'load').mockRejectedValueOnce(new Error('lost')).mockResolvedValue([]);
  loadIcons();
  await expect.poll(() => load.mock.calls).toHaveLength(2);
  expect(insert).toHaveBeenCalledWith(expect.stringMatching(/"\/lost\.woff2\?\d+"/), 0);
});
