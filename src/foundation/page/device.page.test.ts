/*
 * Gives `DeviceInfo` various user agents and checks the version and the Android flag it reads from
 * them.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { DeviceInfo } from './device.ts';

afterEach(() => void vi.restoreAllMocks());

// Major and minor version form one number, and without Chrome or Chromium it is 0.
test.each([
  ['Mozilla/5.0 (Linux; Android 14; wv) Chrome/96.12.4664.45 Mobile', 96.12, true],
  ['Mozilla/5.0 (X11; Linux) Chromium/111.0.5563.64', 111, false],
  ['Mozilla/5.0 (iPhone) Version/16.4 Mobile/15E148', 0, false],
])('"%s" is web view %d', (agent, version, isAndroid) => {
  vi.spyOn(navigator, 'userAgent', 'get').mockReturnValue(agent);
  expect([DeviceInfo.getChromeMajorMinorVersion(), DeviceInfo.isAndroid()]).toEqual([version, isAndroid]);
});
