import { fieldValue, type Sought } from '@common/filter';
import { fold } from '@common/fold';
import { isNear } from '@common/nearness';

/** The fields that name a record by a code, the surest first. */
const codeFields = ['code', 'number', 'productCode', 'barcode'];

/** What is sought when a text is typed into a select that searches these fields. The nearest records are offered first. */
export function soughtRecord(text: string, searchFields: readonly string[], name = ''): Sought {
  return { text, codes: codeFields.filter((field) => searchFields.includes(field)), name };
}

/** Whether Enter may take a record for what was typed. A number means a record only as its code or another whole value. */
export function isMeantBy(typed: string, record: object, searchFields: readonly string[], name = ''): boolean {
  const text = fold(typed.trim());
  if (!/^\d+$/.test(text) || isNear(record, soughtRecord(text, searchFields, name))) return true;
  return searchFields.some((field) => fold(String(fieldValue(record, field) ?? '')) === text);
}
