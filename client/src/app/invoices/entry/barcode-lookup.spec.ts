import { HttpFailure } from '@core/http-request';
import type { Product } from '@core/models/product';
import { of, Subject } from 'rxjs';
import { tea } from '../testing';
import { BarcodeLookup, type Scan } from './barcode-lookup';

it('asks once for a code, counts every scan that waits, and asks again after a failure', () => {
  const asked: Subject<Product>[] = [];
  const lookup = new BarcodeLookup(() => asked[asked.push(new Subject()) - 1]);
  const scans: Scan[] = [];
  const scan = (code: string) => lookup.find(code).subscribe((found) => scans.push(found));
  scan('456');
  asked[0].error(new HttpFailure(0, ''));
  ['456', '456'].forEach(scan);
  asked[1].next(tea);
  scan('0123');
  expect([asked.length, scans.length]).toEqual([2, 3]);
});

it('reads the quantity of a barcode by its template, and finds the product by its code', () => {
  const byCode = vi.fn(() => of(tea));
  const lookup = Object.assign(new BarcodeLookup(() => new Subject(), byCode), { templates: ['CCCQq'] });
  const found = vi.fn();
  lookup.find('01225').subscribe(found);
  expect(byCode).toHaveBeenCalledWith('012');
  expect(found).toHaveBeenCalledWith(expect.objectContaining({ product: tea, quantity: 2.5 }));
});
