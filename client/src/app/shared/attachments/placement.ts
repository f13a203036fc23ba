/** The place of a picture in its area: its top left corner in pixels, and how many times its own size it is drawn. */
export interface Placement {
  x: number;
  y: number;
  scale: number;
}

export interface Size {
  width: number;
  height: number;
}

const largest = 5;
/** The least part of its area that a picture fills when it is made smaller. */
const smallestPart = 0.8;

/** Places the whole picture in the middle, never enlarged. */
export function fit(picture: Size, area: Size): Placement {
  const scale = Math.min(1, area.width / picture.width, area.height / picture.height);
  return settle({ x: 0, y: 0, scale }, picture, area);
}

/** Keeps a picture that is smaller than its area in the middle, and a larger one from leaving a gap at an edge. */
export function settle({ x, y, scale }: Placement, picture: Size, area: Size): Placement {
  const least = Math.min(1, (smallestPart * area.width) / picture.width, (smallestPart * area.height) / picture.height);
  const settled = Math.max(scale, least);
  const place = (start: number, length: number, room: number) =>
    length < room ? (room - length) / 2 : Math.max(room - length, Math.min(0, start));
  return {
    x: place(x, picture.width * settled, area.width),
    y: place(y, picture.height * settled, area.height),
    scale: settled,
  };
}

/** Draws the picture larger or smaller; what lies under the point stays there. */
export function zoom(from: Placement, factor: number, point: { x: number; y: number }): Placement {
  const scale = Math.min(largest, from.scale * factor);
  const times = scale / from.scale;
  return { x: point.x - (point.x - from.x) * times, y: point.y - (point.y - from.y) * times, scale };
}
