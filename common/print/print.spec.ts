/*
 * Tries what printing and the reading of sheets rest on: the default table columns, the field
 * tree, the measures of a page, stored templates and the cells of a workbook. The cell tests
 * expect NaN for a text that must be refused and null for an empty one; `toEqual` and `toBe` take
 * NaN as equal to itself. Several tests gather the offenders in a list and expect it empty, so a
 * failure shows all of them at once.
 */
import { expect, it } from 'vitest';
import '../localization/all-texts';
import { Translator } from '../localization/translator';
import { amountInCell, moneyInCell, numberInCell, quantityInCell, unitBeside, unitNamed } from './excel-file';
import { fieldGroups } from './field-groups';
import { PrintFormType } from './form-type';
import { paperMeasures, type PaperSize } from './paper';
import { readTemplate } from './read-template';
import { defaultTableSetting, tableIds } from './table-columns';
import { columnSize, newPageSetting } from './template';
import { createNew, getTreeNodes } from './template-kinds';

const en = new Translator('en');

it('has for each table columns with a text that fill its paper', () => {
  const faults = tableIds.flatMap((id) => {
    const { paperSize, columns } = defaultTableSetting(id, { useInventorySystem: id.endsWith('-inv') })!;
    // The widths must use up the paper less 20 mm exactly: 190 mm on A4-Portrait. Columns that are
    // too wide leave a negative rest, which is a fault as well.
    const rest = columns.reduce((left, { width }) => left - width, paperMeasures[paperSize as PaperSize][0] - 20);
    const untitled = columns.filter(({ key }) => key !== '#' && !en.map[key]).map(({ key }) => key);
    return [...untitled, ...(rest ? [`${rest} mm left`] : [])].map((fault) => `${id}: ${fault}`);
  });
  expect(faults).toEqual([]);
});

it('numbers the fields of a tree by their place, a line’s product with its own below it', () => {
  const nodes = getTreeNodes(PrintFormType.Invoice, en);
  // Two nodes with one id would shrink the set below the number of nodes.
  expect(new Set(nodes.map(({ id }) => id)).size).toBe(nodes.length);
  expect(nodes.find(({ field }) => field === 'P_Code')).toMatchObject({
    id: 3_000_000,
    parentId: 3000,
    fullPath: 'Invoice lines : Product : Code',
  });
  expect(nodes.find(({ field }) => field === 'C_Phone2')).toMatchObject({ parentId: 2, title: 'Phone 2' });
  // A group's values are single captions or lists of them, hence the second flattening. Captions
  // without a Latin letter need no English text.
  const captions = Object.values(fieldGroups).flatMap((group) => Object.values<string | string[]>(group).flat());
  expect(captions.filter((key) => /[a-z]/i.test(key) && !en.map[key])).toEqual([]);
});

// The custom row shows the scale: 50 by 30 mm without margins come to 197 by 118. Three columns
// share the 748 of a page, which gives 249 each, and an unknown paper measures the same as the
// default one.
it.each([
  [{}, 748, 1090],
  [{ orientation: 'Landscape' }, 1090, 748],
  [{ columnsCount: 3 }, 249, 1090],
  [{ paperKind: 'Thermal 80mm', orientation: 'Landscape', columnsCount: 2 }, 236, -1],
  [{ paperKind: 'Custom', width: 50, height: 30, margins: { left: 0, top: 0, right: 0, bottom: 0 } }, 197, 118],
  [{ paperKind: 'Unknown' }, 748, 1090],
] as const)('measures the column of %j', (page, width, height) => {
  expect(columnSize({ ...newPageSetting(), ...page })).toEqual({ width, height });
});

it('reads a template back as it was written, and an older one with the defaults', () => {
  for (const type of Object.values(PrintFormType)) {
    // Comparing the JSON as text also checks the order of the members, which `toEqual` on the
    // objects would let pass.
    const written = JSON.stringify(createNew(type, en));
    expect(JSON.stringify(readTemplate(JSON.parse(written)))).toBe(written);
  }
  const old = { type: 'check', sections: [{ key: 'Form-Header', height: 9, shapes: [{ type: 'barcode' }] }] };
  expect(readTemplate(old)!.sections).toMatchObject([{ repeat: 1, shapes: [{ symbology: 'Code 128B' }] }]);
  // The same section twice repeats its key, and keys have to be unique.
  expect(readTemplate({ ...old, sections: [...old.sections, ...old.sections] })).toBeNull();
});

it('reads only numbers from a sheet that nobody could take for others', () => {
  const numbers = {
    '۱٬۲۵۰٬۰۰۰': 1_250_000,
    '-1,500.25': -1500.25,
    '1 500': 1500,
    '0.750': 0.75,
    '2.5': 2.5,
    '-۱.۲۳۴.۵۶۷,۵': -1_234_567.5,
    '1.250.000': 1_250_000,
    ' ': null,
  };
  expect(Object.keys(numbers).map(numberInCell)).toEqual(Object.values(numbers));
  // Each of these has two readings or holds more than a number: "2.500" may be 2.5 or 2500.
  // "0.750" above is read, since no group of thousands begins with a lone 0.
  const others = [
    '2,5',
    '0,75',
    '0,750',
    '1234,567',
    '12 5',
    '2.500',
    '-۱۵۰٫۰۰۰',
    '1.234,567',
    '2/5',
    '10%',
    '5 ریال',
    '1,250 300',
    '300 1,250',
  ];
  expect(others.filter((text) => !Number.isNaN(numberInCell(text)))).toEqual([]);
  // The arrow keeps `map` from handing over the index as the title and the array as the currency.
  const amounts = ['۱۰ ٪', '٪۷٫۵', '۵ درصد', '-5%', '-', 'معاف', '12', 'x%', null].map((cell) => amountInCell(cell));
  expect(amounts).toEqual(['10%', '7.5%', '5%', '-5%', 0, 0, 12, NaN, null]);
  for (const title of ['درصد تخفیف', 'نرخ مالیات', 'Tax rate']) {
    // A share in the cell itself, "5%", is taken before the title counts, and 0 stays a number
    // since it is returned before any sign is added.
    const shares = [10, '۷٫۵', '5%', 0, 0.1, 150_000].map((cell) => amountInCell(cell, title));
    expect(shares).toEqual(['10%', '7.5%', '5%', 0, NaN, NaN]);
  }
  for (const title of ['مالیات ۱۰٪', 'مالیات (۱۰ درصد)', 'Tax %10']) {
    // The title names the rate 10, so 10 and 0.1, which is 10 / 100, become "10%", while 50 stays
    // an amount.
    const taxes = [150_000, 50, '9%', 10, 0.1].map((cell) => amountInCell(cell, title));
    expect(taxes).toEqual([150_000, 50, '9%', '10%', '10%']);
  }
});

// The fourth value replaces the second unit of the product. "pcs" fits neither of two units, but
// where the second is empty it means the only one. In "6 بسته 4 تایی" the figure reaches to the
// last digit, so it is no number. A word without a figure is not split off, which leaves the usual
// unit.
it.each([
  ['6', 6, 'کارتن'],
  ['۶ بسته', 6, 'بسته'],
  ['كارتن 1,250.5', 1250.5, 'کارتن'],
  ['-2 pcs', -2, undefined],
  ['2 pcs', 2, 'کارتن', ''],
  ['6 عدد', 6, 'عدد', 'عدد'],
  ['6 تا', 6, 'عدد', 'عدد'],
  ['6 packs', 6, 'Pack', 'Pack'],
  ['1.5 h', 1.5, 'Hour', 'Hour'],
  ['6 ریال', 6, undefined],
  ['6 بسته 4 تایی', NaN, undefined],
  ['2.500 بسته', NaN, 'بسته'],
  ['بسته', NaN, 'کارتن'],
])('reads the quantity %j as %d, in the unit %s', (cell, quantity, unit, subUnit = 'بسته') => {
  expect([quantityInCell(cell), unitBeside(cell, ['کارتن', subUnit], 'کارتن')]).toEqual([quantity, unit]);
});

// Stricter than `unitBeside`: a carton may hold several pieces, so here "pcs" does not name it
// even where it is the only unit.
it.each([
  ['ست', '', 'ست'],
  ['کارتن', 'بسته', undefined],
  ['کارتن', '', undefined],
  ['Dozen', '', undefined],
  ['ساعت', '', undefined],
])('takes pieces of what comes in the units “%s” and “%s” for %s', (mainUnit, subUnit, unit) => {
  expect(unitNamed([mainUnit, subUnit], 'pcs')).toBe(unit);
});

// A word that scales the number, as in "2 million dollars", must give NaN and not 2.
it.each([
  [
    'IRR',
    ['۲٬۰۰۰ ریال', '2,000 rials', 'IRR 2000', '۲٬۰۰۰/-', 'IRR 2,000/='],
    ['۲٬۰۰۰ تومان', '۲ هزار ریال', '$2000', 'ریال 5 ریال 6', 'ریال'],
  ],
  ['IRT', ['۲٬۰۰۰ تومان', '2000 ت'], ['۲٬۰۰۰ ریال']],
  ['USD', ['$2,000.00', 'USD 2000', '۲٬۰۰۰ دلار'], ['2 million dollars', '2000 €']],
])('reads money beside the name of its own currency, %s, and of no other', (currency, own, others) => {
  const read = (text: string) => moneyInCell(text, currency);
  expect([own.map(read), others.map(read)]).toEqual([own.map(() => 2000), others.map(() => NaN)]);
});
