/**
 * Lets the keyboard use elements with the role of a button. The Tab key stops only at one of them: at `start`, later at
 * the one that had the focus last. The arrow keys go to the others, also up and down if there are `columns`.
 */
export function joinKeys(buttons: readonly HTMLElement[], start?: HTMLElement | null, columns = 1): void {
  const steps: Record<string, number> = { ArrowLeft: -1, ArrowRight: 1, ArrowUp: -columns, ArrowDown: columns };
  const stopAt = (stop: HTMLElement | undefined) => {
    for (const button of buttons) button.tabIndex = button === stop ? 0 : -1;
  };
  stopAt(start ?? buttons[0]);
  for (const [i, button] of buttons.entries()) {
    button.addEventListener('focus', () => stopAt(button));
    button.addEventListener('keydown', (event) => {
      const step = steps[event.key];
      if (step === undefined) return;
      event.preventDefault(); // otherwise the board's own keys go through the game
      buttons[i + step]?.focus();
    });
  }
}
