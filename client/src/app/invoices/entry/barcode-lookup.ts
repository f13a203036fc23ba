import { BarcodeTemplateCodec } from '@app/products/barcode/barcode-template-codec';
import type { Product } from '@core/models/product';
import { defer, map, Observable, of, shareReplay, tap } from 'rxjs';

/** A scanned product, with what its barcode carried besides. */
export interface Scan {
  product: Product;
  quantity?: number | null;
  price?: number | null;
  /** The scanned unit: "2" for the sub unit, any other text for the main one. */
  unit?: string;
}

type Find = (code: string) => Observable<Product>;

/**
 * Finds the products of scanned codes, for as long as an invoice is written. Each code is asked for once: scans that come
 * while the answer is on its way wait for it, and all of them count.
 */
export class BarcodeLookup {
  /** The business's templates of barcodes that carry a quantity or a price; they need `byCode`. */
  templates: string[] = [];
  /** The number of scans that wait for their product. */
  pending = 0;
  private waiting: (() => void)[] = [];
  private readonly barcodes = new Map<string, Observable<Product>>();
  private readonly codes = new Map<string, Observable<Product>>();

  constructor(
    private readonly byBarcode: Find,
    private readonly byCode?: Find,
  ) {}

  find(text: string): Observable<Scan> {
    const read = this.byCode && BarcodeTemplateCodec.parse(this.templates, text);
    const product = read
      ? this.once(this.codes, read.code, this.byCode)
      : this.once(this.barcodes, text, this.byBarcode);
    return defer(() => {
      this.pending++;
      return product.pipe(
        map((product) => ({ ...read, product })),
        tap({ error: () => (this.waiting = []), finalize: () => this.answered() }),
      );
    });
  }

  /** Forgets the products, for a new invoice: prices and stock may have changed. */
  forget(): void {
    this.barcodes.clear();
    this.codes.clear();
  }

  /** Whether something waits for the scans. */
  get isAwaited(): boolean {
    return this.waiting.length > 0;
  }

  /** Goes on when every scan has its product, and not at all when one of them is not found. */
  whenFound(goOn: () => void): void {
    if (this.pending) this.waiting.push(goOn);
    else goOn();
  }

  private answered(): void {
    if (--this.pending === 0) for (const goOn of this.waiting.splice(0)) goOn();
  }

  private once(known: Map<string, Observable<Product>>, code: string, find: Find): Observable<Product> {
    let answer = known.get(code);
    if (answer) return answer;
    // The answer is a plain stream: its failure is told once, not for each scan that waits.
    answer = new Observable<Product>((subscriber) => find(code).subscribe(subscriber)).pipe(
      tap({
        next: (product) => product.getBarcodes().forEach((barcode) => this.barcodes.set(barcode, of(product))),
        error: () => known.delete(code),
      }),
      shareReplay(1),
    );
    known.set(code, answer);
    return answer;
  }
}
