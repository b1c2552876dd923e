import { report } from '../../foundation/net/ask.ts';
import { WebSocketClient } from '../../foundation/net/socket.ts';
import { DeviceInfo } from '../../foundation/page/device.ts';
import { deployment } from '../deployment.ts';
import { openOutside } from './links.ts';
import { platformCode } from './platform.ts';
import { reviewMessages } from './review-messages.ts';

/** Opens the store's page for a review. Also tells the service, so that the app doesn't ask again. */
export function rateApp(button: Element, port: number): void {
  button.classList.add('ov-hidden');
  report(WebSocketClient.init([], { port }), reviewMessages, 'clicked-app-review', { platform: platformCode() });
  openOutside(DeviceInfo.isAndroid() ? deployment.androidReviewPage : deployment.iosReviewPage);
}
