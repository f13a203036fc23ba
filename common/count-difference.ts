/** Counts are typed with four decimals: who confirms seven twelfths of a box as 0.5833 has found no shortage. */
export const smallestDifference = 0.00005;

export function countDifference(counted: number, expected: number): number {
  return Math.abs(counted - expected) < smallestDifference ? 0 : counted - expected;
}
