import { DeviceInfo } from '../page/device.ts';

/** Whether a key is held with which browsers open a clicked link in a new tab or window. The native shell has none. */
export function opensNewTab({
  ctrlKey,
  metaKey,
  shiftKey,
}: Pick<MouseEvent, 'ctrlKey' | 'metaKey' | 'shiftKey'>): boolean {
  return (ctrlKey || metaKey || shiftKey) && !DeviceInfo.isInNativeShell();
}
