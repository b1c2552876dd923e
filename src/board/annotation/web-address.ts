import { isSafeLink } from '../markdown/markdown-rules.ts';

/** A typed or pasted address as Markdown can hold it; nothing when it would not lead to the web. */
export function webAddress(text: string): string | undefined {
  // A browser passes over blanks and control characters, also inside "javascript:".
  const address = text.trim().replace(/[\s\p{Cc}"<>\\]/gu, encodeURIComponent);
  if (!address || !isSafeLink(address)) return undefined;
  return /^[\w-]+(\.[\w-]+)+(\/|$)/.test(address) ? `https://${address}` : address;
}
