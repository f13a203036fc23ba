import { DocumentStatus, DocumentType } from '@common/enums';
import { DateHelper } from '../date-helper';
import { CurrencyConversionTable } from './currency-conversion-table';
import { fill, reduce, type Json } from './model';
import { Project } from './project';
import { Transaction } from './transaction';

/** A journal document. */
export class Document {
  id = 0;
  /** The document's number in the financial year. */
  number = 0;
  reference = 0;
  description = '';
  dateTime = DateHelper.today();
  /** False for a document that the server wrote for another record. */
  isManual = true;
  debit = 0;
  credit = 0;
  status = DocumentStatus.Draft;
  type = DocumentType.Normal;
  locked = false;
  project: Project | null = null;
  /** The lines are null in rows of a list. */
  transactions: Transaction[] | null = [];
  /** The serial numbers of products in an opening balance's stock. */
  serialNumbers: { productCode: string; serial: string }[] = [];
  /** Whether it is closed to who has made it. */
  closed?: boolean;
  /** The document's own rates. */
  currencyConversionTable: CurrencyConversionTable | null = null;

  constructor(json?: Json) {
    fill(this, json, {
      dates: ['dateTime'],
      links: { project: Project, currencyConversionTable: CurrencyConversionTable },
      lists: { transactions: Transaction },
    });
  }

  toIdObject() {
    return reduce(this, { ids: ['project'], lists: ['transactions'] });
  }
}
