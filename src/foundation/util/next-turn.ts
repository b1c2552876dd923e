/** Goes on in a later turn of the event loop, so that the page can draw and answer. A timer would wait 4 ms each time. */
export function inNextTurn(work: () => void): void {
  const { port1, port2 } = new MessageChannel();
  port1.onmessage = () => {
    port1.close();
    work();
  };
  port2.postMessage(null);
}

/** Goes on when the page has drawn what has changed so far. A page out of sight draws nothing, and waits. */
export function afterDrawing(work: () => void): void {
  requestAnimationFrame(() => inNextTurn(work));
}
