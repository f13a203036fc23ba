/*
 * Checks how quantities and factors typed with few decimals are matched to the pieces they mean,
 * and how booked lines keep their old factors. The tables run from comparing quantities, through
 * reading and showing factors, to converting a line's quantity and choosing its factor.
 */
import { expect, it } from 'vitest';
import { bookedFactor, factorMeant, factorTyped, inMainUnit, quantityDifference, type WrittenUnit } from './quantities';

/**
 * Two pins of the larger carton are 0.00004 of it and one of the smaller 0.000033, both under the
 * 0.00005 that rounding may hide. Only counting in pins reveals them.
 */
const [grams, pins, fewerPins] = [1000, 50_000, 30_000];

it.each([
  ['seven pieces that are typed as they are shown', 0.5833, 7 / 12, 1, 0],
  ['seven pieces of what came as 0.5833 of a dozen', 7 / 12, 0.5833, 12, 0],
  ['a piece of 32 that is typed as it is shown', 0.0313, 1 / 32, 1, 0],
  ['a piece of what came as 0.0156 of 64', 1 / 64, 0.0156, 64, 0],
  ['12.34 grams that are typed as they are shown in kilos', 0.0123, 12.34 / grams, 1, 0],
  ['12.3 of 12.34 grams', 12.3 / grams, 12.34 / grams, grams, -0.04],
  ['582.96 of 583 grams', 582.96 / grams, 583 / grams, grams, -0.04],
  ['all pins of a carton but two', 49_998 / pins, 1, pins, -2],
  ['all pins of another carton but one', 29_999 / fewerPins, 1, fewerPins, -1],
])('compares in the unit in which somebody counted: %s', (_, quantity, expected, factor, difference) => {
  // The difference comes back in main units, so it is multiplied to read in the counted unit:
  // 0.00004 kilos are 0.04 grams.
  expect(quantityDifference(quantity, expected, factor) * factor).toBeCloseTo(difference, 6);
});

it.each<[string, number, number, string?]>([
  ['a bottle of six', 0.1667, 1 / 6],
  ['a bottle of six, its last digits cut off', 0.1666, 1 / 6],
  ['an egg of thirty', 0.0333, 1 / 30],
  ['what a spreadsheet worked out', 0.041666666666666664, 1 / 24],
  ['a can of 45', 0.0222, 1 / 45],
  ['a pin of 144 or of 145', 0.0069, 0.0069],
  ['a pin of 144', 0.00694, 1 / 144],
  ['a pin of 144, as a calculator has it', 0.0069444444, 1 / 144],
  ['a tile of 12 by 12', 0.0144, 0.0144, 'm²'],
  ['a rod of 43.5 kilos, in tons', 0.0435, 0.0435, 'تن'],
  ['a bar of 55.6 grams, in kilos', 0.0556, 0.0556, 'Kg'],
  ['half a metre', 0.5, 0.5],
  ['a dozen', 12, 12],
  ['next to nothing', 0.0001, 0.0001],
  ['one of six rods', 0.1667, 1 / 6, 'شاخه ۶ متری'],
  ['a unit that nobody has named yet', 0.0435, 0.0435, ''],
])('reads the factor of %s as it was meant', (_, conversionFactor, factor, subUnit = 'کارتن') => {
  // The match is exact because factorTyped compares with ===. At four decimals 145 squared times
  // 0.0001 is over 1, so 0.0069 stays; at five, 0.00694 is near enough to 1/144.
  expect(factorMeant({ subUnit, conversionFactor })).toBe(factor);
});

it.each([
  ['a can of 45', 1 / 45, 0.0222],
  ['a pin of 144', 1 / 144, 0.00694],
  ['a factor that is being typed', 0.02222, 0.02222],
  ['a dozen', 12, 12],
])('shows the factor of %s as it is typed', (_, conversionFactor, typed) => {
  // The fewest decimals that factorMeant reads back as the same factor win. 0.02222 is read as
  // 1/45 at each try, so it is returned as it is.
  expect(factorTyped({ subUnit: 'کارتن', conversionFactor })).toBe(typed);
});

it.each([
  ['seven of a dozen', 0.5833, 1, 12, 7 / 12],
  ['the last seven of a dozen', 0.5834, 1, 12, 7 / 12],
  ['a bottle and a half of a dozen', 0.125, 1, 12, 0.125],
  ['seven pieces by the carton, where pieces are the main unit', 0.5833, 1 / 12, 1 / 12, 7],
  ['582.96 grams of a kilo', 0.58296, 1, grams, 0.58296],
])('knows what is meant by %s', (_, quantity, unitFactor, subFactor, inMainUnits) => {
  // Twelve digits tell 7/12 from 0.5833. A piece and a half is no whole piece, so 0.125 stays.
  expect(inMainUnit(quantity, { unitFactor, subFactor })).toBeCloseTo(inMainUnits, 12);
});

const inKilos = { unit: 'kilo', unitFactor: 1 };

it.each<[string, number, number, number, WrittenUnit?]>([
  ['a pack as it was then', 12, 24, 12],
  ['a sack of ten kilos', 0.1, 0.1, 0.1],
  ['a sack, in a line from when only smaller units were kept', 1, 0.1, 0.1],
  ['a unit that the product has got since', 0, 12, 12],
  ['a pack as it was then, in a line without a unit of its own', 12, 10, 12, { unit: '', unitFactor: 12 }],
])(
  'counts a line that goes over to its other unit by %s',
  (_, subFactor, conversionFactor, factor, written = inKilos) => {
    const product = { mainUnit: 'kilo', subUnit: 'other', conversionFactor };
    // The line's own subFactor wins over today's factor, 12 over 24, but 0 and 1 tell nothing and
    // leave it to today's.
    expect(bookedFactor(product, 'other', { ...written, subFactor })).toBe(factor);
  },
);
