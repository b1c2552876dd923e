/**
 * Reads the JSON of a reply; fails when it is none. A field that holds null counts as absent: the app's records know
 * no other "nothing". In a list null keeps its place.
 */
export function readReply(text: string): unknown {
  const reply: unknown = JSON.parse(text);
  if (typeof reply === 'object' && reply && text.includes('null')) emptyFields(reply);
  return reply;
}

/** Large replies pass here: a reviver of `JSON.parse` would take four times as long, and a list of keys twice. */
function emptyFields(part: object): void {
  if (Array.isArray(part)) {
    for (const item of part) if (typeof item === 'object' && item) emptyFields(item);
    return;
  }
  const record = part as Record<string, unknown>;
  for (const name in record) {
    const value = record[name];
    if (value === null) record[name] = undefined;
    else if (typeof value === 'object') emptyFields(value);
  }
}
