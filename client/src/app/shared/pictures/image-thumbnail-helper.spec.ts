/*
 * Pins down the rectangles that `placePicture` computes for the three ways of fitting, without
 * drawing anything.
 */
import { placePicture, type ThumbnailMode } from './image-thumbnail-helper';

// First row: the scales are 0.5 and 1, zoom takes 1, so x is (200 - 400) / 2 = -100.
it.each<[ThumbnailMode, [number, number], [number, number, number, number]]>([
  ['zoom', [400, 200], [-100, 0, 400, 200]],
  ['zoom', [100, 50], [-100, 0, 400, 200]],
  ['center', [400, 200], [0, 50, 200, 100]],
  ['center', [100, 200], [50, 0, 100, 200]],
  ['resize', [400, 200], [0, 50, 200, 100]],
  ['resize', [100, 50], [50, 75, 100, 50]],
])('%s: draws a picture of %j at %j in a square of 200', (mode, [width, height], [x, y, w, h]) => {
  const place = placePicture({ width: 200, height: 200 }, { width, height }, mode);
  expect(place).toEqual({ x, y, width: w, height: h });
});
