import type { Page } from 'playwright';
import { cdp } from 'vitest/browser';
import { DEVICES, type Device, Keyboard } from '../../test/e2e/keyboards.ts';

const userAgentOf = (device: Device) => ('userAgent' in DEVICES[device] ? DEVICES[device].userAgent : undefined);
export const devices = Object.keys(DEVICES) as Device[];
export const device = devices.find((name) => userAgentOf(name) === navigator.userAgent) ?? 'desktop';

/** The parts of a page that a keyboard uses, from inside of this page. */
const thisPage = {
  addInitScript: (run: () => void) => run(),
  context: () => ({ newCDPSession: () => cdp() }),
  keyboard: {
    async type(text: string) {
      for (const letter of text) {
        for (const type of ['keyDown', 'keyUp'] as const) {
          await cdp().send('Input.dispatchKeyEvent', {
            type,
            key: letter,
            ...(type === 'keyDown' && { text: letter }),
          });
        }
      }
    },
  },
};

/** The keyboard of the device on which this page runs. Import this file before the editor, which looks for the device. */
export const keyboard = Keyboard.of(thisPage as unknown as Page, device);
