/*
 * Runs the rate dialog against a session whose business counts in rials, and checks the rows it
 * shows and the rates it hands back. `open` fills the session, creates the component, and logs
 * emitted rates and closing in one list, so that their order is tested too. The last test calls
 * `tableRows` and `toItems` directly, without a dialog.
 */
import '@common/localization/locale';
import { TestBed } from '@angular/core/testing';
import { provideRouter } from '@angular/router';
import { Business } from '@core/models/business';
import { BusinessUser } from '@core/models/business-user';
import { CurrencyConversionTable } from '@core/models/currency-conversion-table';
import { FinancialYear } from '@core/models/financial-year';
import { SessionService } from '@core/session.service';
import { provideKit } from '@kit/provide-kit';
import { tableRows, toItems } from './currency-row';
import { CurrencyTableFragmentComponent } from './currency-table-fragment.component';

function open(inputs: Partial<CurrencyTableFragmentComponent>, supportMultiCurrency = true) {
  TestBed.configureTestingModule({ providers: [provideKit(), provideRouter([])] });
  const business = { key: 'B1', currency: 'IRR', otherCurrencies: 'USD,EUR,GBP,IRT', supportMultiCurrency };
  const currencyConversionTable = { items: [{ from: 'IRR', to: 'GBP', rate: 0.5 }] };
  // The session gets its business before the component is created, so that the currencies and the
  // table are there from the start.
  TestBed.inject(SessionService).setCurrentBusinessUser(
    new BusinessUser({ business: { ...business, currencyConversionTable } }),
    new FinancialYear({ key: 'B1y1' }),
  );
  const fixture = TestBed.createComponent(CurrencyTableFragmentComponent);
  for (const [name, value] of Object.entries(inputs)) fixture.componentRef.setInput(name, value);
  const said: unknown[] = [];
  // Both subscriptions come before the first change detection, because a business with one
  // currency makes the component close during it.
  fixture.componentInstance.currencyChanged.subscribe((rate) => said.push(rate));
  fixture.componentInstance.closeClick.subscribe(() => said.push('closed'));
  fixture.detectChanges();
  // The search covers the whole document, not just the fixture's element, to find the dialog's
  // button.
  const submit = () => document.querySelector<HTMLButtonElement>('[role=dialog] [aria-keyshortcuts=F8]')!.click();
  return { component: fixture.componentInstance, said, submit };
}

it('stays shut where the business has one currency', () => {
  expect(open({}, false).said).toEqual(['closed']);
});

it.each([
  ['USD', 50, { from: 'USD', to: 'IRR', rate: 50 }],
  ['USD', 0.5, { from: 'IRR', to: 'USD', rate: 2 }],
  ['USD', 1, { from: 'IRR', to: 'USD', rate: 1 }],
  ['USD', 1 / 501_000, { from: 'IRR', to: 'USD', rate: 501_000 }],
  // The business's table says how many pounds a rial is worth.
  ['GBP', 1.25, { from: 'IRR', to: 'GBP', rate: 0.8 }],
  ['GBP', 0.8, { from: 'IRR', to: 'GBP', rate: 1.25 }],
])('shows the rate of a document in %s of %d as people read it, and gives it back', (currency, currencyRate, row) => {
  const { component, said, submit } = open({ local: true, currency, currencyRate });
  expect(component.data).toMatchObject([row]);
  // Turning the row changes how the rate reads, not what it means: 50 rials a dollar becomes 0.02
  // dollars a rial, and the document still gets 50 back.
  component.data[0].switch();
  submit();
  expect(said).toEqual([currencyRate, 'closed']);
});

it('refuses a document without a rate', () => {
  const { component, said, submit } = open({ local: true, currency: 'USD', currencyRate: 50 });
  const box = document.querySelector<HTMLInputElement>('[role=dialog] input')!;
  box.value = '0';
  box.dispatchEvent(new KeyboardEvent('keydown', { key: 'Enter' }));
  component.data[0].switch();
  // Zero has no inverse, so the row keeps its direction. Submitting then neither emits a rate nor
  // closes.
  expect(component.data[0]).toMatchObject({ from: 'USD', rate: 0 });
  submit();
  expect(said).toEqual([]);
});

it('begins with the rate that is asked for', () => {
  const { component } = open({ missing: 'EUR' });
  // The euro moves to the front and the others keep their order. `IRR` stands for the pound's row,
  // which follows the direction of the business's table.
  expect(component.data.map(({ from }) => from)).toEqual(['EUR', 'USD', 'IRR', 'IRT']);
});

it("keeps on the record what differs from the business's rates, in the direction that the user reads", () => {
  const localTable = new CurrencyConversionTable({ items: [{ from: 'USD', to: 'IRR', rate: 900000 }] });
  const { component, said, submit } = open({ localTable });
  const [dollar, euro, pound, toman] = component.data;
  expect(dollar).toMatchObject({ from: 'USD', to: 'IRR', rate: 900000, fromTitle: 'دلار آمریکا' });
  expect(euro).toMatchObject({ from: 'EUR', to: 'IRR', rate: 0 });
  expect(pound).toMatchObject({ from: 'IRR', to: 'GBP', rate: 0.5 });
  expect(toman).toMatchObject({ from: 'IRT', to: 'IRR', rate: 10, isFixed: true });
  // The dollar's 0 is unusable and drops out. The euro's 0.5 turns into 2 euros a rial and is
  // kept. The turned pound still says what the business's table says, and the toman's rate is
  // fixed, so neither is stored.
  [dollar.rate, euro.rate] = [0, 0.5];
  euro.switch();
  pound.switch();
  submit();
  expect(localTable.items).toMatchObject([{ from: 'IRR', to: 'EUR', rate: 2 }]);
  expect(said).toEqual([1, 'closed']);
});

it('asks for one rate of rials and tomans', () => {
  const business = new Business({ currency: 'USD', otherCurrencies: 'IRT,IRR', supportMultiCurrency: true });
  // The two items contradict each other. The first, 1,230,000 rials a dollar, wins and gives
  // 123,000 tomans at ten rials each.
  const twice = ['IRR', 'IRT'].map((to) => ({ from: 'USD', to, rate: 1_230_000 }));
  const rows = tableRows(business, twice);
  expect(rows).toMatchObject([
    { from: 'USD', to: 'IRT', rate: 123_000, isFixed: false },
    { from: 'IRT', to: 'IRR', rate: 10, isFixed: true },
  ]);
  rows[0].rate = 130_000;
  // The fixed row of tomans and rials is left out of the items to keep.
  expect(toItems(rows)).toMatchObject([{ from: 'USD', to: 'IRT', rate: 130_000 }]);
});
