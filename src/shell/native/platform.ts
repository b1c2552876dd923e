import { DeviceInfo } from '../../foundation/page/device.ts';

const ANDROID = 5;
const IOS = 6;

/** The service's number for this kind of phone. */
export const platformCode = (): number => (DeviceInfo.isAndroid() ? ANDROID : IOS);
