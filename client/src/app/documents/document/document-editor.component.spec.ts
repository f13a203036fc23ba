/*
 * Tests the document editor mostly through its logic: a stored document is opened directly on the
 * component instance, rows are changed as a user would change them, and the resulting amounts,
 * order and flags are checked. No server takes part; the save test calls the steps around a save
 * by hand. The amounts rest on two rates, 1000 in the business's table and 950 in the stored line,
 * so a result tells which one was used.
 */
import { TestBed } from '@angular/core/testing';
import { provideRouter } from '@angular/router';
import { DetailType, TransactionType } from '@common/enums';
import '@common/localization/locale';
import { BusinessUser } from '@core/models/business-user';
import { Document } from '@core/models/document';
import { FinancialYear } from '@core/models/financial-year';
import { SessionService } from '@core/session.service';
import { GridEditRequest } from '@shared/editable-grid/grid-edit-request';
import type { EntryRow } from '../entry/entry';
import { EntryItemListViewComponent } from '../entry/entry-item-list-view.component';
import { DocumentEditorComponent } from './document-editor.component';

/**
 * Two dollars booked at 1900 make a rate of 950, deliberately unlike the business's 1000: a line
 * that is worked out anew by the business's table shows 2000 instead.
 */
const goods = {
  id: 41,
  account: { id: 1, detailType: DetailType.Product },
  product: { id: 2 },
  project: { id: 3 },
  quantity: 4,
  type: TransactionType.Credit,
  currency: 'USD',
  currencyAmount: 2,
  amount: 1900,
  description: 'Drills',
};

/** Opens a stored document in the editor's own logic, without its screen. */
function open(...transactions: object[]) {
  return openWith({ transactions });
}

function openWith(document: object) {
  TestBed.configureTestingModule({ providers: [provideRouter([])] });
  const items = ['USD', 'EUR'].map((from) => ({ from, to: 'IRR', rate: 1000 }));
  const business = {
    key: 'B1',
    supportMultiCurrency: true,
    otherCurrencies: 'USD,EUR',
    currencyConversionTable: { items },
  };
  // The session has to be filled before the component is created, since the editor's field
  // initializers already use the business and the year.
  TestBed.inject(SessionService).setCurrentBusinessUser(
    new BusinessUser({ owner: true, business }),
    new FinancialYear(),
  );
  const editor = TestBed.createComponent(DocumentEditorComponent).componentInstance;
  // Bracket access reaches members that TypeScript would not let a test call by dot. The id 9
  // makes the document count as stored, not new.
  editor['open'](new Document({ id: 9, ...document }));
  return editor;
}

it('keeps what no column shows when a line is edited on a phone', () => {
  const editor = open(goods);
  const request = new GridEditRequest<EntryRow>(editor.data[0]);
  editor.addNewTransaction(request);
  expect(request.params).not.toBe(editor.data[0]);
  expect(request.params).toMatchObject({ transactionId: 41, project: { id: 3 }, quantity: 4, credit: 2, amount: 1900 });
});

it('tells on a phone what a revaluation has booked, though it moves no dollars', () => {
  // With zero dollars the currency amount would tell nothing, so the item has to show the 1900 in
  // the business's currency.
  const editor = open({ ...goods, currencyAmount: 0 });
  const fixture = TestBed.createComponent(EntryItemListViewComponent);
  fixture.componentRef.setInput('item', editor.data[0]);
  fixture.componentRef.setInput('business', editor.business);
  fixture.detectChanges();
  expect(fixture.nativeElement.querySelector('.amount').textContent).toBe('۱٬۹۰۰Credit-Short');
});

it("copies a line into the first empty one, at the document's rate, and moves lines within their number", () => {
  const editor = open(goods, { description: 'Only words' }, {});
  // The copy is valued anew at 2 × 1000 = 2000 while the stored line keeps its 1900, hence the
  // credit total of 3900.
  editor.copyTransaction(new GridEditRequest<EntryRow>(editor.data[0]));
  editor.gridEdited();
  expect(editor.data[1]).toMatchObject({ product: { id: 2 }, project: { id: 3 }, currency: 'USD', amount: 2000 });
  expect([editor.totalDebit, editor.totalCredit]).toEqual([0, 3900]);

  // Positions count from 1. The first move brings the third line to the top; the second aims at
  // position 4 of three lines and changes nothing.
  editor.moved({ from: 3, to: 1 });
  editor.moved({ from: 1, to: 4 });
  expect(editor.data.map(({ amount }) => amount)).toEqual([0, 1900, 2000]);
});

it('describes the lines anew that only repeat what the document said', () => {
  const transactions = ['April', 'Rent'].map((description) => ({ ...goods, description }));
  const editor = openWith({ description: 'April', transactions });
  editor['changeDescription']('May');
  expect(editor.data.map(({ description }) => description)).toEqual(['May', 'Rent']);
});

it('lets nobody type into a locked document, which the server would not save', () => {
  const editor = open(goods);
  // Shows that the same document can be modified while unlocked, so the refusal below comes from
  // the lock.
  expect(editor.allowModify).toBe(true);
  editor['open'](new Document({ id: 9, locked: true, transactions: [goods] }));
  expect([editor.allowModify, editor.showSave]).toEqual([false, false]);
});

it('goes by the rates with which it was written, a copy by those of today', () => {
  const lines = ['USD', 'EUR'].map((currency) => ({ ...goods, currency }));
  const currencyConversionTable = { items: [{ from: 'USD', to: 'IRR', rate: 950 }] };
  const document = { transactions: lines, currencyConversionTable };
  const editor = openWith(document);
  const amounts = () => editor.data.map(({ amount }) => amount);
  // The document's own 950 applies: 3 × 950 = 2850. At the new rate of 900 below, the same three
  // dollars become 2700.
  editor.data[0].credit = 3;
  expect(amounts()).toEqual([2850, 1900]);

  // The euro's lines stay as they are while only the dollar's rate is changed.
  Object.assign(editor.record.currencyConversionTable!, { items: [{ from: 'USD', to: 'IRR', rate: 900 }] });
  editor.rateChanged();
  expect(amounts()).toEqual([2700, 1900]);

  // Where the document tells no rate, a line is corrected at its own.
  editor.data[1].credit = 4;
  // The euro line stood at 1900 for 2, which is 950 each, so 4 euros give 3800.
  expect(amounts()).toEqual([2700, 3800]);

  const copy = new Document({ ...document, id: 0 });
  // Copying drops the document's table and values the lines by the business's: 2 × 1000 = 2000 for
  // both currencies.
  editor.config.copy!(copy);
  editor['open'](copy);
  expect(amounts()).toEqual([2000, 2000]);
});

it('goes on after a save with the accounts and contacts that were stored, as after a merger', () => {
  const { product: _, ...line } = { ...goods, account: { id: 5, detailType: DetailType.Contact }, contact: { id: 7 } };
  const editor = open(line, line);
  const [first] = editor.data;
  // An empty row between the two stored lines checks that the reply, which has two lines, is
  // matched to the right rows and not simply by index.
  editor.data.splice(1, 0, editor['rowOf'](null));
  editor['prepare']();
  editor['take'](new Document({ id: 9, transactions: [line, { ...line, contact: { id: 8 } }] }));
  editor['afterSave']();
  expect(editor.data.map(({ detail }) => detail?.id)).toEqual([7, undefined, 8]);
  // The row must remain the same object: its contents are renewed in place, not replaced by a new
  // row.
  expect(editor.data[0]).toBe(first);
});
