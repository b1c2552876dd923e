/** Recursive work on a tree's lines. For each variation, the generator yields the work on it and gets the result. */
export type LineWork<T> = Generator<LineWork<T>, T, T>;

/** Runs the work, also on variations that are nested deeper than the call stack reaches. */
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
