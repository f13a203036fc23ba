/*
 * Checks that a scanner typing into the quantity box doesn't spoil the quantity. The popup is
 * drawn with a product, so that the quantity cell exists, and keys are sent to its input as a
 * scanner would send them. Two arrays collect the quantities emitted and the codes looked up.
 */
import '@common/localization/locale';
import { TestBed } from '@angular/core/testing';
import { Business } from '@core/models/business';
import { Product } from '@core/models/product';
import { provideKit } from '@kit/provide-kit';
import { EMPTY } from 'rxjs';
import { BarcodeEntryComponent } from './barcode-entry.component';
import { BarcodeLookup } from './barcode-lookup';

it('hears a scan in the box for the quantity, which keeps what was typed for the article before', () => {
  TestBed.configureTestingModule({ providers: [provideKit()] });
  // Nothing is laid out here.
  vi.spyOn(Element.prototype, 'getClientRects').mockReturnValue([{}] as unknown as DOMRectList);
  const fixture = TestBed.createComponent(BarcodeEntryComponent);
  const codes: string[] = [];
  // Notes the code and completes without a product, so the line stays as it was.
  const lookup = new BarcodeLookup((code) => (codes.push(code), EMPTY));
  const inputs = { business: new Business({}), lookup, scanned: () => {}, product: new Product({}), quantity: 1 };
  for (const [name, value] of Object.entries(inputs)) fixture.componentRef.setInput(name, value);
  const quantities: number[] = [];
  fixture.componentInstance.quantityChange.subscribe((quantity) => quantities.push(quantity));
  // The first detection runs ngOnInit, which starts listening for scans; the inputs must be set
  // before it.
  fixture.detectChanges();

  const box = document.querySelector<HTMLInputElement>('app-quantity-cell input')!;
  box.focus();
  box.value = '48';
  for (const key of ['9', '6', '3', '8', 'Enter']) {
    box.dispatchEvent(new KeyboardEvent('keydown', { key, bubbles: true, cancelable: true }));
    // A dispatched keydown types nothing, so the test appends the character itself. The box thus
    // grows from 48 to 489638, and Enter must split this into quantity 48 and code 9638.
    if (key !== 'Enter') box.value += key;
  }
  expect([quantities, codes]).toEqual([[48], ['9638']]);
});
