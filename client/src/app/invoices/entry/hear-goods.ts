import { ElementRef, inject } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { BarcodeService } from '@app/products/barcode/barcode.service';
import { isReachable } from '@core/closable-window';
import { UiHelperService } from '@core/ui-helper.service';
import type { BarcodeLookup, Scan } from './barcode-lookup';

/** A page whose lines take scanned goods. */
interface GoodsPage {
  /** Whether goods may be entered now. */
  takes: () => boolean;
  lookup: () => BarcodeLookup;
  /** Opens the barcode popup, which hears the next scans. */
  open: () => void;
  /** Puts a product on a line. */
  scanned: (scan: Scan) => void;
}

/**
 * Hears the scanner on a page wherever the focus is. What was scanned into a text stays there unless it is the barcode of a
 * product. On phones the popup would hide the lines, or open the camera. It is called in the component's constructor.
 */
export function hearGoods({ takes, lookup, open, scanned }: GoodsPage): void {
  const element: Element = inject(ElementRef).nativeElement;
  const mobile = inject(UiHelperService).isMobileVersion();
  inject(BarcodeService)
    .listenWhile({ isOpen: () => isReachable(element), takes })
    .pipe(takeUntilDestroyed())
    .subscribe(({ code, putBack }) => {
      const begin = () => mobile || open();
      if (!putBack) begin();
      const next = (scan: Scan) => {
        if (putBack) begin();
        scanned(scan);
      };
      lookup()
        .find(code, !!putBack)
        .subscribe({ next, error: () => putBack?.() });
    });
}
