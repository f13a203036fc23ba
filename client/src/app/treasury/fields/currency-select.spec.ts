/*
 * Types a text key by key into the rendered currency select and checks which code it emits. The
 * cases cover a name that several dollars share, two full names and a code in small letters.
 */
import { TestBed } from '@angular/core/testing';
import '@common/localization/locale';
import { Translator, useTranslator } from '@common/localization/translator';
import { Business } from '@core/models/business';
import * as drawings from '@kit/icons/drawings';
import { addIcons } from '@kit/icons/icon.component';
import { CurrencySelectComponent } from './currency-select.component';

it.each([
  ['دلار', 'USD'],
  ['دلار آمریکا', 'USD'],
  ['دلار کانادا', 'CAD'],
  ['cad', 'CAD'],
])('picks by “%s”, of several dollars the one that the business names first', async (text, code) => {
  useTranslator(new Translator('fa'));
  addIcons(drawings);
  const business = new Business({ currency: 'IRR', supportMultiCurrency: true, otherCurrencies: 'USD,AED,CAD' });
  const fixture = TestBed.createComponent(CurrencySelectComponent);
  fixture.componentRef.setInput('codes', business.currenciesFor('CAD'));
  fixture.componentRef.setInput('value', 'IRR');
  let picked = '';
  // Later picks overwrite earlier ones, so the check sees where the whole text ends. The first
  // case shows that «دلار» alone leads to USD; «دلار کانادا» begins with the same letters and must
  // still end at CAD.
  fixture.componentInstance.valueChange.subscribe((value) => (picked = value));
  fixture.detectChanges();
  await fixture.whenStable();
  const input = (fixture.nativeElement as HTMLElement).querySelector('input')!;
  for (const key of text) input.dispatchEvent(new KeyboardEvent('keydown', { key, bubbles: true, cancelable: true }));
  expect(picked).toBe(code);
});
