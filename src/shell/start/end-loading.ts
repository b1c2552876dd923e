/** By then, a ring that was there from the beginning looks the same as one that has waited to appear. */
const RING_MS = 1000;

/**
 * Shows the page that has been built. If the code of its first screen is still on its way, the ring goes on turning
 * instead of vanishing for half a second.
 */
export function endLoading(): void {
  const { classList } = document.body;
  classList.replace('ov-loading', 'ov-just-loaded');
  setTimeout(() => classList.remove('ov-just-loaded'), RING_MS);
}
