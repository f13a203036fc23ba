/** Half of the last decimal that is typed and shown. */
export const smallestDifference = 0.00005;

/** Sub units are divided without rounding: twelve twelfths miss a whole number by a trace, which is nothing. */
export function settled(quantity: number): number {
  const whole = Math.round(quantity) + 0;
  return Math.abs(quantity - whole) < 0.000_001 ? whole : quantity;
}

/** Without the noise of sums, yet unrounded: a twelfth of a box must come back as one piece. */
export const exact = (quantity: number) => Number(settled(quantity).toPrecision(14));

/**
 * How many pieces a quantity in the main unit has for serial numbers: they are counted in the product's smaller unit,
 * of which `factor` make a main unit.
 */
export const numberedPieces = (quantity: number, factor = 1) => Math.ceil(settled(quantity * Math.max(factor, 1)));

/** How many numbered pieces a product's main unit has. */
export const piecesInUnit = ({ subUnit, conversionFactor }: { subUnit: string; conversionFactor: number }) =>
  subUnit ? Math.max(conversionFactor, 1) : 1;

interface Units {
  mainUnit: string;
  subUnit: string;
  conversionFactor: number;
}

/** A line's unit, and how many of it made a main unit when the line was written. */
export interface WrittenUnit {
  unit: string;
  unitFactor: number;
}

/**
 * How many numbered pieces the unit of a line has: as many as `today`, unless the stored line from which it goes on shows
 * by its serial numbers that there were more then.
 */
export function piecesInLine(
  today: number,
  unit: string,
  stored?: { unit: string; quantity: number; serialNumbers: string[] } | null,
): number {
  if (stored?.unit !== unit) return today;
  const numbers = new Set(stored.serialNumbers).size;
  return numbers > numberedPieces(stored.quantity, today) ? numbers / stored.quantity : today;
}

/**
 * How many of a unit make a main unit of the product; 0 for a unit that it doesn't have. What is booked goes on counting
 * as it was written, whatever has become of the product's units since. Anything else goes by those of today, and by what
 * was written only in a unit that the product has lost.
 */
export function unitFactor(
  { mainUnit, subUnit, conversionFactor }: Units,
  unit: string,
  written?: WrittenUnit | null,
  isBooked = false,
): number {
  const then = written?.unit === unit ? written.unitFactor : 0;
  const today = unit === mainUnit ? 1 : unit === subUnit ? conversionFactor : 0;
  return (isBooked && then) || today || then;
}

/** The unit in which a new record counts what was written in this one: the same, or that which has taken its place. */
export function unitOfToday(product: Units, { unit, unitFactor: then }: WrittenUnit): string {
  const units = [product.mainUnit, product.subUnit].filter(Boolean);
  return units.includes(unit) ? unit : (units.find((one) => unitFactor(product, one) === then) ?? unit);
}

/** Who confirms or takes seven twelfths of a box as 0.5833 means all of them. */
export function quantityDifference(quantity: number, expected: number): number {
  return Math.abs(quantity - expected) < smallestDifference ? 0 : exact(quantity - expected);
}

/** Whether a stock has come down to its product's reorder point, which is typed as stocks are shown. */
export const isLow = (product: { quantity: number; reorderPoint: number }) =>
  quantityDifference(product.quantity, product.reorderPoint) <= 0;
