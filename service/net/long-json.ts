import { inSlices } from '../../src/foundation/util/slices.ts';
import { type Client, takeTurnToReply } from '../limits/turns.ts';

/** How many items of a list are written in one step. */
const MAX_ITEMS = 500;

const isLong = (value: unknown): value is unknown[] => Array.isArray(value) && value.length > MAX_ITEMS;

/**
 * Writes a message as JSON. If its data has a long list, others are answered meanwhile, and the text comes in parts:
 * joining them would take as long as writing them.
 */
export function writeMessage(eventName: string, data: object, client: Client): string | Promise<Buffer[]> {
  if (!Object.values(data).some(isLong)) return JSON.stringify({ eventName, data });
  return inSlices(writeParts(eventName, data), () => takeTurnToReply(client));
}

function* writeParts(eventName: string, data: object): Generator<void, Buffer[]> {
  const parts: Buffer[] = [];
  let text = `{"eventName":${JSON.stringify(eventName)},"data":{`;
  const fields = Object.entries(data).filter(([, value]) => value !== undefined);
  for (const [i, [name, value]] of fields.entries()) {
    text += `${i > 0 ? ',' : ''}${JSON.stringify(name)}:`;
    if (!isLong(value)) {
      text += JSON.stringify(value);
      continue;
    }
    for (let start = 0; start < value.length; start += MAX_ITEMS) {
      const items = JSON.stringify(value.slice(start, start + MAX_ITEMS)).slice(1, -1);
      parts.push(Buffer.from(`${text}${start > 0 ? ',' : '['}${items}`));
      text = '';
      yield;
    }
    text = ']';
  }
  parts.push(Buffer.from(`${text}}}`));
  return parts;
}
