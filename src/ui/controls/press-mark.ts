// Shows at once what a finger presses. The browser's own `:active` waits until it knows that the finger won't scroll.

const PRESSED = 'ov-pressed';
const PRESSABLE = `button:enabled, a[href], label.ov-text-button, .ov-slider, [role="button"], [role="menuitem"],
  [role="option"]`;
/** How long the mark stays after the release. Even a short tap must be seen. */
const SEEN_MS = 100;

let release: (() => void) | undefined;

document.addEventListener('pointerdown', ({ target }) => {
  release?.();
  const pressed = target instanceof Element && target.closest(PRESSABLE);
  if (!pressed) return;
  pressed.classList.add(PRESSED);
  release = () => {
    release = undefined;
    setTimeout(() => pressed.classList.remove(PRESSED), SEEN_MS);
  };
});
for (const end of ['pointerup', 'pointercancel']) document.addEventListener(end, () => release?.(), true);
