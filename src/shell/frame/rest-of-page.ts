import { DeviceInfo } from '../../foundation/page/device.ts';
import { keepFocus } from '../../foundation/page/keep-focus.ts';
import { whenIdle } from '../../foundation/util/next-turn.ts';
import { followKeyboard } from '../native/keyboard.ts';
import type { StartData } from '../start/load-data.ts';
import { keepForOffline } from '../start/offline.ts';
import { checkVersions } from '../start/update-notice.ts';
import { UsageTracker } from '../usage/usage-tracker.ts';
import { followWaiting } from '../views/follow-waiting.ts';
import { connectAfterSleep } from './after-sleep.ts';
import { scrollByKeys } from './scroll-keys.ts';

/** The part of the app, or of a page of the web site, that this file uses. */
interface Shell extends Element {
  readonly life: AbortSignal;
}

/**
 * Sets up what nobody needs before the first view is drawn. This file is loaded afterwards, because every first visitor
 * waits for the start script.
 */
export function completePage(shell: Shell, start: StartData): UsageTracker {
  keepFocus();
  scrollByKeys();
  followKeyboard();
  connectAfterSleep(shell.life);
  const waiting = document.querySelector('.ov-home-waiting');
  if (waiting) followWaiting(waiting, start, shell.life);
  if (DeviceInfo.isNativeApp()) {
    checkVersions(start);
    whenIdle(keepForOffline);
  }
  const sessionMinutes = Number.parseInt(shell.getAttribute('sessionlength') ?? '', 10);
  globalThis._ova = new UsageTracker(shell.getAttribute('chost') ?? '', sessionMinutes);
  return globalThis._ova;
}
