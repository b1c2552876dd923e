import { addFrontLayer, frontLayers } from '../../foundation/input/front-layers.ts';
import { DeviceInfo } from '../../foundation/page/device.ts';

/**
 * Keeps the page's shortcuts from acting behind `front`, and calls `close` at "Back" in a browser on Android, which would
 * otherwise leave the view. Call `destroy` when `front` closes.
 */
export function watchBack(front: Element, close: () => void): { destroy(): void } {
  addFrontLayer(front);
  const size = new ResizeObserver(() => look()); // `front` may be hidden together with its view
  let watcher: CloseWatcher | undefined;
  const look = () => {
    if (front.checkVisibility() === Boolean(watcher)) return;
    watcher?.destroy();
    watcher = watcher ? undefined : new CloseWatcher();
    if (watcher) watcher.onclose = close;
  };
  // The native shell handles "Back" by itself.
  if ('CloseWatcher' in window && !DeviceInfo.isInNativeShell()) {
    look();
    size.observe(front);
  }
  return {
    destroy() {
      frontLayers.delete(front);
      size.disconnect();
      watcher?.destroy();
    },
  };
}
