import type { MoneyHolder } from '@core/models/money-holder';
import type { MoneyTransfer } from '@core/models/money-transfer';
import { type HolderKind, holderKinds } from '../fields/holders';

const members = { bank: 'Bank', cash: 'Cash', pettyCash: 'PettyCash' } as const;

/** Where the money of a transfer comes from, or where it goes: the members of one side under plain names. */
export class TransferSide {
  readonly title: 'From' | 'To';
  private transfer!: MoneyTransfer;
  /** What the kinds held that were left. It comes back with them. */
  private held: Partial<Record<HolderKind, Pick<TransferSide, 'holder' | 'fee' | 'reference'>>> = {};
  /** The fee in each currency that was left. */
  private fees: Record<string, number> = {};

  constructor(
    readonly name: 'from' | 'to',
    public kind: HolderKind = 'bank',
  ) {
    this.title = name === 'from' ? 'From' : 'To';
  }

  /** Turns to another transfer. Where that has no holder yet, the kind stays. */
  show(transfer: MoneyTransfer): void {
    this.transfer = transfer;
    this.held = {};
    this.fees = {};
    this.kind = holderKinds.findLast((kind) => transfer[`${this.name}${members[kind]}`]) ?? this.kind;
  }

  /** Turns to another kind of holder. Only banks have fees and references, so the other kinds begin without. */
  choose(kind: HolderKind): void {
    const { holder, fee, reference } = this;
    this.held[this.kind] = { holder, fee, reference };
    this.holder = null;
    this.kind = kind;
    Object.assign(this, this.held[kind] ?? { fee: 0, reference: '' });
  }

  get holder(): MoneyHolder | null {
    return this.transfer[`${this.name}Holder`];
  }

  set holder(holder: MoneyHolder | null) {
    const before = this.holder?.currency;
    // 1.50 dollars are no fee of a bank in rials.
    if (holder && before && holder.currency !== before) {
      this.fees[before] = this.fee;
      this.fee = this.fees[holder.currency] ?? 0;
    }
    Object.assign(this.transfer, { [`${this.name}${members[this.kind]}`]: holder });
  }

  get amount(): number {
    return this.transfer[`${this.name}Amount`];
  }

  set amount(amount: number) {
    this.transfer[`${this.name}Amount`] = amount;
  }

  get rate(): number {
    return this.transfer[`${this.name}CurrencyRate`];
  }

  get fee(): number {
    return this.transfer[`${this.name}TransactionFee`];
  }

  set fee(fee: number) {
    this.transfer[`${this.name}TransactionFee`] = fee;
  }

  get reference(): string {
    return this.transfer[`${this.name}Reference`];
  }

  set reference(reference: string) {
    this.transfer[`${this.name}Reference`] = reference;
  }
}
