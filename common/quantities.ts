import { round } from './money';

/** Half of the last decimal that is typed and shown, which rounding may take or add in full: 0.03125 is shown as 0.0313. */
export const smallestDifference = 0.000_050_001;

/** By how much a typed quantity may miss what it means: its last decimal, which was rounded or left out. */
export const typingDifference = 2 * smallestDifference;

/** Sub units are divided without rounding: twelve twelfths miss a whole number by a trace, which is nothing. */
export function settled(quantity: number): number {
  const whole = Math.round(quantity) + 0;
  return Math.abs(quantity - whole) < 0.000_001 ? whole : quantity;
}

/** Without the noise of sums, yet unrounded: a twelfth of a box must come back as one piece. */
export const exact = (quantity: number) => Number(settled(quantity).toPrecision(14));

/** Whether parts of a unit may need more than the four decimals in which they are typed, as the twelfths of a box do. */
const hasRoundedParts = (pieces: number) => 10_000 % pieces !== 0;

/**
 * What a typed quantity means in a unit of so many pieces: 0.5833 of a dozen are seven of them, and so are 0.5834, which
 * somebody may type for the last ones. Rounded as it was typed, a trace of a piece would stay when all are sold.
 */
export function quantityMeant(typed: number, pieces: number): number {
  const whole = Math.round(typed * pieces) / pieces;
  const isRounded = pieces > 1 && hasRoundedParts(pieces) && Math.abs(whole - typed) < typingDifference;
  return (isRounded && whole) || typed;
}

/**
 * How many pieces a quantity in the main unit has for serial numbers: they are counted in the product's smaller unit,
 * of which `factor` make a main unit. Who types 1.9167 for 23 pieces of two dozen means no 24th.
 */
export function numberedPieces(quantity: number, factor = 1): number {
  const pieces = Math.max(factor, 1);
  return Math.ceil(quantity * pieces - Math.min(smallestDifference * pieces, 0.5)) + 0;
}

export type Pieces = Pick<Units, 'subUnit' | 'conversionFactor'>;

/** Finds units in which people measure, in place of counting. A figure in the name makes it a piece, as in "6 m rod". */
const measure =
  /^\P{N}*(کیلو|گرم|متر|لیتر|اینچ|(?<!\p{L})تن(?!\p{L})|(?<!\p{L})(tons?|tonnes?|kilos?|\w*gram(me)?s?|\w*met(er|re)s?|\w*lit(er|re)s?|[kcm]?[gml]|[cm]?m[23²³]|inch(es)?|f(oo|ee)?t|yards?|pounds?|lbs?|oz|ounces?)(?!\p{L}))\P{N}*$/iu;

/** Whether a unit measures, in place of counting. */
export const isMeasure = (unit: string) => measure.test(unit);

/**
 * What a typed factor means. Decimals can't hold the sixth of a pack that a bottle is, so 0.1667 is told from it, and so is
 * 0.1666, whose last digits were left out. A pack of 144 takes more of them: 0.0069 may also mean 145. What was measured
 * stays as it is: a rod of 43.5 kilos is 0.0435 of a ton, and not a 23rd.
 */
export function factorMeant({ subUnit, conversionFactor: typed }: Pieces): number {
  const pieces = Math.round(1 / typed);
  const lastDecimal = 10 ** -Math.max(String(typed).length - '0.'.length, 4);
  const isPack = typed < 1 && pieces ** 2 * lastDecimal < 1 && !!subUnit && !isMeasure(subUnit);
  const missing = (1 / pieces - typed) / lastDecimal;
  return isPack && missing > -0.5 && missing < 0.99 ? 1 / pieces : typed;
}

/** A factor as somebody types it, with no more decimals than it takes: 0.0222 for one of 45. */
export function factorTyped(product: Pieces): number {
  const { conversionFactor: factor } = product;
  const typed = [4, 5, 6, 7, 8, 9].map((places) => round(factor, places));
  return typed.find((conversionFactor) => factorMeant({ ...product, conversionFactor }) === factor) ?? factor;
}

/** How many of a product's sub unit make its main unit; 0 for a product without one. */
export const subFactorOf = ({ subUnit, conversionFactor }: Pieces) => (subUnit ? conversionFactor : 0);

/** By how much a stock in the main unit is multiplied to be shown in the sub unit; one without any stays as it is. */
export const shownFactorOf = (product: Pieces) => subFactorOf(product) || 1;

/** How many pieces a product's main unit has. */
export const piecesInUnit = (product: Pieces) => Math.max(subFactorOf(product), 1);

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

/**
 * A line's units. `subFactor` tells how many sub units made a main unit then. 0 and 1 say nothing of it: older lines have
 * them also where the sub unit was the larger one.
 */
export interface WrittenUnits extends WrittenUnit {
  subFactor: number;
}

/**
 * The same for something booked that can be counted in either unit, whichever it was written in. A sub unit that has
 * taken the place of the one in which it was written is another one, and counts as it does today.
 */
export function bookedFactor(product: Units, unit: string, written?: WrittenUnits | null): number {
  const isOther = unit === product.subUnit && unit !== product.mainUnit && unit !== written?.unit;
  const isTold = !!written && (!written.unit || written.unitFactor <= 1) && written.subFactor !== 1;
  return (isOther && isTold && written.subFactor) || unitFactor(product, unit, written, true);
}

/**
 * What a line that is saved says of the sub unit. One that was `written` before learns nothing of today's, which may be
 * another one by tomorrow, until it is counted in it.
 */
export function subFactorToKeep(product: Units, unit: string, written?: WrittenUnits | null): number {
  const isCountedAnew = !written || (unit === product.subUnit && unit !== written.unit);
  return written?.subFactor || (isCountedAnew ? subFactorOf(product) : 0);
}

/** A line's quantity in the main unit, with whole pieces where parts of a larger unit mean them. */
export const inMainUnit = (quantity: number, { unitFactor: factor, subFactor }: Omit<WrittenUnits, 'unit'>) =>
  quantityMeant(quantity, Math.max(subFactor, 1) / factor) / factor;

/** A line's quantity, of which `quantity` main units are told, in its product's sub unit; null for one without. */
export const inSubUnit = (product: Units, quantity: number, written: WrittenUnits) =>
  product.subUnit ? settled(quantity * bookedFactor(product, product.subUnit, written)) : null;

/** The unit in which a new record counts what was written in this one: the same, or that which has taken its place. */
export function unitOfToday(product: Units, { unit, unitFactor: then }: WrittenUnit): string {
  const units = [product.mainUnit, product.subUnit].filter(Boolean);
  return units.includes(unit) ? unit : (units.find((one) => unitFactor(product, one) === then) ?? unit);
}

/**
 * How far a quantity is from another, both in the main unit. Who confirms or takes what a unit shows of the goods means
 * all of them, so what can't be seen in the unit in which the quantity was counted is no difference: 0.5833 of a dozen is
 * seven pieces, but 582.96 grams are not 583. `factor` tells how many of that unit make a main unit.
 */
export function quantityDifference(quantity: number, expected: number, factor = 1): number {
  const apart = Math.abs(quantity - expected);
  // Seven pieces may also meet goods that came as 0.5833 of a dozen. A share that has four decimals is never rounded.
  const isShare = hasRoundedParts(factor) && apart * factor < 0.5;
  return apart * (isShare ? 1 : factor) < smallestDifference ? 0 : exact(quantity - expected);
}

/**
 * How many of the unit in which a quantity was counted make a main unit, where nobody tells that unit: in main units
 * people type four decimals at most. Nothing is nothing in each of them.
 */
export const factorCounted = (quantity: number, product: Pieces) =>
  quantity && Number.isInteger(settled(quantity * 10_000)) ? 1 : piecesInUnit(product);

/** Whether the warehouses hold another quantity of a product than the books. */
export const disagrees = ({ quantity, product }: { quantity: number; product: Pieces & { quantity: number } }) =>
  quantityDifference(quantity, product.quantity, piecesInUnit(product)) !== 0;

/** Whether a stock has come down to its product's reorder point, which is typed as stocks are shown. */
export const isLow = (product: { quantity: number; reorderPoint: number }) =>
  quantityDifference(product.quantity, product.reorderPoint) <= 0;
