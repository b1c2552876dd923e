import { DeviceInfo } from '../../foundation/page/device.ts';

/**
 * Hears of "Back" in a browser on Android, which would else leave the view, until it is destroyed. Not every browser has
 * it, and the phone's shell tells by itself.
 */
export function watchBack(close: () => void): { destroy(): void } | undefined {
  if (!('CloseWatcher' in window) || DeviceInfo.isNativeApp()) return undefined;
  const watcher = new CloseWatcher();
  watcher.onclose = close;
  return watcher;
}
