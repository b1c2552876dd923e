/** Lets everybody else be answered before a long piece of work goes on. */
export const othersTurn = (): Promise<void> => new Promise((done) => setImmediate(done));
