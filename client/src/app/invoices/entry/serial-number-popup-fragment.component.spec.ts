/*
 * Checks that the popup lets the user choose which of a line's own serial numbers to keep when
 * there are too many.
 */
import { TestBed } from '@angular/core/testing';
import { provideRouter } from '@angular/router';
import { Product } from '@core/models/product';
import { provideKit } from '@kit/provide-kit';
import { SerialNumberPopupFragmentComponent } from './serial-number-popup-fragment.component';

it('offers the numbers of goods that come back, where the line has more of them than pieces', async () => {
  TestBed.configureTestingModule({ providers: [provideRouter([]), provideKit()] });
  const fixture = TestBed.createComponent(SerialNumberPopupFragmentComponent);
  const line = { product: new Product({ id: 1, name: 'Phone' }), serialNumbers: ['A1', 'A2'] };
  fixture.componentRef.setInput('invoiceItem', line);
  // Two numbers for one piece are too many, so both start unticked instead of being kept.
  fixture.componentRef.setInput('pieces', 1);
  fixture.autoDetectChanges();
  await fixture.whenStable();
  const boxes = document.querySelectorAll<HTMLInputElement>('lg-check-box input');
  expect([...boxes].map(({ checked }) => checked)).toEqual([false, false]);
  boxes[1].click();
  fixture.componentInstance['ok']();
  // Confirming writes the ticked numbers into the same line object, so A1 is gone.
  expect(line.serialNumbers).toEqual(['A2']);
});
