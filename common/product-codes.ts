import { fold } from './fold';

/**
 * The form in which codes are compared. Spreadsheets take digits for a number and drop the zeros before it; a code with
 * letters has none to lose.
 */
export const comparedCode = (code: string): string => fold(code.trim()).replace(/^0+(?=\d+$)/, '');
