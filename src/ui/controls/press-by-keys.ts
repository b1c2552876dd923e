/** Lets Enter and the space bar press an element that only has the role of a button. */
export function pressByKeys(button: HTMLElement): void {
  button.addEventListener('keydown', (event) => {
    if (event.key !== 'Enter' && event.key !== ' ') return;
    event.preventDefault(); // the space bar would scroll the page
    if (!event.repeat) button.click();
  });
}
