/** For tests: waits for the browser's next frame. */
export const nextFrame = () => new Promise((done) => requestAnimationFrame(done));
