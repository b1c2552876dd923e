/**
 * Whether a key acts only on the word that a keyboard is composing, as Enter does when it accepts a Japanese word. Browsers
 * then report this code. `isComposing` doesn't tell: Safari ends the word before it fires the event, and a phone's keyboard
 * may send a form while a word is open.
 */
export function isForWord({ keyCode }: KeyboardEvent): boolean {
  return keyCode === 229;
}
