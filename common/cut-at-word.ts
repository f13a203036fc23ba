/** The text, or as many of its whole words as have room. */
export const cutAtWord = (text: string, room: number): string =>
  text.length <= room
    ? text
    : text
        .slice(0, room + 1)
        .replace(/\s+\S*$/, '')
        .slice(0, room);
