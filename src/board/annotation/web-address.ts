import { isSafeLink } from '../markdown/markdown-rules.ts';

/** Returns a typed or pasted address in a form that Markdown can hold; undefined if it isn't a web address. */
export function webAddress(text: string): string | undefined {
  // Browsers ignore blanks and control characters in addresses, even inside "javascript:".
  const address = text.trim().replace(/[\s\p{Cc}"<>\\]/gu, encodeURIComponent);
  if (!address || !isSafeLink(address)) return undefined;
  return /^[\w-]+(\.[\w-]+)+(\/|$)/.test(address) ? `https://${address}` : address;
}
