/** The colours for series and slices without one of their own. Neighbours differ in lightness too. */
export const palettes = {
  soft: [
    '#304967',
    '#5f86b3',
    '#3f8f86',
    '#c08a3e',
    '#a9b4c0',
    '#7d6199',
    '#b8665c',
    '#7d8f4e',
    '#4f6f7d',
    '#c79ab0',
    '#d3c08a',
  ],
  green: [
    '#17513c',
    '#4f9d76',
    '#2d6f73',
    '#9bb85c',
    '#a9c4b8',
    '#5d7331',
    '#6fb5b0',
    '#3d5a4f',
    '#c4c98a',
    '#2f8a55',
    '#8a9a93',
  ],
};

export type Palette = keyof typeof palettes;

const ink = [0x1b, 0x27, 0x33];

/** A given colour is drawn with some ink in it, so that a bright one stands out on white. */
export function seriesColor(given: string | null | undefined, place: number, palette: Palette = 'soft'): string {
  if (!given) return palettes[palette][place % palettes[palette].length];
  const parts = /^#(\w\w)(\w\w)(\w\w)$/.exec(given)?.slice(1);
  if (!parts) return given;
  return `rgb(${parts.map((part, i) => Math.round(parseInt(part, 16) * 0.78 + ink[i] * 0.22)).join(',')})`;
}
