import { translate, translateSub } from '../../foundation/i18n/translate.ts';
import { html } from '../../foundation/markup.ts';
import { DeviceInfo } from '../../foundation/page/device.ts';
import { DialogElement } from '../../ui/notices/dialog-element.ts';
import type { StartData } from './load-data.ts';

/** Warns about an old version of the app, or else of the web view. */
export function checkVersions({ data, device }: StartData): void {
  const webView = (DeviceInfo.isAndroid() && DeviceInfo.getChromeMajorMinorVersion()) || Infinity;
  if (data.suggestUpgrade) warnOfApp();
  else if (webView < (data.minimumChromeVersion ?? 0))
    warnOfWebView(webView, Number.parseInt(device?.osVersion ?? '', 10));
}

/** Tells the user that there is a new version of the app. */
function warnOfApp(): void {
  showNotice(
    translate('Please update the app to the latest version'),
    translate(
      'A new version of the app is available, we recommend updating now to avoid compatibility issues with the latest server version.',
    ),
  );
}

/** Tells the user that the part of Android which shows the app is too old. */
function warnOfWebView(version: number, androidVersion: number): void {
  const values = {
    APPLICATION_NAME: androidVersion < 7 ? 'Google Webview' : 'Google Chrome',
    APPLICATION_VERSION: version,
  };
  const lines = [
    translateSub('The Deriri app relies on a recent version of {APPLICATION_NAME} to operate correctly.', values),
    translateSub('You are currently running version {APPLICATION_VERSION}, which may be too old.', values),
    translate('Please install the latest version from Google Play, and then restart your device.'),
    translate('You can ignore this message, but some features may not work correctly.'),
  ];
  showNotice(translateSub('Please update {APPLICATION_NAME} to the lastet version', values), lines.join(' '));
}

function showNotice(title: string, text: string): void {
  DialogElement.showInfo(html`${text}`, html`${title}`, '', translate('Close'));
}
