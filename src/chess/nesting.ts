/** Work on one line of a tree. Where it would call itself for a variation, it yields that work and gets its result. */
export type LineWork<T> = Generator<LineWork<T>, T, T>;

/** Does the work on a line and on all lines inside it. A text can nest them deeper than the call stack reaches. */
export function runNested<T>(work: LineWork<T>): T {
  const open = [work];
  let result: T | undefined;
  for (let line = open.at(-1); line; line = open.at(-1)) {
    const step = line.next(result as T);
    if (step.done) {
      open.pop();
      result = step.value;
    } else open.push(step.value);
  }
  return result as T;
}
