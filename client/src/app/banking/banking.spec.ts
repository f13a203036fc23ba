import { InvoiceType } from '@common/enums';
import { registerTexts } from '@common/localization/texts';
import { Translator, useTranslator } from '@common/localization/translator';
import { Permission } from '@common/permission';
import { banking } from '@common/texts/banking';
import { general } from '@common/texts/general';
import type { FaraboomService } from '@core/api/faraboom.service';
import { HttpRequest } from '@core/http-request';
import { Bank } from '@core/models/bank';
import { Business } from '@core/models/business';
import { BusinessUser } from '@core/models/business-user';
import { FinancialYear } from '@core/models/financial-year';
import { BillInquiryResult } from '@core/models/open-banking';
import { StatementEntry } from '@core/models/statement-entry';
import { Subject, throwError } from 'rxjs';
import { BankLink } from './bank-link';
import { billNote } from './bills/bill-note';
import { actionsOf } from './statement/statement-actions';
import { navigationPages, StatementPages } from './statement/statement-pages';

const bank = new Bank({ code: '0001' });

// The wording of bill payments is compared as English text, so the texts and the language must be
// set first.
beforeEach(() => {
  registerTexts({ ...general, ...banking });
  useTranslator(new Translator('en'));
});

describe('the link to the bank', () => {
  let calls: { name: string; answer: Subject<unknown> }[];
  let link: BankLink;
  const names = () => calls.map(({ name }) => name);
  // Answers the latest call unless another place is given; -2 is the one before it. Completing
  // matters too, as the link clears `loading` when a call ends.
  const answer = (data: unknown, place = -1) => {
    calls.at(place)!.answer.next({ success: true, data });
    calls.at(place)!.answer.complete();
  };

  beforeEach(() => {
    vi.useFakeTimers();
    calls = [];
    const call = (name: string) => () => {
      calls.push({ name, answer: new Subject() });
      return new HttpRequest(calls.at(-1)!.answer, (failure) => throwError(() => failure));
    };
    // Whatever method is asked for, the proxy gives a function that records its name, so the
    // service needn't be written out here.
    const api = new Proxy({}, { get: (_, name: string) => call(name) }) as FaraboomService;
    link = new BankLink(api, new Business(), new FinancialYear());
  });
  afterEach(() => {
    vi.useRealTimers();
    vi.restoreAllMocks();
  });

  // The first `window.open` gives null, as a blocked window does, and the later ones give a window
  // that the test can close.
  it('opens web addresses only, offers a blocked one again, and asks when the window is closed', () => {
    const login = { closed: false };
    const open = vi
      .spyOn(window, 'open')
      .mockReturnValueOnce(null)
      .mockReturnValue(login as Window);
    link.connect(bank);
    // Parses as an address, but its protocol is neither http nor https, so no window may open.
    answer('javascript:alert(1)');
    expect(open).not.toHaveBeenCalled();

    link.connect(bank);
    answer('https://bank.example/login');
    // The blocked address was kept in `blockedLogin`, from where a second try opens it.
    link.openLogin(link.blockedLogin);
    expect(open).toHaveBeenLastCalledWith('https://bank.example/login', '_blank', 'height=600, width=600');
    vi.advanceTimersByTime(1000);
    expect(names()).not.toContain('refreshToken');
    login.closed = true;
    vi.advanceTimersByTime(1000);
    // The first two calls are the two logins. Closing the window brings exactly one renewal,
    // although the interval would tick several times in that second.
    expect(names().slice(2)).toEqual(['refreshToken']);
  });

  // 31.7 seconds count as 31. At 30 nothing is due, at 29 the renewal goes out, and at 28 it has
  // been asked for already, which makes 2 calls. The answer with 20 seconds starts a new
  // countdown, so 19 renews again.
  it('renews once in each countdown', () => {
    link.load();
    answer([{ bank, expiresIn: 31.7 }]);
    [30, 29, 28].forEach((left) => link.processCountdown(left));
    expect(calls).toHaveLength(2);
    answer([{ bank, expiresIn: 20 }]);
    link.processCountdown(19);
    // An empty answer to a renewal changes nothing: the bank stays and the countdown counts as
    // renewed, so 18 makes no fourth call.
    answer([]);
    link.processCountdown(18);
    expect([calls.length, link.bank]).toEqual([3, bank]);
  });

  // At 0 seconds a renewal is still made if the access lasted 30 seconds or more. With 1.9,
  // counted as 1, there is none, which keeps very short accesses from being renewed over and over.
  it.each([
    [3600, 2],
    [1.9, 1],
  ])('makes up for a renewal that the ticks of %d seconds leapt over', (expiresIn, made) => {
    link.load();
    answer([{ bank, expiresIn }]);
    link.processCountdown(0);
    expect(calls).toHaveLength(made);
  });

  it('no longer takes for connected what somebody else has disconnected', () => {
    link.load();
    answer([{ bank, expiresIn: 3600 }]);
    link.load();
    // Unlike a renewal, `load` takes an empty list to mean that there is no connection, and drops
    // the bank.
    answer([]);
    expect(link.bank).toBeNull();
  });

  it('is disconnected at once, whatever a late renewal says, and looks again when that fails', () => {
    link.load();
    answer([{ bank, expiresIn: 20 }]);
    link.processCountdown(19);
    link.disconnect();
    // Answers the renewal, whose subscription ended when the disconnect took its place, so the
    // bank must not come back.
    answer([{ bank, expiresIn: 3600 }], -2);
    expect(link.bank).toBeNull();
    calls.at(-1)!.answer.error(new Error());
    // The failed disconnect leads to a new `load`. Its `loading` must stay true, although the call
    // before it has just ended.
    expect([names().at(-1), link.loading]).toEqual(['getConnectionList', true]);
    answer([{ bank, expiresIn: 18 }]);
    expect(link.bank).toBe(bank);
  });
});

describe('the statement', () => {
  // The current page counts from 0 and the text from 1, so 5 stands for page 6. An entry for which
  // `page + 1` is 0 or not a number is printed as a gap.
  it.each([
    [10, 0, '1 2 3 4 5 6 7 8 9 10'],
    [12, 5, '1 2 3 … 5 6 7 … 10 11 12'],
    [12, 3, '1 2 3 4 5 … 10 11 12'],
    [12, 11, '1 2 3 … 10 11 12'],
  ])('leads through %d pages from the one at %d', (count, current, text) => {
    expect(
      navigationPages(count, current)
        .map((page) => page + 1 || '…')
        .join(' '),
    ).toBe(text);
  });

  // A full page of 10 lines suggests that there are more. The empty page 2 proves otherwise, so
  // the index and the lines remain those of page 1.
  it('stays on a full page when the next is empty', () => {
    const pages = new StatementPages<number>();
    pages.show(0, Array(10).fill(0));
    pages.show(1, Array(10).fill(1));
    expect(pages.hasMore).toBe(true);
    pages.show(2, []);
    expect([pages.index, pages.lines[0], pages.hasMore, pages.navigation]).toEqual([1, 1, false, [0, 1]]);
  });

  it('offers for a line what the member may do', () => {
    const suggestions = [
      { type: 'Invoice', invoiceType: InvoiceType.Bill, item: { id: 7 } },
      { type: 'Check', item: { number: '12/3', paidCheck: true } },
    ];
    // Cuts off `st_data` and what follows, so that only the page and its own parameters are
    // compared.
    const pagesFor = (amount: number, user: object) =>
      actionsOf(new StatementEntry({ amount, suggestions }), bank, new BusinessUser(user)).map(({ page }) =>
        page?.replace(/st_data=.+/, ''),
      );
    const records = ['bill-view/7?', 'paid-checks?n=12%2F3&'];
    // The owner gets both records and then the actions for money that went out, as the amount is
    // negative.
    expect(pagesFor(-1, { owner: true })).toEqual([...records, 'pay?', 'expense?', 'pay-other?', 'transfer?']);
    const permissions = [Permission.Receipt_Save, Permission.Receipt_Income, Permission.PaidCheck_View];
    // Without a right to see bills the first suggestion stays in the list but leads to no page.
    // The amount 0 is treated as money received.
    expect(pagesFor(0, { permissions })).toEqual([undefined, records[1], 'revenue?']);
  });
});

// The number is left out where the title already contains it, as in `Desk 0912`, and for gas with
// a title; without a title the number stands alone.
it.each([
  ['mobile', 'Sara', 'Mobile bill payment - Sara 0912'],
  ['phone', 'Desk 0912', 'Phone bill payment - Desk 0912'],
  ['gas', 'Shop', 'Gas bill payment - Shop'],
  ['abfa', '', 'Water bill payment - 0912'],
] as const)('words the payment of a bill of the type %s that is named "%s"', (type, title, note) => {
  expect(billNote(type, '0912', [{ title, param1: '0912', param2: '' }], new BillInquiryResult())).toBe(note);
});
