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
  /** Only plain labels have it. */
  drawBarcode?: boolean;
  /** Only labels with a quantity have it. */
  drawQuantity?: boolean;
  drawPrice: boolean;
  drawBorder: boolean;
  paperKind: string;
  symbology: string;
  /** "top,right,bottom,left"; 10 each where it is absent. */
  margins?: string;
  /** A designed template; 0 for none. */
  template: number;
  /** With which the codes of labels with a quantity are made. */
  barcodeTemplate?: string;
}
