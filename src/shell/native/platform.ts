import { DeviceInfo } from '../../foundation/page/device.ts';

const ANDROID = 5;
const IOS = 6;

/** The number by which the service knows this kind of phone. */
export const platformCode = (): number => (DeviceInfo.isAndroid() ? ANDROID : IOS);
