import { translate, translateSub } from '../../foundation/i18n/translate.ts';
import { html } from '../../foundation/markup.ts';
import { DialogElement } from '../../ui/notices/dialog-element.ts';

/** Tells the user that there is a new version of the app. */
export function warnOfApp(): void {
  showNotice(
    translate('Please update the app to the latest version'),
    translate(
      'A new version of the app is available, we recommend updating now to avoid compatibility issues with the latest server version.',
    ),
  );
}

/** Tells the user that the part of Android which shows the app is too old. */
export function warnOfWebView(version: number, androidVersion: number): void {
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
