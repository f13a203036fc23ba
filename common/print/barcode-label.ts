import { paperSizes } from './paper';

/** Sheets, and rolls of one to three labels side by side; the values are message keys too. */
export const labelPapers = [...paperSizes, 'Label', '2Columns-Label', '3Columns-Label'] as const;
export const symbologies = ['Code 39', 'Code 128A', 'Code 128B', 'Code 128C'] as const;

/** The sheet and the look of product labels; lengths in millimetres. */
export interface BarcodeLabelSetting {
  heading: string;
  width: number;
  height: number;
  horizontalSpacing: number;
  verticalSpacing: number;
  drawName: boolean;
  drawCode: boolean;
  /** Whether the barcode is drawn. Only plain labels have this choice. */
  drawBarcode?: boolean;
  /** Whether the quantity is drawn. Only labels with a quantity have this choice. */
  drawQuantity?: boolean;
  drawPrice: boolean;
  drawBorder: boolean;
  paperKind: string;
  symbology: string;
  /** The margins as "top,right,bottom,left"; each is 10 where the text is absent. */
  margins?: string;
  /** The id of a designed template; 0 for none. */
  template: number;
  /** The pattern by which the codes of labels with a quantity are made. */
  barcodeTemplate?: string;
}
