import { BarcodeTemplateCodec } from '@app/products/barcode/barcode-template-codec';
import { madeText } from '@common/localization/message';
import { translator } from '@common/localization/translator';
import { askAgain } from '@core/ask-again';
import { isFresh } from '@core/fresh';
import { HttpFailure, HttpRequest, isUnanswered } from '@core/http-request';
import type { Product } from '@core/models/product';
import { afterSaves } from '@core/saving';
import { catchError, EMPTY, map, Observable, ReplaySubject, take, tap, throwError, timeout } from 'rxjs';
import { LostScans } from './lost-scans';

/** A scanned product, with what its barcode carried besides. */
export interface Scan {
  product: Product;
  quantity?: number | null;
  price?: number | null;
  /** The scanned unit: "2" for the sub unit, any other text for the main one. */
  unit?: string;
}

type Find = (code: string) => Observable<Product>;

/** The milliseconds for which somebody who writes a text waits for the answer whether it is a barcode. */
const patience = 2000;

const untold = (request: Observable<Product>) =>
  request instanceof HttpRequest ? request.toldBy((failure) => throwError(() => failure)) : request;

/**
 * Finds the products of scanned codes. Each code is asked for once, as long as its answer is fresh, and all of its scans
 * count.
 */
export class BarcodeLookup {
  /** The business's templates of barcodes that carry a quantity or a price; they need `byCode`. */
  templates: string[] = [];
  private known = new KnownProducts();
  private readonly lost = new LostScans();

  /** `byCode` tells nobody of a failure. */
  constructor(
    private readonly byBarcode: Find,
    private readonly byCode?: Find,
  ) {}

  /**
   * Finds a scan's product. It is asked for at once, but comes in its turn among the commands, and they wait for it:
   * what is scanned before F8 is saved, and what is scanned after F4 is on the next sale. Whoever asks whether a text
   * `mayBe` a barcode hears himself that it is none, and what is typed after it waits for that.
   */
  find(text: string, mayBe = false): Observable<Scan> {
    if (!isFresh(this.known.readAt)) this.forget();
    const read = this.byCode && BarcodeTemplateCodec.parse(this.templates, text);
    const byBarcode = mayBe ? (code: string) => untold(this.byBarcode(code)) : this.byBarcode;
    const plain = () => this.once(this.known.barcodes, text, byBarcode).pipe(map((product): Scan => ({ product })));
    const ask = () => {
      if (!read || this.known.barcodes.has(text)) return plain();
      // A plain barcode may be as long as a template, and look like one that carries something.
      const seekPlain = (failure: unknown) => (isUnanswered(failure) ? throwError(() => failure) : plain());
      return this.once(this.known.codes, read.code, this.byCode!).pipe(
        map((product): Scan => ({ ...read, product })),
        catchError(seekPlain),
      );
    };
    return new Observable((subscriber) => {
      const { known } = this;
      const asked = ask();
      const deliver = () =>
        // Another invoice may have begun since, with other prices and another stock.
        (known === this.known ? asked : ask()).pipe(
          take(1),
          mayBe ? timeout({ first: patience, with: () => throwError(() => new HttpFailure(0, '')) }) : tap(),
          tap(subscriber),
          tap({
            next: () => this.lost.found(text),
            error: (failure) => isUnanswered(failure) && this.lost.add(text),
          }),
          catchError(() => EMPTY),
        );
      // The focus stays where it is, so the next code is heard while this one's product is on its way.
      afterSaves(deliver, { leadsOn: mayBe });
    });
  }

  /** Forgets the products, for a new invoice: prices and stock may have changed. */
  forget(): void {
    this.known = new KnownProducts();
  }

  private once(known: Map<string, Observable<Product>>, code: string, find: Find): Observable<Product> {
    const earlier = known.get(code);
    if (earlier) return earlier;
    const { barcodes } = this.known;
    // Its failure is told once, not for each scan that waits.
    const answer = new ReplaySubject<Product>(1);
    known.set(code, answer);
    answer.subscribe({
      next: (product) => product.getBarcodes().forEach((barcode) => barcodes.set(barcode, answer)),
      error: () => known.delete(code),
    });
    // A lost scan is told by its code, so nobody needs to hear of the line as well.
    const drop = (failure: unknown) => {
      if (!isUnanswered(failure)) return throwError(() => withCode(failure, code));
      answer.error(failure);
      return EMPTY;
    };
    find(code).pipe(askAgain(), catchError(drop)).subscribe(answer);
    return answer;
  }
}

/** Names the code that isn't found: whoever scans one article after the other must know which to put aside. */
function withCode(failure: unknown, code: string): unknown {
  if (!(failure instanceof HttpFailure && failure.status === 404)) return failure;
  return new HttpFailure(404, `${translator().translate(madeText(failure.error))}\n\u2066${code}\u2069`);
}

/** The answers by barcode and by the code that a barcode carries. */
class KnownProducts {
  readonly readAt = Date.now();
  readonly barcodes = new Map<string, Observable<Product>>();
  readonly codes = new Map<string, Observable<Product>>();
}
