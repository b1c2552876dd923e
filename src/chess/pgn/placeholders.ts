/**
 * Fills in the placeholders of a text, written {NAME}; one without a value stays. For values from outside: they are
 * not searched for further placeholders, by which a few short ones could multiply beyond all memory.
 */
export function fillPlaceholders(text: string, lookUp: (name: string) => string | number | undefined): string {
  return text.replace(/\{([^{}]+)\}/g, (placeholder, name: string) => String(lookUp(name) ?? placeholder));
}
