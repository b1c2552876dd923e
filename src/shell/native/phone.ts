/*
 * Connects the app to the phone through the Capacitor plugins. Most of it is a table of functions
 * behind the bridge's interface, so other code needs no plugin. The import itself also has an
 * effect: it gives the file saver and the move list their native way to share.
 */
import { App } from '@capacitor/app';
import { Browser } from '@capacitor/browser';
import { Device } from '@capacitor/device';
import { Directory, Filesystem } from '@capacitor/filesystem';
import { Keyboard } from '@capacitor/keyboard';
import { ScreenReader } from '@capacitor/screen-reader';
import { Share } from '@capacitor/share';
import { SplashScreen } from '@capacitor/splash-screen';
import type { MoveListDisplay } from '../../board/notation/move-list.ts';
import { fileSaver } from '../../foundation/storage/download.ts';
import { decodeText } from '../../foundation/util/decode-text.ts';
import type { NativeBridge, NativeEvents } from './native-bridge.ts';

/**
 * The type demands an entry for each event of the bridge, so a forgotten one doesn't compile.
 */
const subscribe: { [Name in keyof NativeEvents]: (listener: NativeEvents[Name]) => Promise<unknown> } = {
  back: (listener) => App.addListener('backButton', listener),
  active: (listener) => App.addListener('appStateChange', ({ isActive }) => listener(isActive)),
  opened: (listener) => App.addListener('appUrlOpen', ({ url }) => listener(url)),
  screenReader: (listener) => ScreenReader.addListener('stateChange', ({ value }) => listener(value)),
  keyboardShows: (listener) =>
    Keyboard.addListener('keyboardWillShow', ({ keyboardHeight }) => listener(keyboardHeight)),
  keyboardShown: (listener) => Keyboard.addListener('keyboardDidShow', listener),
  keyboardHides: (listener) => Keyboard.addListener('keyboardWillHide', listener),
};

/** The functions of the phone. Only the native shell loads this file. */
export const phone: NativeBridge = {
  deviceInfo: () => Device.getInfo(),
  appInfo: () => App.getInfo(),
  hideSplashScreen: () => SplashScreen.hide(),
  showAccessoryBar: () => Keyboard.setAccessoryBarVisible({ isVisible: true }),
  exitApp: () => App.exitApp(),
  readTextFile: async (path) => {
    const { data } = await Filesystem.readFile({ path }); // its bytes in Base64
    // `atob` gives one character per byte, not yet text: a UTF-8 "é" arrives as the codes 195 and
    // 169. They become bytes again before they are decoded.
    return decodeText(Uint8Array.from(atob(String(data)), (byte) => byte.charCodeAt(0)));
  },
  // The in-app browser only opens web pages. The web view passes all other addresses to the system.
  openAddress: async (url) => (url.startsWith('http') ? Browser.open({ url }) : void window.open(url)),
  isScreenReaderOn: async () => (await ScreenReader.isEnabled()).value,
  // The subscription's handle is dropped, so listeners stay for good.
  on: (name, listener) => void subscribe[name](listener),
};

fileSaver.native = shareFile;
// Waits for the element, since only its type is imported here.
void customElements.whenDefined('move-list').then((moveList) => {
  (moveList as typeof MoveListDisplay).nativeShare = Share;
});

/** Writes a file to the app's cache and opens the share sheet for it, because a web view can't save downloads. */
async function shareFile(file: Blob, name: string): Promise<void> {
  // `btoa` rejects characters above 255, so each byte becomes one character first.
  const bytes = Array.from(new Uint8Array(await file.arrayBuffer()), (byte) => String.fromCharCode(byte));
  const { uri } = await Filesystem.writeFile({ path: name, data: btoa(bytes.join('')), directory: Directory.Cache });
  // The plugin also rejects when the user closes the sheet. Only this exact message is ignored;
  // other errors reach the caller.
  await Share.share({ title: name, files: [uri] }).catch((error: Error) => {
    if (error.message !== 'Share canceled') throw error;
  });
}
