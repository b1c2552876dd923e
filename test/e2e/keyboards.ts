import type { BrowserContextOptions, CDPSession, Page } from 'playwright';

/** The devices whose keyboards differ, with the options of their pages. */
export const DEVICES = {
  desktop: { isMobile: false, hasTouch: false },
  Android: {
    userAgent:
      'Mozilla/5.0 (Linux; Android 14; Pixel 8) AppleWebKit/537.36 (KHTML, like Gecko) Chrome/140.0.0.0 Mobile Safari/537.36',
  },
  iPhone: {
    userAgent:
      'Mozilla/5.0 (iPhone; CPU iPhone OS 18_0 like Mac OS X) AppleWebKit/605.1.15 (KHTML, like Gecko) Version/18.0 Mobile/15E148 Safari/604.1',
  },
} satisfies Record<string, BrowserContextOptions>;
export type Device = keyof typeof DEVICES;

/** Each key with its code, and with what the browser does when no script handles it. */
const KEYS = {
  Enter: { code: 13, key: 'Enter', command: '' },
  Backspace: { code: 8, key: 'Backspace', command: 'DeleteBackward' },
  /** A long press of Backspace on a phone. */
  'delete word': { code: 8, key: 'Backspace', command: 'DeleteWordBackward' },
  /** Control and K, on a Mac or with a keyboard at an iPhone. */
  'delete rest': { code: 75, key: 'k', command: 'DeleteToEndOfParagraph' },
};
export type Key = keyof typeof KEYS;

/** The code that Android's keyboards send for nearly all keys. */
const UNKNOWN_KEY = { windowsVirtualKeyCode: 229, key: 'Unidentified' };

/** Sends keys and text to a page as the keyboard of a device does. */
export class Keyboard {
  private readonly _page: Page;
  private readonly _device: Device;
  private readonly _devtools: CDPSession;

  private constructor(page: Page, device: Device, devtools: CDPSession) {
    this._page = page;
    this._device = device;
    this._devtools = devtools;
  }

  /** Call this before opening the app, on a page with the options of the device. */
  static async of(page: Page, device: Device): Promise<Keyboard> {
    if (device === 'iPhone') {
      await page.addInitScript(() => {
        Object.defineProperty(navigator, 'vendor', { value: 'Apple Computer, Inc.' });
        Object.defineProperty(navigator, 'platform', { value: 'iPhone' });
      });
    }
    return new Keyboard(page, device, await page.context().newCDPSession(page));
  }

  async press(name: Key): Promise<void> {
    const { code, key: keyName, command } = KEYS[name];
    const isEnter = name === 'Enter';
    const key = this._device === 'Android' && !isEnter ? UNKNOWN_KEY : { windowsVirtualKeyCode: code, key: keyName };
    await this._devtools.send('Input.dispatchKeyEvent', {
      ...key,
      ...(isEnter ? { type: 'keyDown', text: '\r' } : { type: 'rawKeyDown', commands: [command] }),
    });
    await this._devtools.send('Input.dispatchKeyEvent', { ...key, type: 'keyUp' });
  }

  /** On Android, the keyboard composes each word, and may correct it before it hands it over. */
  async type(text: string): Promise<void> {
    if (this._device !== 'Android') return this._page.keyboard.type(text);
    for (const word of text.split(/(\s)/).filter(Boolean)) {
      for (let length = 1; length <= word.length && word.trim(); length++) {
        await this._devtools.send('Input.dispatchKeyEvent', { ...UNKNOWN_KEY, type: 'rawKeyDown' });
        const composed = { text: word.slice(0, length), selectionStart: length, selectionEnd: length };
        await this._devtools.send('Input.imeSetComposition', composed);
        await this._devtools.send('Input.dispatchKeyEvent', { ...UNKNOWN_KEY, type: 'keyUp' });
      }
      await this._devtools.send('Input.insertText', { text: word });
    }
  }
}
