/** The papers on which lists, reports and records are printed; the values are message keys too. */
export const paperSizes = ['A4-Portrait', 'A4-Landscape', 'A5-Portrait', 'A5-Landscape'] as const;
export type PaperSize = (typeof paperSizes)[number];

/** The paper roll of a receipt printer, for sales invoices only. */
export const thermalPaper = '8cm-Thermal-Paper';

/** The width and height of each paper in millimetres. */
export const paperMeasures: Record<PaperSize, [width: number, height: number]> = {
  'A4-Portrait': [210, 297],
  'A4-Landscape': [297, 210],
  'A5-Portrait': [148, 210],
  'A5-Landscape': [210, 148],
};

export const isPaperSize = (value: unknown): value is PaperSize => paperSizes.includes(value as PaperSize);
