import { Logger } from '../../foundation/logger.ts';
import { DeviceInfo } from '../../foundation/page/device.ts';
import { native } from './native-bridge.ts';

const log = new Logger('native');
const SHOWING = 'ov-showing-keyboard';
/**
 * The CSS property with the height above the keyboard. It is for elements that float over the page, and so don't shrink
 * with the body.
 */
const ROOM = '--ov-above-keyboard';
/** The bars of a browser cover less of the page. */
const MIN_KEYBOARD_PX = 100;

/** Keeps the page, and the field that is typed into, above the phone's keyboard. */
export function followKeyboard(): void {
  if (DeviceInfo.isInNativeShell()) followShell();
  else if (window.visualViewport) {
    for (const type of ['resize', 'scroll']) window.visualViewport.addEventListener(type, followBrowser);
    followBrowser(); // the keyboard may have opened before this file was loaded
  }
}

function followShell(): void {
  // Android before version 15 shrinks the window itself, and may have done so before it reports the keyboard.
  let before = { width: 0, height: 0 };
  document.addEventListener('focusin', () => {
    if (!document.body.classList.contains(SHOWING)) before = { width: window.innerWidth, height: window.innerHeight };
  });
  native.showAccessoryBar().catch((error) => log.info(error, 'no bar above the keyboard'));
  native.on('keyboardShows', (keyboardHeight) => {
    const isTurned = before.width !== window.innerWidth;
    const hasShrunk = DeviceInfo.isAndroid() && window.innerHeight + keyboardHeight <= screen.height;
    if (isTurned && hasShrunk) shrinkPage(window.innerHeight);
    else shrinkPage((isTurned ? window.innerHeight : before.height) - keyboardHeight);
  });
  native.on('keyboardShown', showField);
  native.on('keyboardHides', restorePage);
}

/** In a browser, the keyboard covers the page. The browser may also move the page up, to show the field. */
function followBrowser(): void {
  const { height, scale, offsetTop } = window.visualViewport as VisualViewport;
  const seen = height * scale; // when zoomed in, the height counts fewer pixels
  if (window.innerHeight - seen < MIN_KEYBOARD_PX) {
    if (document.body.classList.contains(SHOWING)) restorePage();
    return;
  }
  shrinkPage(seen);
  if (scale > 1) return; // users who have zoomed in move the page themselves
  showField();
  if (offsetTop > 0) moveBack();
}

function shrinkPage(height: number): void {
  const { classList, style } = document.body;
  style.height = `${height}px`;
  style.setProperty(ROOM, style.height);
  classList.add(SHOWING);
}

function restorePage(): void {
  const { classList, style } = document.body;
  style.height = '100%';
  style.removeProperty(ROOM);
  classList.remove(SHOWING);
  moveBack();
}

/** Scrolls to the field that is typed into, and in a text such as a book to the paragraph with the cursor. */
function showField(): void {
  const field = document.activeElement;
  const cursor = field instanceof HTMLElement && field.isContentEditable ? getSelection()?.focusNode : field;
  const place = cursor instanceof Element ? cursor : cursor?.parentElement;
  place?.scrollIntoView({ block: 'nearest' });
}

function moveBack(): void {
  window.scrollTo(0, 0);
  document.body.scrollIntoView(); // Chromium's `scrollTo` doesn't move the part that the keyboard leaves visible
}
