/** A length in pixels, or any CSS length. */
export type Length = number | string;

export const css = (length: Length) => (typeof length === 'number' ? `${length}px` : length);
