/** Lets Enter and the space bar press an element that only has the role of a button. */
export function pressByKeys(button: HTMLElement): void {
  button.addEventListener('keydown', (event) => {
    if (event.key !== 'Enter' && event.key !== ' ') return;
    event.preventDefault(); // the space bar would scroll the page
    const { shiftKey, ctrlKey, metaKey } = event;
    // Unlike `click()`, this keeps the keys that are held down.
    if (!event.repeat)
      button.dispatchEvent(new MouseEvent('click', { bubbles: true, cancelable: true, shiftKey, ctrlKey, metaKey }));
  });
}
