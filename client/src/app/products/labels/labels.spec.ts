/*
 * Checks the lines, settings and screen of the labels, from plain objects up to the rendered
 * component. The first tests drive a line through a small page object that stands for the screen,
 * and compare its barcode and the fields a scan would misread. The next ones put settings into
 * local storage and look at what is made of them, clearing the storage after each. The last edits
 * a template through the real popup, with a service that answers at once.
 */
import { TestBed } from '@angular/core/testing';
import { provideRouter } from '@angular/router';
import { SettingService } from '@core/api/setting.service';
import '@common/localization/locale';
import { Business } from '@core/models/business';
import { BusinessUser } from '@core/models/business-user';
import { FinancialYear } from '@core/models/financial-year';
import { Product } from '@core/models/product';
import { SessionService } from '@core/session.service';
import { provideKit } from '@kit/provide-kit';
import { of } from 'rxjs';
import { LabelSettings } from './label-settings';
import { QuantityBarcodeItem } from './quantity-barcode-item';
import { QuantityBarcodePrintComponent } from './quantity-barcode-print.component';

it('lets the price and the code of a line follow its product, unit and price list', () => {
  const page = {
    choice: { value: '', text: '', currency: 'IRR' },
    barcodeTemplate: 'CCUQqPPPP',
    barcodeTemplates: ['CCUQqPPPP'],
  };
  // The line keeps a reference to the page object, so a later change of the page's choice reaches
  // it without a new line.
  const item = new QuantityBarcodeItem(page);
  const priceList = [{ title: 'Trade', price: 600, currency: 'IRR' }];
  expect(item.barcode).toBe('');
  item.product = new Product({
    code: '42',
    mainUnit: 'box',
    subUnit: 'pc',
    conversionFactor: 12,
    salesPrice: 1200,
    priceList,
  });
  // Code 42, unit 1 for the main unit, quantity 1 and 0, price 1200. The quantity is 1 because
  // choosing a product turns a quantity of 0 into 1.
  expect(item.barcode).toBe('421101200');
  Object.assign(item, { unit: 'pc', quantity: 2.3 });
  // Unit 2 is the sub unit, quantity 2.3 fills the places 2 and 3, and the price of a box is
  // shared among its pieces: 1200 / 12 = 100, written as 0100.
  expect(item.barcode).toBe('422230100');

  const prices = ['IRR', 'USD'].map((currency) => {
    page.choice = { value: 'Trade', text: '', currency };
    item.refreshUnitPrice();
    return item.unitPrice;
  });
  // The list price 600 for a box gives 600 / 12 = 50 for a piece. The list has no price in the
  // second currency, which gives 0 and not the sales price.
  expect(prices).toEqual([50, 0]);
});

// Each row leaves out or narrows one part. Two places hold 5 but not 125, a template without a
// unit loses the sub unit, one without a quantity is taken as 1, and three places are too few for
// the price 1200. A unit with two places does not read back as the plain 2 that marks a sub unit.
it.each([
  ['27CCCCCCQQqqq*', 5, 'box', []],
  ['27CCCCCCQQqqq*', 5, 'pc', ['Unit']],
  ['27CCCCCCQQqqq*', 125, 'box', ['Quantity2']],
  ['27CCCCCCU*****', 5, 'pc', ['Quantity2']],
  ['27CCCCCCUPPPPp', 1, 'pc', []],
  ['27CCCCCCUUPPPp', 1, 'pc', ['Unit']],
  ['27CQQqPPPPPPPP', 2, 'box', ['Product']],
  ['27CCCCCCUQQPPP', 12, 'box', ['Unit-Price']],
])(
  'tells what a scan would take otherwise than the label by %s for %d %s says: %j',
  (template, quantity, unit, wrong) => {
    // The second template has the same length and the same leading digits, so it fits these codes
    // too. The empty result of the first row shows that the template standing first in the list is
    // the one that reads them.
    const page = {
      choice: { value: '', text: '', currency: 'IRR' },
      barcodeTemplate: template,
      barcodeTemplates: [template, '27CCCCCCCCCCCC'],
    };
    const item = new QuantityBarcodeItem(page);
    item.product = new Product({
      code: '000042',
      mainUnit: 'box',
      subUnit: 'pc',
      conversionFactor: 12,
      salesPrice: 1200,
    });
    // After the product, because setting a product puts the unit back to its main unit.
    Object.assign(item, { unit, quantity });
    expect(item.misread).toEqual(wrong);
  },
);

// In turn: the legal name is too long and the short name fits; the legal name fits and wins;
// neither fits, so the legal name is cut after its last whole word within 40 characters.
it.each([
  ['شرکت بازرگانی و فنی مهندسی گسترش صنایع نوین (سهامی خاص)', 'گسترش صنایع', 'گسترش صنایع'],
  ['Elm Tools', 'Elm', 'Elm Tools'],
  ['A'.repeat(30) + ' and Daughters', 'B'.repeat(41), 'A'.repeat(30) + ' and'],
])(
  'heads the labels of "%s" with whole words, also where an earlier setting has cut them',
  (legalName, name, heading) => {
    const business = new Business({ legalName, name });
    // No business key is stored, so the entry counts as this business's own. Its heading would be
    // kept if it did not equal the first 40 characters of the legal name.
    localStorage.setItem('barcodeSetting', JSON.stringify({ heading: legalName.slice(0, 40) }));
    // Registered before the expectation, so that a failing one leaves nothing behind for the next
    // test.
    onTestFinished(() => localStorage.clear());
    expect(new LabelSettings('barcodeSetting', business).setting.heading).toBe(heading);
  },
);

it('remembers a template that was left out of a print, for its own screen and business alone', () => {
  const business = new Business({ key: 'elm', legalName: 'Elm Tools' });
  localStorage.setItem('barcodeSetting', JSON.stringify({ width: 40, template: 9 }));
  onTestFinished(() => localStorage.clear());
  const first = new LabelSettings('barcodeSetting', business);
  first.showTemplate = false;
  // Template 0 is only what is sent; the stored entry keeps 9. The symbology comes from an entry
  // that has settings but names none.
  expect(first.forPrint()).toMatchObject({ width: 40, symbology: 'Code 39', template: 0 });
  expect(new LabelSettings('barcodeSetting', business).forPrint().template).toBe(9);
  // The entry now carries the key of the first business, so heading and template begin anew while
  // the width of 40 stays.
  const ofOak = new LabelSettings('barcodeSetting', new Business({ key: 'oak', legalName: 'Oak' })).forPrint();
  expect(ofOak).toMatchObject({ heading: 'Oak', width: 40, template: 0 });
  const other = new LabelSettings('quantityBarcodeSetting', business).forPrint();
  expect(other).toMatchObject({ heading: 'Elm Tools', width: 50, symbology: 'Code 128B', template: 0 });
});

it('reads the labels at once by a template that was just changed, also into another one', async () => {
  const stored = ['CCCCCCQQQQ', 'CCCCCCPPPPPP'];
  const service = {
    getProductSetting: () => of({ priceList: [], barcodeTemplates: stored }),
    changeBarcodeTemplates: (_: Business, change: (templates: string[]) => string[]) => of(change(stored)),
  };
  TestBed.configureTestingModule({
    providers: [provideKit(), provideRouter([]), { provide: SettingService, useValue: service }],
  });
  const member = new BusinessUser({ business: { key: 'B1' } });
  // Must come before the component is created, since its fields read the user and the year from
  // the session at once.
  TestBed.inject(SessionService).setCurrentBusinessUser(member, new FinancialYear({ key: 'B1y1' }));
  const fixture = TestBed.createComponent(QuantityBarcodePrintComponent);
  fixture.detectChanges();
  fixture.nativeElement.querySelector('app-barcode-templates lg-button[icon=edit] button').click();
  fixture.detectChanges();
  const box = document.querySelector<HTMLInputElement>('form input')!;
  box.value = 'CCCCCCPPPPPP';
  // Setting a value by script fires no events, so those that typing would cause are sent by hand.
  for (const type of ['input', 'change']) box.dispatchEvent(new Event(type, { bubbles: true }));
  box.form!.dispatchEvent(new Event('submit'));
  // The first template was changed into the second, so the two fall together into one.
  expect(fixture.componentInstance.barcodeTemplates).toEqual(['CCCCCCPPPPPP']);
});
