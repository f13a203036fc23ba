import { checkStatusTitle, statesOf } from '@common/checks';
import { CheckStatus, DocumentType } from '@common/enums';
import { translator } from '@common/localization/translator';
import { DateHelper } from '../date-helper';
import { Bank } from './bank';
import { Contact } from './contact';
import { fill, reduce, type Json } from './model';

/** The day that stands for "not yet" in a cheque's dates. */
const noDate = () => new Date(1000, 0, 1);

/** A cheque, received or written by the business. */
export class Check {
  id = 0;
  number = '';
  /** The national number of the cheque. */
  sayyad = '';
  amount = 0;
  currency = '';
  /** The day on which the cheque is due. */
  date = DateHelper.today();
  status = CheckStatus.Normal;
  /** The state that the cheque has by now in a later year, into which its own year's end has carried it. */
  laterStatus: CheckStatus | null = null;
  /** Whether the business has written the cheque. */
  paidCheck = false;
  clearDate = noDate();
  payer: Contact | null = null;
  payerBank = '';
  payerBankBranch = '';
  depositDate = noDate();
  refundDate = noDate();
  depositBank: Bank | null = null;
  depositBankReference = '';
  clearReference = '';
  payee = '';
  /** The account on which a paid cheque is drawn. */
  payBank: Bank | null = null;
  receiptDate = noDate();
  /** The type of the document by which the cheque came into the books. */
  sourceType = DocumentType.Receipt;
  /** The title of the project. */
  project = '';
  /** The name of the contact on whom a received cheque was spent. */
  spentContact = '';
  payeeNationalId = '';
  /** Whether the payer or payee was given by hand since the last save: then a corrected contact doesn't replace it. */
  isNamed = false;

  constructor(json?: Json) {
    fill(this, json, {
      dates: ['date', 'clearDate', 'depositDate', 'refundDate', 'receiptDate'],
      links: { payer: Contact, depositBank: Bank, payBank: Bank },
    });
  }

  /** The whole cheque, with its linked records as their ids. */
  toIdObject() {
    return reduce(this, { ids: ['payer', 'depositBank', 'payBank'] });
  }

  /** The states to tell; none while the cheque is open. */
  get states(): CheckStatus[] {
    const states = statesOf(this);
    return states.length === 1 && states[0] === CheckStatus.Normal ? [] : states;
  }

  get dueDatePassed(): boolean {
    const status = this.laterStatus ?? this.status;
    const open = status === CheckStatus.Normal || status === CheckStatus.Deposited;
    return open && DateHelper.compare(this.date, new Date()) === -1;
  }

  /** A state of the cheque as a message key. */
  titleOf(status: CheckStatus): MessageKey {
    return checkStatusTitle(status, this.paidCheck);
  }

  get title(): string {
    const own = this.paidCheck && this.payBank;
    const bank = own ? `${own.name} - ${own.branch}` : `${this.payerBank} - ${this.payerBankBranch}`;
    const sayyad = this.sayyad && ` - ${translator().translate('Sayyad')}: ${this.sayyad}`;
    return translator().convertDigits(`(${bank.replace(/ - $/, '')}) - #${this.number}${sayyad}`);
  }
}
