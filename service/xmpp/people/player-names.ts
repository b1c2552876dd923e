import { unescapeJidNode } from '../../../src/foundation/util/text.ts';

/** Names are written as in addresses. Only computer players have capital letters. */
export const isComputer = (name: string) => name !== name.toLowerCase();

export const isGuestName = (name: string) => name.startsWith('guest');

/** A name to compare with others, whether it comes from an address or from a text field. */
export const plainName = (name: string) => unescapeJidNode(name).toLowerCase();
