/**
 * Fills in the placeholders of a text, written {NAME}; one without a value stays. Values may come from outside, so they
 * aren't searched for further placeholders: a few short ones could multiply beyond all memory.
 */
export function fillPlaceholders(text: string, lookUp: (name: string) => string | number | undefined): string {
  return text.replace(/\{([^{}]+)\}/g, (placeholder, name: string) => String(lookUp(name) ?? placeholder));
}
