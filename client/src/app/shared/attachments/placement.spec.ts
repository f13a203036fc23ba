/*
 * Checks the arithmetic of placements with plain numbers, without a page.
 */
import { fit, settle, zoom } from './placement';

const area = { width: 1000, height: 800 };

it.each([
  ['a small picture keeps its size', 200, 100, { x: 400, y: 350, scale: 1 }],
  ['a wide one is drawn as wide as the area', 4000, 1000, { x: 0, y: 275, scale: 0.25 }],
  ['a high one as high', 800, 1600, { x: 300, y: 0, scale: 0.5 }],
])('%s', (_, width, height, expected) => {
  expect(fit({ width, height }, area)).toEqual(expected);
});

it('keeps the point under the pointer, within the bounds of scale and area', () => {
  const picture = { width: 2000, height: 1600 };
  const start = fit(picture, area);
  // The fit is 0.5 at the corner. Four times that is 2, and x becomes 250 - 250 * 4 = -750.
  const near = settle(zoom(start, 4, { x: 250, y: 200 }), picture, area);
  expect(near).toEqual({ x: -750, y: -600, scale: 2 });
  expect(zoom(near, 10, { x: 0, y: 0 }).scale).toBe(5);
  // The picture was moved too far, and leaves no gap at the edge.
  expect(settle({ ...near, x: 50, y: -9999 }, picture, area)).toEqual({ x: 0, y: -2400, scale: 2 });
  // Height and width both stop at 0.8 of the area: 800 by 640 pixels, which leaves margins of 100
  // and 80.
  expect(settle(zoom(start, 0.01, { x: 0, y: 0 }), picture, area)).toEqual({ x: 100, y: 80, scale: 0.4 });
});
