import type { Attributes } from './stanza.ts';

/** Told when a subscription is refused or not answered in time, with the filter as it was sent. */
export type SubscriptionError = (filter: Attributes, id: string, refusal: Element | undefined) => void;

/** The speeds that a filter names, as one attribute; nothing when any will do. */
export function ratingTypes(types: string | string[] = []): string | undefined {
  const named = [types].flat().filter((type) => type !== 'any');
  return named.join(',') || undefined;
}
