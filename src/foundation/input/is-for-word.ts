/**
 * Whether a key acts only on the word that a keyboard is composing, as Enter does when it accepts a Japanese word. Safari
 * ends the word before it fires the event, which then has only the code.
 */
export function isForWord({ isComposing, keyCode }: KeyboardEvent): boolean {
  return isComposing || keyCode === 229;
}
