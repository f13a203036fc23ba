/*
 * Runs the contact card as an outsider sees it, without a financial year. `publicCard` builds the
 * component with a small card and returns helpers to press buttons, wait for rows and answer the
 * reading of other accounts by hand. The tests then follow what the rows show after each step.
 */
import '@common/localization/locale';
import { TestBed } from '@angular/core/testing';
import { provideRouter } from '@angular/router';
import { InvoiceType, TransactionType } from '@common/enums';
import { Translator, useTranslator } from '@common/localization/translator';
import { Business } from '@core/models/business';
import { Contact } from '@core/models/contact';
import { ContactCard } from '@core/models/contact-card';
import { LedgerTransaction } from '@core/models/ledger-transaction';
import { provideKit } from '@kit/provide-kit';
import { Subject } from 'rxjs';
import { ContactCardFragmentComponent } from './contact-card-fragment.component';

const { Debit, Credit } = TransactionType;
/**
 * The amount in currency equals the plain amount unless `more` overrides it, as the line in USD
 * does with 2 against 2000.
 */
const line = (id: number, type: TransactionType, amount: number, more = {}) => ({
  id,
  type,
  amount,
  currency: 'IRR',
  currencyAmount: amount,
  items: [],
  document: { id, number: id, dateTime: '2026-05-01T00:00:00', description: `Line ${id}` },
  ...more,
});

function publicCard() {
  TestBed.configureTestingModule({ providers: [provideKit(), provideRouter([])] });
  const fixture = TestBed.createComponent(ContactCardFragmentComponent);
  useTranslator(new Translator('en'));
  const answers = new Map<number, Subject<LedgerTransaction[]>>();
  const inputs = {
    isPublic: true,
    business: new Business({
      currency: 'IRR',
      calendar: 'Persian',
      supportMultiCurrency: true,
      otherCurrencies: 'USD',
    }),
    contact: new Contact({ id: 1, displayName: 'Ali', contactCredit: 987 }),
    // Each reading gets a Subject of its own, filed under the account's id, so that a test decides
    // when and in which order the answers come.
    readPublicAccount: (id: number) => answers.set(id, new Subject()).get(id),
    card: new ContactCard({
      balance: -2700,
      transactions: [
        line(1, Debit, 1000, { invoice: { id: 9 }, invoiceType: InvoiceType.Sales, warehouseReceipts: [{ id: 3 }] }),
        line(2, Debit, 2000, { currency: 'USD', currencyAmount: 2 }),
        line(3, Credit, 300),
      ],
      stillOpen: [{ currency: 'USD', amount: 1.5 }],
      otherAccounts: [
        { id: 11, name: 'Checks' },
        { id: 12, name: 'Loans' },
      ],
      checks: [],
      draftInvoices: [],
    }),
  };
  // `setInput` makes Angular call `ngOnChanges`, where the tabs are made; plain assignment to the
  // fields would not.
  for (const [name, value] of Object.entries(inputs)) fixture.componentRef.setInput(name, value);
  fixture.autoDetectChanges();
  const page: HTMLElement = fixture.nativeElement;
  // The search covers the whole document, so it also finds what is drawn outside the component's
  // element. If nothing matches, the click throws and the test fails.
  const press = (selector: string, text: string) =>
    [...document.querySelectorAll<HTMLElement>(selector)]
      .find((one) => `${one.ariaLabel} ${one.textContent}`.includes(text))!
      .click();
  // Just the last two cells of a row are kept, the balance and its side.
  const rows = () =>
    [...page.querySelectorAll('tbody tr')].map((row) =>
      [...row.children]
        .slice(-2)
        .map((cell) => cell.textContent!.trim())
        .join(' '),
    );
  // Changes are detected again at each attempt, until the rows match or `waitFor` gives up.
  const shows = (expected: string[]) => vi.waitFor(() => (fixture.detectChanges(), expect(rows()).toEqual(expected)));
  return { fixture, page, press, shows, answers };
}

it('runs without a session: nothing opens, and a balance narrows the lines to its currency and back', async () => {
  const { fixture, page, press, shows } = publicCard();
  // The running balance of the three lines: 1000, then 1000 + 2000 = 3000, then 3000 - 300 = 2700.
  const all = ['1,000 Debit-Short', '3,000 Debit-Short', '2,700 Debit-Short'];
  await shows(all);
  expect(page.querySelector('a, app-record-link')).toBeNull();
  // This is the contact's credit from the inputs, which must not appear on the public card.
  expect(page.textContent).not.toContain('987');

  press('button', 'Balance-By-Currency');
  fixture.detectChanges();
  press('.balance', '2.00');
  await shows(['2.00 Debit-Short']);
  expect(page.textContent).toContain('Balance-After-Other-Currencies');
  expect(fixture.componentInstance.filterByCurrency).toBe('USD');

  press('button', 'Balance-By-Currency');
  fixture.detectChanges();
  // 2,700 is the balance in the business's own currency; choosing it brings back all three lines.
  press('.balance', '2,700');
  await shows(all);
  expect(page.textContent).not.toContain('Balance-After-Other-Currencies');
});

it('prints another account by its place, and shows the lines of the one chosen last', async () => {
  const { fixture, press, shows, answers } = publicCard();
  const fragment = fixture.componentInstance;
  press('[role=tab]', 'Other');
  // No other account is chosen yet, so there is no table to print.
  expect(fragment.printed).toBeNull();

  for (const id of [11, 12]) fragment['otherAccountChange'](id);
  // Account 12 was chosen last and answers first. The late answer for 11 must change nothing,
  // because the second choice has ended that subscription.
  answers.get(12)!.next([new LedgerTransaction(line(5, Credit, 12))]);
  answers.get(11)!.next([new LedgerTransaction(line(4, Debit, 11))]);
  await shows(['12 Credit-Short']);
  // Account 12 has place 1 among the other accounts, and the place is added to the number of the
  // tab, which gives 4.
  expect(fragment.printed).toEqual({ tableId: 'ledger', tab: 4 });
});
