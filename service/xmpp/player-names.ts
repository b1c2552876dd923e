/** Names are written as in addresses. Only computer players have capital letters. */
export const isComputer = (name: string) => name !== name.toLowerCase();

export const isGuestName = (name: string) => name.startsWith('guest');
