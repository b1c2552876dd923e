/**
 * Reads the JSON of a reply; fails when it is none. A field that holds null counts as absent: the app's records know
 * no other "nothing". In a list null keeps its place.
 */
export function readReply(text: string): unknown {
  const reply: unknown = JSON.parse(text);
  if (text.includes('null')) emptyFields(reply);
  return reply;
}

/** A reviver of `JSON.parse` would take four times as long, and deleting fields slows their record down. */
function emptyFields(part: unknown): void {
  if (typeof part !== 'object' || !part) return;
  if (Array.isArray(part)) {
    for (const item of part) emptyFields(item);
    return;
  }
  const record = part as Record<string, unknown>;
  for (const name of Object.keys(record)) {
    if (record[name] === null) record[name] = undefined;
    else emptyFields(record[name]);
  }
}
