/*
 * Describes the two pages of legal text as features of the app, whose code is imported only when
 * `load` is called. One helper builds both and derives the address from the view, so "tos" becomes
 * "/tos".
 */
import { english } from '../../foundation/i18n/english.ts';
import { translate } from '../../foundation/i18n/translate.ts';
import { DeviceInfo } from '../../foundation/page/device.ts';
import type { AppFeature } from '../app-feature.ts';
import { entry } from '../frame/drawer.ts';

export const privacyPolicy = page('privacy', english('Privacy'), {
  tag: 'privacy-policy',
  load: () => import('./privacy-policy.ts'),
});
export const termsOfService = page('tos', english('Terms of service'), {
  tag: 'terms-of-service',
  load: () => import('./terms-of-service.ts'),
});

/** A page of legal text. Only the iPhone's store requires an entry in the drawer. */
function page(view: string, title: string, code: Pick<AppFeature, 'tag' | 'load'>): AppFeature {
  const address = `/${view}`;
  // A function, so the device is checked and the title translated at each call. On other devices
  // it gives false instead of an entry.
  const drawer = () => DeviceInfo.isSafari() && entry(address, undefined, translate(title));
  return { ...code, title, address, view, wayBack: 'alone', drawer };
}
