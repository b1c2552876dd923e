/** No message of the app comes near, and the store can still write it. */
const MOST_LEVELS = 500;

/** Reads what somebody has sent. Fails for text that is no JSON, and for records nested so deeply that no save would end. */
export function readJson(text: string): ReturnType<typeof JSON.parse> {
  const value = JSON.parse(text);
  if (isDeeper(value, MOST_LEVELS)) throw new Error('nested too deeply');
  return value;
}

function isDeeper(value: unknown, levels: number): boolean {
  if (typeof value !== 'object' || value === null) return false;
  return levels === 0 || Object.values(value).some((part) => isDeeper(part, levels - 1));
}
