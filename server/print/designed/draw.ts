import { groupBy } from '../../../common/group-by';
import { getPatternByFormatter } from '../../../common/localization/date-format';
import { PrintFormType } from '../../../common/print/form-type';
import {
  columnSize,
  columnsOf,
  datePart,
  type FormSection,
  type FormShape,
  hasRoom,
  paperSize,
  type PrintTemplate,
} from '../../../common/print/template';
import { provinceName } from '../../../common/provinces';
import type { FileAnswer } from '../../http/file-answer';
import { refuse } from '../../http/refusal';
import { findPicture } from '../../pictures/stored';
import { mostPages } from '../flow';
import { flatten, type Mark, moved, type Page } from '../marks';
import { painter } from '../painter';
import { lineHeight } from '../pieces';
import { Printing, type PrintScope } from '../printing';
import type { Fields, Filled, GroupFields } from './fields';
import { type Content, pixel, shapeMarks } from './shapes';

/** One printing of a section. A section is printed once for each line, or as often as it is repeated. */
interface Band {
  section: FormSection;
  record: Filled;
  line?: Fields;
  row: number;
  /** The section that is printed again above this one after a break. */
  head?: Band;
}

/** What a page shows of a section, counted in pixels from the section's top. */
interface Part {
  from: number;
  height: number;
}

interface Placed extends Band {
  part: Part;
  column: number;
  /** The place from the top in pixels. */
  y: number;
}

/** The most shapes in one print. */
const mostShapes = 500_000;

/** Sections with lines come once for each of them, the others once; each as often as its `repeat` says. */
function bandsOf({ sections }: PrintTemplate, record: Filled, row: number): Band[] {
  return sections.flatMap((section, place) => {
    if (section.height === 0) return [];
    const before = sections[place - 1];
    const head = before?.key.endsWith('-Header') ? { section: before, record, row } : undefined;
    const lines = record.lines && Object.hasOwn(record.lines, section.key) ? record.lines[section.key] : undefined;
    const bands = lines?.map((line, index): Band => ({
      section,
      record,
      line,
      row: index + 1,
      head,
    }));
    return (bands ?? [{ section, record, row }]).flatMap((band) => Array<Band>(section.repeat).fill(band));
  });
}

/**
 * Joins the bands that stay together: lines begin with their header, and what follows the last of them, such as the
 * totals, is on no page without it.
 */
function runsOf(bands: Band[]): Band[][] {
  const runs: Band[][] = [];
  for (const band of bands) {
    const run = runs.at(-1);
    const last = run?.at(-1);
    const begins = band.line && last && last.section === band.head?.section;
    const follows = !band.line && last?.record === band.record && run!.some(({ line }) => line);
    if (begins || follows) run!.push(band);
    else runs.push([band]);
  }
  return runs;
}

/** The height of as many bands of a run as a page holds, with the header that is repeated above them. */
function heightTogether([first, ...others]: Band[], pageHeight: number): number {
  const room = pageHeight - (first.head?.section.height ?? 0);
  let height = first.section.height;
  for (const { section } of others) {
    if (height + section.height > room) break;
    height += section.height;
  }
  return height;
}

/**
 * Cuts a section that is higher than a page, but nothing in it that would have room on one. A label or check ends with its
 * paper.
 */
function partsOf(section: FormSection, page: number, areasIn: (section: FormSection) => Part[]): Part[] {
  if (section.height <= page) return [{ from: 0, height: section.height }];
  const areas = section.highlightHeight ? [] : areasIn(section);
  const end = Math.max(0, ...areas.map(({ from, height }) => from + height));
  const parts: Part[] = [];
  let from = 0;
  while (from + page < end) {
    let to = from + page;
    const isCut = (area: Part) =>
      area.height <= page && area.from > from && area.from < to && area.from + area.height > to;
    for (let cut = areas.find(isCut); cut; cut = areas.find(isCut)) to = cut.from;
    parts.push({ from, height: to - from });
    from = to;
  }
  return [...parts, { from, height: Math.min(page, section.height - from) }];
}

/** Fills columns downward. */
function paginate(
  bands: Band[],
  height: number,
  columnsCount: number,
  areasIn: (section: FormSection) => Part[],
): Placed[][] {
  const pages: Placed[][] = [];
  let [column, y] = [0, 0];
  const put = (band: Band) => {
    for (const part of partsOf(band.section, height, areasIn)) {
      if (part.from > 0) [column, y] = [column + 1, 0];
      (pages[Math.floor(column / columnsCount)] ??= []).push({ ...band, part, column: column % columnsCount, y });
      y += part.height;
    }
  };
  for (const run of runsOf(bands)) {
    for (const band of run) {
      const needed = band === run[0] ? heightTogether(run, height) : band.section.height;
      if (y > 0 && y + needed > height) {
        [column, y] = [column + 1, 0];
        if (band.head && band.head.section.height + band.section.height <= height) put(band.head);
      }
      put(band);
    }
  }
  return pages;
}

function businessFields({ scope: { business } }: Printing): Omit<GroupFields<'business'>, 'B_Logo'> {
  return {
    B_Name: business.name,
    B_LegalName: business.legalName,
    B_Address: business.address,
    B_Country: business.country,
    B_State: provinceName(business.state),
    B_City: business.city,
    B_PostalCode: { code: business.postalCode },
    B_Phone: { code: business.phone },
    B_Fax: { code: business.fax },
    B_Email: { code: business.email },
    B_Website: { code: business.website },
    B_NationalCode: { code: business.nationalCode },
    B_EconomicCode: { code: business.economicCode },
    B_RegistrationNumber: { code: business.registrationNumber },
  };
}

/**
 * The pattern of dates that somebody has typed: many write "YYYY/MM/DD" or "yyyy/mm/dd", and "dddd" for the day's name.
 * An "m" means minutes only beside hours or seconds.
 */
function datePattern(typed: string): string {
  if (!datePart.test(typed)) return '';
  if (getPatternByFormatter(typed, 'en')) return typed;
  return typed.replace(/'[^']*'|([Hh]+)(\W*[Mm]+)?|m+(?=\W*s)|m+|Y+|[Dd]+/g, (part, hours, minutes = '') => {
    if (hours) return hours.toUpperCase() + minutes.toLowerCase();
    if (part.startsWith("'")) return part;
    if (part.startsWith('m')) return part.toUpperCase();
    return part.length > 2 && !part.startsWith('Y') ? 'E'.repeat(part.length) : part.toLowerCase();
  });
}

/** Draws the sections of one template. */
class Drawing {
  private readonly business: Fields;
  private readonly dateFormat: string;
  /** The marks of shapes without a field, which look the same everywhere. */
  private readonly fixed = new Map<FormShape, Mark>();
  private readonly pictures = new Map<string, Buffer | undefined>();

  constructor(
    private readonly print: Printing,
    private readonly template: PrintTemplate,
  ) {
    this.business = businessFields(print);
    this.dateFormat = datePattern(template.dateFormat);
  }

  page(bands: Placed[], number: number, count: number): Page {
    const { pageSetting } = this.template;
    const { left, top, bottom } = pageSetting.margins;
    const { widthMm, heightMm } = paperSize(pageSetting);
    const column = columnSize(pageSetting);
    const { now, rtl } = this.print;
    const marks = bands.map((band) => {
      const own: GroupFields<'print'> = {
        F_Date: { date: now },
        F_Time: { date: now, format: 'shortTime' },
        F_PageNumber: { code: number },
        F_PageCount: { code: count },
        F_RowNumber: { code: band.row },
      };
      const { from, height } = band.part;
      // A line has no height. At the section's lower edge it belongs to the last part.
      const topOf = (shape: FormShape) => Math.min(shape.top, band.section.height - 1);
      const shapes = band.section.shapes
        .filter((shape) => topOf(shape) < from + height && topOf(shape) + Math.max(1, shape.height) > from)
        .map((shape) => this.shape(shape, [band.line ?? {}, band.record.fields, own, this.business], band.section));
      const place = rtl ? columnsOf(pageSetting) - 1 - band.column : band.column;
      const [x, y] = [left + place * column.width * pixel, top + band.y * pixel];
      if (height === band.section.height) return moved(x, y, shapes);
      const clip = { width: column.width * pixel, height: height * pixel };
      return { ...moved(x, y, [moved(0, -from * pixel, shapes)]), clip };
    });
    const last = bands.at(-1)!;
    const height = column.height > 0 ? heightMm : top + (last.y + last.part.height) * pixel + bottom;
    return { width: widthMm, height, marks, mirrored: false };
  }

  /** What fills a section: its shapes, and of fixed texts each line. */
  areasIn({ shapes }: FormSection): Part[] {
    return shapes.flatMap((shape) => {
      const lines = shape.dataField
        ? []
        : flatten([this.shape(shape, [], { shapes })]).filter((mark) => mark.kind === 'text');
      if (!lines.length) return { from: shape.top, height: shape.height };
      const step = lineHeight(lines[0].size);
      return lines.map(({ y }) => ({ from: (y - step / 2) / pixel, height: step / pixel }));
    });
  }

  private shape(shape: FormShape, sources: Fields[], { shapes }: Pick<FormSection, 'shapes'>): Mark {
    const shows = (code: string) => shapes.some(({ dataField }) => dataField === code);
    if (shape.dataField) return shapeMarks(this.print, shape, this.content(shape.dataField, sources, shows));
    let mark = this.fixed.get(shape);
    if (!mark) {
      const picture = shape.type === 'image' && !shape.empty ? Buffer.from(shape.image.split(',')[1], 'base64') : null;
      this.fixed.set(shape, (mark = shapeMarks(this.print, shape, shape.type === 'text' ? shape.text : picture)));
    }
    return mark;
  }

  private content(code: string, sources: Fields[], shows: (code: string) => boolean): Content {
    if (code === 'B_Logo') return this.print.logo?.content;
    const found = sources.find((fields) => Object.hasOwn(fields, code))?.[code];
    const value = typeof found === 'function' ? found(shows) : found;
    if (typeof value !== 'object' || value === null) return value;
    if ('date' in value) return { ...value, format: value.format ?? this.dateFormat };
    if (!('picture' in value)) return value;
    const key = value.picture ?? '';
    if (!this.pictures.has(key)) this.pictures.set(key, findPicture(this.print.scope.db, key));
    return this.pictures.get(key);
  }
}

/** What many contacts or products have alike, so that it may stand above a list of them. */
const sharedFields = new Set(
  `C_Category C_Country C_State C_City C_Customer C_Vendor C_Employee C_Active
  P_Category P_MainUnit P_SubUnit P_SalesTax P_PurchaseTax P_Active`.split(/\s+/),
);

/**
 * What is printed as one. Contacts and products are the lines of a list if its section shows something of them, and the
 * others at most what many share, such as their category: those that have the same there make a list. Else every record
 * stands alone.
 */
function wholesOf({ type, sections }: PrintTemplate, records: Filled[]): Filled[] {
  const isOfRecord = (code: string) => records.length > 0 && Object.hasOwn(records[0].fields, code);
  const codesIn = (ofDetail: boolean) =>
    sections
      .filter(({ key, height }) => height && (key === 'Detail') === ofDetail)
      .flatMap(({ shapes }) => shapes.map(({ dataField }) => dataField));
  const heads = codesIn(false).filter(isOfRecord);
  const isList =
    (type === PrintFormType.Contact || type === PrintFormType.Product) &&
    codesIn(true).some((code) => code === 'F_RowNumber' || isOfRecord(code)) &&
    heads.every((code) => sharedFields.has(code));
  if (!isList) return records;
  const lists = groupBy(records, ({ fields }) => JSON.stringify(heads.map((code) => fields[code])));
  return Array.from(lists.values(), (ofList) => ({
    fields: ofList[0].fields,
    lines: { Detail: ofList.map(({ fields }) => fields) },
  }));
}

/** The longest page of a roll in pixels: PDF readers take 200 inches. */
const longestRoll = 19_000;

/** Prints records by a template. Each record starts a page and counts its own pages; `labels` follow one another. */
export function designedPdf(
  scope: PrintScope,
  template: PrintTemplate,
  records: Filled[],
  labels = false,
): Promise<FileAnswer> {
  const { type, pageSetting } = template;
  refuse(!hasRoom(pageSetting) && 'No-Room-On-Paper');
  let shapes = 0;
  const bands = wholesOf(template, records).map((record, place) => {
    const own = bandsOf(template, record, place + 1);
    shapes += own.reduce((sum, { section }) => sum + section.shapes.length + 1, 0);
    refuse(shapes > mostShapes && 'Too-Much-To-Print');
    return own;
  });
  const { height } = columnSize(pageSetting);
  const print = new Printing(scope);
  const drawing = new Drawing(print, template);
  const runs = (labels || type === PrintFormType.ProductBarcode ? [bands.flat()] : bands).map((run) =>
    paginate(run, height > 0 ? height : longestRoll, columnsOf(pageSetting), (section) => drawing.areasIn(section)),
  );
  refuse(runs.reduce((sum, run) => sum + run.length, 0) > mostPages && 'Too-Much-To-Print');

  function* pages(): Iterable<Page> {
    for (const run of runs) for (const [index, page] of run.entries()) yield drawing.page(page, index + 1, run.length);
  }
  return painter.pdf(template.name, pages(), print.setting);
}
