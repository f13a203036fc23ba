/*
 * Checks the rules behind editing receipts and payments: how stored items are classed, what a copy
 * keeps, how transactions react to another currency or party, which bank a record begins with, and
 * when a reference number is looked up. Most cases call plain functions and models with partial
 * data; the last one renders a component with a stubbed service and a fake clock.
 */
import { TestBed } from '@angular/core/testing';
import {
  AccountType,
  CheckStatus,
  MainAccountType,
  ReceiptItemType,
  ReceiptTransactionType,
  ReceiptType,
} from '@common/enums';
import { ReceiptService } from '@core/api/receipt.service';
import { Bank } from '@core/models/bank';
import { BusinessUser } from '@core/models/business-user';
import { Contact } from '@core/models/contact';
import { FinancialYear } from '@core/models/financial-year';
import { Receipt, ReceiptItem, ReceiptTransaction } from '@core/models/receipt';
import { Subject } from 'rxjs';
import { defaultHolder } from '../fields/holders';
import { ReceiptItemRow } from './receipt-item-row';
import { ReferenceNumberFragmentComponent } from './reference-number-fragment.component';
import { changeCurrency, changeParty, copyTransactions, newCheck, newTransaction } from './transactions';

/**
 * Bare parts of items, holding only the fields that decide on the type of the row.
 */
const owed = { account: { accountType: AccountType.AccountsReceivable }, contact: { id: 1 } };
const expenses = { account: { mainAccountType: MainAccountType.Expenses } };

// The same item can be classed differently by its record: a receivable of a contact is a Contact
// row in Receive and an Account row in Unknown. A contact suffices even without an account. An
// expense that also names a contact becomes an Account row, since an Expense row would not show
// the contact.
it.each([
  [owed, ReceiptType.Receive, ReceiptItemType.Contact],
  [owed, ReceiptType.Unknown, ReceiptItemType.Account],
  [{ contact: { id: 1 } }, ReceiptType.Receive, ReceiptItemType.Contact],
  [expenses, ReceiptType.Unknown, ReceiptItemType.Expense],
  [{ ...expenses, contact: { id: 1 } }, ReceiptType.Expense, ReceiptItemType.Account],
  [{ account: { mainAccountType: MainAccountType.Revenue } }, ReceiptType.Revenue, ReceiptItemType.Revenue],
])('a stored item %j in a record of type %i is edited as a row of type %i', (item, type, expected) => {
  expect(new ReceiptItemRow(false, new ReceiptItem(item), type).type).toBe(expected);
});

it('a copy brings new cheques and spends none', () => {
  // Each of these fields belongs to the stored cheque and must be reset in the copy.
  const check = { id: 5, number: '77', status: CheckStatus.Deposited, depositBank: { id: 1 } };
  const types = [ReceiptTransactionType.SpendCheck, ReceiptTransactionType.Check];
  // Two transactions go in and one is expected: matching arrays compares their length too, so a
  // spent cheque left in the copy would fail here.
  expect(copyTransactions(types.map((type) => new ReceiptTransaction({ type, check })))).toMatchObject([
    {
      type: ReceiptTransactionType.Check,
      check: { id: 0, number: '', status: CheckStatus.Normal, depositBank: null },
    },
  ]);
});

it('a copy asks anew for a holder that is closed to the member or out of use', () => {
  // The first holder lacks the active flag, which is what marks it as unusable; the second has it
  // and must survive the copy.
  const [closed, open] = [{ id: 1 }, { id: 2, active: true }];
  const paid = [{ bank: closed }, { cash: open }, { check: { payBank: closed } }];
  const copies = copyTransactions(paid.map((parts) => new ReceiptTransaction(parts)));
  expect(copies).toMatchObject([{ bank: null }, { cash: open }, { check: { payBank: null } }]);
});

it('in another currency its cheques follow, not those that it spends, and a bank with its fee stays behind', () => {
  const types = [ReceiptTransactionType.SpendCheck, ReceiptTransactionType.Check];
  const cheques = types.map((type) => new ReceiptTransaction({ type, check: { currency: 'IRR' } }));
  const byBank = new ReceiptTransaction({ amount: 5, transactionFee: 2, bank: { currency: 'IRR' } });
  // Held on to now, because the first change sets the field to null and the last check expects
  // this bank back.
  const { bank } = byBank;
  // Of the two cheques only the second changes to USD, as an endorsed one keeps the currency it
  // was written in. The bank holds IRR, so it goes along with its fee of 2, while the amount of 5
  // stays.
  changeCurrency([...cheques, byBank], 'IRR', 'USD');
  expect(cheques.map(({ check }) => check!.currency)).toEqual(['IRR', 'USD']);
  expect(byBank).toMatchObject({ amount: 5, transactionFee: 0, bank: null });
  // The way back leads through a third currency, so the bank and its fee must be remembered across
  // more than one change.
  changeCurrency([byBank], 'USD', 'EUR');
  changeCurrency([byBank], 'EUR', 'IRR');
  expect(byBank).toMatchObject({ amount: 5, transactionFee: 2, bank });
});

it.each([false, true])('an open cheque follows to another party, unless it names somebody else (paid: %s)', (paid) => {
  // The index serves as id and as the end of the national code: Ali gets 1 and 001, Sara 2 and
  // 002, Reza 3 and 003. The first stays null, for nobody.
  const [none, ali, sara, reza] = [null, 'Ali', 'Sara', 'Reza'].map(
    (displayName, id) => displayName && new Contact({ id, displayName, nationalCode: `00${id}` }),
  ) as [null, Contact, Contact, Contact];
  const written = [ali, reza, ali, ali].map((party) =>
    newTransaction(ReceiptTransactionType.Check, 5, newCheck(paid, 5, 'IRR', party)),
  );
  // Four cheques, of which just the first may follow: the second names Reza, the third is now a
  // spent one and the fourth is already deposited.
  written[2].type = ReceiptTransactionType.SpendCheck;
  written[3].check!.status = CheckStatus.Deposited;
  // A paid cheque names its payee in text with the national code, a received one holds the contact
  // itself as payer.
  const named = () => written.map(({ check }) => (paid ? `${check!.payee} ${check!.payeeNationalId}` : check!.payer));
  const expected = (...parties: Contact[]) =>
    parties.map((party) => (paid ? `${party.displayName} ${party.nationalCode}` : party));
  changeParty(written, ali, sara);
  expect(named()).toEqual(expected(sara, reza, ali, ali));

  // A cheque may be added before anybody is chosen.
  written.splice(0, 4, newTransaction(ReceiptTransactionType.Check, 5, newCheck(paid, 5, 'IRR', none)));
  changeParty(written, none, ali);
  expect(named()).toEqual(expected(ali));
});

// The member's own bank wins if it has the currency of the record. If it has another, nothing is
// chosen, not even the default bank. Without an own bank the default one is taken, or in USD the
// only one there is, though it isn't marked as default.
it.each([
  ['', 'IRR', '2'],
  ['1', 'IRR', '1'],
  ['3', 'IRR', undefined],
  ['', 'USD', '3'],
  ['2', 'USD', undefined],
])('a member whose own bank is "%s" begins a record in %s with %s', (bank, currency, expected) => {
  const banks = [
    new Bank({ code: '1', currency: 'IRR' }),
    new Bank({ code: '2', currency: 'IRR', isDefault: true }),
    new Bank({ code: '3', currency: 'USD' }),
  ];
  expect(defaultHolder(new BusinessUser({ defaults: { bank } }), 'bank', banks, currency)?.code).toBe(expected);
});

it('a reference is asked about after a pause, and an answer about an older one is dropped', () => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  // One open answer for each reference asked about, so that the test can give them late and in any
  // order.
  const asked: Record<string, Subject<boolean>> = {};
  const checkDuplicate = (_business: unknown, _year: unknown, { referenceNumber }: { referenceNumber: string }) =>
    (asked[referenceNumber] = new Subject());
  TestBed.configureTestingModule({ providers: [{ provide: ReceiptService, useValue: { checkDuplicate } }] });
  const fixture = TestBed.createComponent(ReferenceNumberFragmentComponent);
  const inputs = { businessUser: new BusinessUser(), financialYear: new FinancialYear(), receipt: new Receipt() };
  for (const [name, value] of Object.entries(inputs)) fixture.componentRef.setInput(name, value);
  fixture.detectChanges();
  // Acts like a user: fills the field, reports the input and lets the given milliseconds pass.
  const type = (value: string, pause: number) => {
    Object.assign(fixture.nativeElement.querySelector('input'), { value }).dispatchEvent(new Event('input'));
    vi.advanceTimersByTime(pause);
  };
  const warnsAfter = (text: string) => {
    asked[text].next(true);
    fixture.changeDetectorRef.detectChanges();
    return !!fixture.nativeElement.querySelector('[role=status]');
  };

  // The next input comes after 900 ms, before the pause is over, so 1 is never asked about. The
  // second is typed in Persian digits and has to reach the service as 12.
  type('1', 900);
  type('۱۲', 1000);
  type('123', 1000);
  expect(Object.keys(asked)).toEqual(['12', '123']);
  // The answer about 12 arrives after 123 was asked about, so it must not bring up the warning;
  // the one about 123 must.
  expect([warnsAfter('12'), warnsAfter('123')]).toEqual([false, true]);
});
