/*
 * Checks the shared calls of the services against a fake `HttpService`: which path and header they
 * send, which models they make of an answer, and what they refuse. Each test that makes calls runs
 * `answer` first, which fixes the one answer to all of them, and then injects the services. What
 * was sent is read back from `sent`.
 */
import { TestBed } from '@angular/core/testing';
import { InvoiceStatus, InvoiceType } from '@common/enums';
import { of } from 'rxjs';
import { HttpFailure, HttpRequest } from '../http-request';
import { HttpService } from '../http.service';
import { Bank } from '../models/bank';
import { Business } from '../models/business';
import { Contact } from '../models/contact';
import { FinancialYear } from '../models/financial-year';
import { Invoice } from '../models/invoice';
import { BankService } from './bank.service';
import { BusinessService } from './business.service';
import { ContactService } from './contact.service';
import { InvoiceService } from './invoice.service';

const business = new Business({ key: 'b1' });
const year = new FinancialYear({ key: 'b1y1' });
/**
 * Never emptied between tests, so the tests look only at its last entries.
 */
const sent: unknown[][] = [];

function answer(json: unknown): void {
  // One function stands in for both methods, so an entry is path and header for `get`, but path,
  // body and header for `post2`.
  const call = (...call: unknown[]) => {
    sent.push(call);
    return new HttpRequest(of(json), (failure) => {
      throw failure;
    });
  };
  TestBed.configureTestingModule({ providers: [{ provide: HttpService, useValue: { get: call, post2: call } }] });
}

it('names the year where there is one, else the business', () => {
  expect(BusinessService.getHeader(business)).toEqual({ 'LEDGORA-BUSINESS-KEY': 'b1' });
  expect(BusinessService.getHeader(business, year)).toEqual({ 'LEDGORA-BUSINESS-KEY': 'b1y1' });
});

it('makes models of whole lists and of pages, and hands on what else a page carries', async () => {
  answer([{ id: 1 }]);
  expect((await TestBed.inject(BankService).list(business, year).toPromise())[0]).toBeInstanceOf(Bank);
  // The first service has already been created, and `TestBed` takes no new providers after that
  // without a reset.
  TestBed.resetTestingModule();
  answer({ data: [{ id: 1 }], totalCount: 1, sum: 5 });
  const page = await TestBed.inject(ContactService).list(business, year, { take: 1 });
  expect(page).toMatchObject({ totalCount: 1, sum: 5 });
  expect(page.data[0]).toBeInstanceOf(Contact);
  expect(sent.at(-1)).toEqual(['contact/list', { take: 1 }, { 'LEDGORA-BUSINESS-KEY': 'b1y1' }]);
});

it('takes no answer without an id for a saved record', async () => {
  answer({});
  await expect(TestBed.inject(BankService).save(business, year, new Bank()).toPromise()).rejects.toThrow(HttpFailure);
});

it('sends an invoice to the area of its type, and refuses for wastage what only trade has', () => {
  answer({ id: 1 });
  const invoices = TestBed.inject(InvoiceService);
  invoices.findByNumber(business, year, InvoiceType.Wastage, 'A-1');
  // `save` chooses the call by the status: a new invoice goes to `saveDraft`, an approved one to
  // `saveApproved`.
  invoices.of(InvoiceType.Bill).save(business, year, new Invoice());
  invoices.of(InvoiceType.SalesReturn).save(business, year, new Invoice({ status: InvoiceStatus.Approved }));
  expect(() => invoices.saveDraft(business, year, InvoiceType.Wastage, new Invoice())).toThrow('Invalid operation');
  // The refused draft must have sent nothing, or it would push the first of these three paths out
  // of the slice.
  expect(sent.slice(-3).map(([path]) => path)).toEqual([
    'wastage/findByNumber',
    'bill/saveDraft',
    'salesReturn/saveApproved',
  ]);
});
