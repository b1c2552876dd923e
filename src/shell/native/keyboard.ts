import { Logger } from '../../foundation/logger.ts';
import { native } from './native-bridge.ts';

const log = new Logger('native');
const SHOWING = 'ov-showing-keyboard';
/**
 * The CSS property with the height above the keyboard. It is for elements that float over the page, and so don't shrink
 * with the body.
 */
const ROOM = '--ov-above-keyboard';

/** Keeps the page, and the field that is typed into, above the phone's keyboard. */
export function followKeyboard(): void {
  const { classList, style } = document.body;
  // Android before version 15 shrinks the window itself, and may have done so before it reports the keyboard.
  let before = { width: 0, height: 0 };
  document.addEventListener('focusin', () => {
    if (!classList.contains(SHOWING)) before = { width: window.innerWidth, height: window.innerHeight };
  });
  native.showAccessoryBar().catch((error) => log.info(error, 'no bar above the keyboard'));
  native.on('keyboardShows', (keyboardHeight) => {
    const whole = before.width === window.innerWidth ? before.height : window.innerHeight;
    style.height = `${whole - keyboardHeight}px`;
    style.setProperty(ROOM, style.height);
    classList.add(SHOWING);
  });
  native.on('keyboardShown', () => document.activeElement?.scrollIntoView({ block: 'nearest' }));
  native.on('keyboardHides', () => {
    style.height = '100%';
    style.removeProperty(ROOM);
    classList.remove(SHOWING);
    window.scrollTo(0, 0);
  });
}
