const LINE_FEED = 10;
/** The replacement character, which the decoder puts in place of unreadable bytes. */
const LOST = '\ufffd';
/** That character in UTF-8, read as windows-1252. A line that contains it is valid UTF-8, but was damaged before. */
const LOST_BEFORE = 'ï¿½';

/**
 * Decodes a text file. Older chess programs write windows-1252, and nothing at its start tells it from UTF-8. A
 * collection of games may mix both, so each line is decoded by itself.
 */
export function decodeText(file: ArrayBuffer | Uint8Array): string {
  const bytes = new Uint8Array(file);
  const [first = 0, second = 0] = bytes;
  const mark = first * 256 + second;
  if (mark === 0xfffe || mark === 0xfeff)
    return new TextDecoder(mark === 0xfffe ? 'utf-16le' : 'utf-16be').decode(bytes);
  const text = new TextDecoder().decode(bytes);
  if (!text.includes(LOST)) return text;
  const older = new TextDecoder('windows-1252');
  let next = mark === 0xefbb ? 3 : 0; // skips the byte order mark of UTF-8
  const lines = text.split('\n').map((line) => {
    const start = next;
    next = bytes.indexOf(LINE_FEED, start) + 1 || bytes.length + 1;
    if (!line.includes(LOST)) return line;
    const other = older.decode(bytes.subarray(start, next - 1));
    return other.includes(LOST_BEFORE) ? line : other;
  });
  return lines.join('\n');
}
