import { DateHelper } from '../date-helper';
import { Account } from './account';
import { Contact } from './contact';
import { Document } from './document';
import { fill, type Json } from './model';
import { Project } from './project';

const singleAccounts = [
  'employerPortionOfInsuranceAccount',
  'insurancePayableAccount',
  'payrollTaxesPayableAccount',
  'employeesLoanAccount',
  'oppositeSideAccountDebit',
  'oppositeSideAccountCredit',
] as const;
export type SingleAccount = (typeof singleAccounts)[number];

const fixedAmounts = ['employerPortionOfInsurance', 'employeePortionOfInsurance', 'loan', 'tax'] as const;
export type FixedAmount = (typeof fixedAmounts)[number];

/** The field of a row that holds its amount on an account. */
export const amountKey = ({ id }: Account) => `acc_${id}` as const;

/** The accounts of one payroll; its columns follow from them. */
export class SalarySetting {
  /** The accounts of earnings. */
  items: Account[] = [];
  deductions: Account[] = [];
  employerPortionOfInsuranceAccount: Account | null = null;
  insurancePayableAccount: Account | null = null;
  payrollTaxesPayableAccount: Account | null = null;
  employeesLoanAccount: Account | null = null;
  /** The account for what an employee is left owing. */
  oppositeSideAccountDebit: Account | null = null;
  /** The account for what an employee is to be paid. */
  oppositeSideAccountCredit: Account | null = null;

  constructor(json?: Json) {
    const links = Object.fromEntries(singleAccounts.map((field) => [field, Account]));
    fill(this, json, { links, lists: { items: Account, deductions: Account } });
    this.items ??= [];
    this.deductions ??= [];
  }

  get accounts(): Account[] {
    return [...this.items, ...this.deductions];
  }

  /** Whether the setting has the accounts on which an amount is booked. */
  uses(amount: FixedAmount): boolean {
    return !!{
      employerPortionOfInsurance: this.employerPortionOfInsuranceAccount && this.insurancePayableAccount,
      employeePortionOfInsurance: this.insurancePayableAccount,
      loan: this.employeesLoanAccount,
      tax: this.payrollTaxesPayableAccount,
    }[amount];
  }

  toIdObject() {
    return {
      items: this.items.map(({ id }) => ({ id })),
      deductions: this.deductions.map(({ id }) => ({ id })),
      ...Object.fromEntries(singleAccounts.map((field) => [field, this[field] && { id: this[field].id }])),
    };
  }
}

/** One employee's line. */
export class SalaryRow {
  [amount: `acc_${number}`]: number;
  /** The id counts the rows of the document; the server doesn't know it. */
  id = 0;
  contact: Contact | null = null;
  note = '';
  employerPortionOfInsurance = 0;
  employeePortionOfInsurance = 0;
  loan = 0;
  tax = 0;
  /** The accounts of the row, which are the lists of the document's setting. */
  items: Account[] = [];
  deductions: Account[] = [];
  /** The amounts by the accounts' ids, as they were read. */
  amounts: Record<number, number> = {};

  constructor(json?: Json) {
    fill(this, json, { links: { contact: Contact } });
  }

  get salary(): number {
    const on = (accounts: Account[]) => accounts.reduce((all, account) => all + this[amountKey(account)], 0);
    return on(this.items) - on(this.deductions);
  }

  /** The amount that the employee is paid. The employer's insurance is no part of it. */
  get total(): number {
    return this.salary - this.tax - this.employeePortionOfInsurance - this.loan;
  }

  get isEmpty(): boolean {
    return !this.contact && !this.hasAmount;
  }

  get isValid(): boolean {
    return !!this.contact && this.hasAmount;
  }

  private get hasAmount(): boolean {
    return [...fixedAmounts, ...[...this.items, ...this.deductions].map(amountKey)].some((field) => this[field]);
  }

  toIdObject() {
    const { employerPortionOfInsurance, employeePortionOfInsurance, loan, tax, note } = this;
    const accounts = [...this.items, ...this.deductions];
    return {
      contact: this.contact?.toIdObject() ?? null,
      amounts: Object.fromEntries(accounts.map((account) => [account.id, this[amountKey(account)]])),
      employerPortionOfInsurance,
      employeePortionOfInsurance,
      loan,
      tax,
      note,
    };
  }
}

/** One payroll: a row for each employee, over the accounts of its own setting. */
export class SalaryDocument {
  id = 0;
  description = '';
  dateTime = DateHelper.today();
  project: Project | null = null;
  document: Document | null = null;
  setting = new SalarySetting();
  rows: SalaryRow[] = [];
  lastId = 0;

  constructor(json?: Json) {
    fill(this, json, {
      dates: ['dateTime'],
      links: { project: Project, document: Document },
      parts: { setting: SalarySetting },
      lists: { rows: SalaryRow },
    });
    this.rows ??= [];
    for (const row of this.rows) this.adopt(row, this.lastId++);
  }

  createRow(): SalaryRow {
    return this.adopt(new SalaryRow(), this.lastId++);
  }

  /**
   * Brings the rows up to a setting that was replaced. A row keeps what it has on an account that left, in case that
   * comes back.
   */
  update(): void {
    for (const row of this.rows) {
      this.adopt(row, row.id);
      for (const amount of fixedAmounts) if (!this.setting.uses(amount)) row[amount] = 0;
    }
  }

  toIdObject() {
    const { stateMark, requestMark } = this as Json;
    return {
      id: this.id,
      stateMark,
      requestMark,
      description: this.description,
      project: this.project?.toIdObject() ?? null,
      setting: this.setting.toIdObject(),
      rows: this.rows.filter((row) => row.isValid).map((row) => row.toIdObject()),
      dateTime: DateHelper.cutDate(this.dateTime),
    };
  }

  private adopt(row: SalaryRow, id: number): SalaryRow {
    const { items, deductions, accounts } = this.setting;
    for (const account of accounts) {
      if (!Number.isFinite(row[amountKey(account)])) row[amountKey(account)] = row.amounts[account.id] ?? 0;
    }
    return Object.assign(row, { id, items, deductions });
  }
}
