import { DeviceInfo } from '../../foundation/page/device.ts';

/**
 * Calls `close` at "Back" in a browser on Android, which would otherwise leave the view. Watches only while `front` is
 * in sight, and until it is destroyed. Undefined in browsers that can't do this, and in the native shell, which handles
 * "Back" by itself.
 */
export function watchBack(front: Element, close: () => void): { destroy(): void } | undefined {
  if (!('CloseWatcher' in window) || DeviceInfo.isInNativeShell()) return undefined;
  let watcher: CloseWatcher | undefined;
  const look = () => {
    if (front.checkVisibility() === Boolean(watcher)) return;
    watcher?.destroy();
    watcher = watcher ? undefined : new CloseWatcher();
    if (watcher) watcher.onclose = close;
  };
  look();
  const size = new ResizeObserver(look); // `front` may be hidden together with its view
  size.observe(front);
  return {
    destroy() {
      size.disconnect();
      watcher?.destroy();
    },
  };
}
