/** Whether there is room for a board beside the text. If not, the page sets the board's size, and it has no handles. */
export const hasRoomBeside = () => matchMedia('(min-width: 900px)').matches;
