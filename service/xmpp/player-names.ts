/** Names as addresses write them: only computer players have capital letters. */
export const isComputer = (name: string) => name !== name.toLowerCase();

export const isGuestName = (name: string) => name.startsWith('guest');
