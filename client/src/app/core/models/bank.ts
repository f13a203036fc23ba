import { bankRecord } from '@common/records/holders';
import { fill, type Json, masterData } from './model';
import { MoneyHolder } from './money-holder';

/** The signs that are left out of a name for its logo's file: only the blank and the letters of Persian names stay. */
const dropped = /[^ آابپتثجچحخدذرزژسشصضطظعغفقکكگلمنوهئیـيى]/g;

/** A bank account of the business; `name` is the bank's name. */
export class Bank extends masterData(bankRecord, MoneyHolder) {
  constructor(json?: Json) {
    super();
    fill(this, json);
  }

  /** The name of a bank's logo on the server. */
  static getBankImagePath(name: string): string {
    return name.replace(dropped, '') || 'bank';
  }

  getImagePath(): string {
    return Bank.getBankImagePath(this.name);
  }

  override get displayName(): string {
    const branch = this.branch && ` - ${this.branch}`;
    const number = this.accountNumber && ` (${this.accountNumber})`;
    return `${super.displayName}${branch}${number}`;
  }
}
