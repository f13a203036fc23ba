import { SmsFilterType } from '@common/enums';
import { isCutShort, toLatinDigits } from '@common/localization/digits';
import { isMobileOfIran, mobileOf } from '@common/sms';
import { DateHelper } from '@core/date-helper';
import type { Contact } from '@core/models/contact';

/** One of the choices for the receivers of a message. */
export interface ToOption {
  text: string;
  filterType: SmsFilterType;
  /** The further question to the user. */
  asks?: 'dates' | 'contacts' | 'numbers' | 'list';
  /** The comparison with today, whatever the date boxes hold. */
  today?: '=' | '<';
  /** Whether it tells who owes, which not everybody may know. */
  ofBalance?: boolean;
}

export const toOptions: readonly ToOption[] = [
  { text: 'All', filterType: SmsFilterType.All },
  { text: 'Customers', filterType: SmsFilterType.Customers },
  { text: 'Vendors', filterType: SmsFilterType.Vendors },
  { text: 'Debtors', filterType: SmsFilterType.Debtors, ofBalance: true },
  { text: 'Creditors', filterType: SmsFilterType.Creditors, ofBalance: true },
  { text: 'Share-Holders', filterType: SmsFilterType.Shareholders },
  { text: 'Invoice-Date-Is-Date', filterType: SmsFilterType.InvoiceDate, asks: 'dates' },
  { text: 'Invoice-Due-Date-Is-Today', filterType: SmsFilterType.InvoiceDueDate, today: '=' },
  { text: 'Invoice-Due-Date-Is-Date', filterType: SmsFilterType.InvoiceDueDate, asks: 'dates' },
  { text: 'Overdue-Invoices', filterType: SmsFilterType.InvoiceDueDate, today: '<' },
  { text: 'Check-Date-Is-Today', filterType: SmsFilterType.CheckDate, today: '=' },
  { text: 'Check-Date-Is-Date', filterType: SmsFilterType.CheckDate, asks: 'dates' },
  { text: 'Overdue-Checks', filterType: SmsFilterType.CheckDate, today: '<' },
  { text: 'Selected-Contacts', filterType: SmsFilterType.Contacts, asks: 'contacts' },
  { text: 'Selected-Numbers', filterType: SmsFilterType.Numbers, asks: 'numbers' },
  { text: 'Selected-Contacts-From-List', filterType: SmsFilterType.Contacts, asks: 'list' },
  { text: 'Installment-Date-Is-Today', filterType: SmsFilterType.InstallmentDate, today: '=' },
  { text: 'Installment-Date-Is-Date', filterType: SmsFilterType.InstallmentDate, asks: 'dates' },
  { text: 'Overdue-Installment', filterType: SmsFilterType.InstallmentDate, today: '<' },
  { text: 'BirthDate-Is-Today', filterType: SmsFilterType.BirthDate, today: '=' },
  { text: 'WeddingDate-Is-Today', filterType: SmsFilterType.WeddingDate, today: '=' },
  { text: 'MembershipDate-Is-Today', filterType: SmsFilterType.MembershipDate, today: '=' },
];

/** The receivers of a message. The choice for one option stays while others are tried. */
export class Audience {
  option = toOptions[0];
  operator = '=';
  startDate: Date | null = DateHelper.today();
  endDate: Date | null = DateHelper.today();
  contacts: Contact[] = [];
  numbers: string[] = [];

  /** The filter in the form that the server's calls take. */
  get filter() {
    const { filterType, today } = this.option;
    const dateTime1 = today ? DateHelper.today() : this.startDate;
    return { filterType, dateTime1, dateTime2: this.endDate, operator: today ?? this.operator };
  }

  /** The number of receivers; null where the server must count them. */
  get count(): number | null {
    if (this.option.filterType === SmsFilterType.Contacts) return this.contacts.length;
    return this.option.filterType === SmsFilterType.Numbers ? this.numbers.length : null;
  }

  addContact(contact: Contact): void {
    if (!this.contacts.some(({ id }) => id === contact.id)) this.contacts.push(contact);
  }

  addNumbers(numbers: string[]): void {
    this.numbers = [...new Set([...this.numbers, ...numbers.map((number) => mobileOf(number) ?? number)])];
  }
}

const digitsOf = (text: string) => text.replace(/\D/g, '').length;
/** The blanks before a mobile of Iran, whatever groups its digits stand in. */
const beforeMobile = /[ -]+(?=(?:0|98|0098)?[ -]?9\d\d(?:[ -]?\d){7}(?!\d))/;

/** The numbers in a cell or a line. Blanks and dashes part two of them only where what they join is too long for one. */
function numbersOf(cell: string): string[] {
  const parted = (run: string, by: RegExp | string) => (digitsOf(run) > 15 ? run.split(by) : [run]);
  return (cell.match(/\+?\d[\d ()-]*/g) ?? [])
    .flatMap((run) => parted(run.trim(), beforeMobile))
    .flatMap((run) => parted(run, ' '));
}

/**
 * The numbers in a pasted text. Those that a spreadsheet has cut short are lost. Beside the mobiles of a table stand codes
 * and amounts: one that has lost its first zero counts only in the column that has the most mobiles.
 */
export function numbersIn(text: string): string[] {
  const rows = toLatinDigits(text)
    .split(/[\r\n]+/)
    .map((row) => row.split('\t').map((cell) => (isCutShort(cell.trim()) ? [] : numbersOf(cell))));
  const isMobile = (number: string) => number.startsWith('+') || isMobileOfIran(mobileOf(number) ?? '');
  const isWhole = (number: string) => /^[0+]/.test(number);
  const columns = Math.max(...rows.map(({ length }) => length));
  const mobiles = Array.from({ length: columns }, (_, column) => {
    const found = rows.flatMap((row) => row[column] ?? []).filter(isMobile);
    return found.length + found.filter(isWhole).length;
  });
  const most = mobiles.indexOf(Math.max(...mobiles));
  const isTable = columns > 1 && mobiles[most] > 0;
  return rows
    .flatMap((row) =>
      row.flatMap((cell, column) =>
        isTable ? cell.filter((number) => isMobile(number) && (column === most || isWhole(number))) : cell,
      ),
    )
    .flatMap((number) => mobileOf(number) ?? []);
}
