import { Capacitor } from '@capacitor/core';

/**
 * Hears of "Back" in a browser on Android, which would else leave the view, while `front` is in sight and until the watch
 * is destroyed. Not every browser has it, and the phone's shell tells by itself.
 */
export function watchBack(front: Element, close: () => void): { destroy(): void } | undefined {
  if (!('CloseWatcher' in window) || Capacitor.isNativePlatform()) return undefined;
  let watcher: CloseWatcher | undefined;
  const look = () => {
    if (front.checkVisibility() === Boolean(watcher)) return;
    watcher?.destroy();
    watcher = watcher ? undefined : new CloseWatcher();
    if (watcher) watcher.onclose = close;
  };
  look();
  const size = new ResizeObserver(look); // a dialog may wait in another view
  size.observe(front);
  return {
    destroy() {
      size.disconnect();
      watcher?.destroy();
    },
  };
}
