import { fieldValue, type Sought } from '@common/filter';
import { fold } from '@common/fold';
import { isNear } from '@common/nearness';
import { comparedIn } from '@common/phone';

/** The fields that name a record by a code, the surest first. */
const codeFields = ['code', 'number', 'productCode', 'barcode'];

/** What is sought when a text is typed into a select that searches these fields. The nearest records are offered first. */
export function soughtRecord(text: string, searchFields: readonly string[], name = ''): Sought {
  return { text, codes: codeFields.filter((field) => searchFields.includes(field)), name };
}

/** Whether Enter may take a record for what was typed. A number means a record only as its code or another whole value. */
export function isMeantBy(typed: string, record: object, searchFields: readonly string[], name = ''): boolean {
  const textIn = (field: string, text: unknown) => fold(comparedIn(field, String(text ?? '').trim()));
  const isNumber = ['', ...searchFields].some((field) => /^\d+$/.test(textIn(field, typed)));
  if (!isNumber || isNear(record, soughtRecord(typed, searchFields, name))) return true;
  return searchFields.some((field) => textIn(field, fieldValue(record, field)) === textIn(field, typed));
}
