import { DOCUMENT, inject, Injectable, NgZone } from '@angular/core';
import { translator } from '@common/localization/translator';
import { environment } from '@core/environment';
import { SessionService } from '@core/session.service';
import { shell } from '@core/shell-bridge';
import { notifyWarning } from '@kit/layers/notify';
import { Observable, type Subscriber, take } from 'rxjs';

/** The milliseconds between two keys that only a scanner keeps up. */
const burstGap = 200;
/**
 * The same where nothing but codes is typed: outside the fields, and in a box marked `data-codes`. There a code may
 * outlast a slow computer's drawing of the scan before it.
 */
const burstGapOfCodes = 1000;
/** The milliseconds for each key of a code that no hand keeps up. */
const scannerPace = 50;
/** The same for each single key of a long number, which a slow scanner types evenly and a hand never does. */
const evenPace = 100;
const deliveryDelay = 100;
const shortestCode = 3;

type TextField = HTMLInputElement | HTMLTextAreaElement;

/** Gives codes from the phone's camera, or from a scanner that types them like a keyboard and ends each with Enter. */
@Injectable({ providedIn: 'root' })
export class BarcodeService {
  private readonly document = inject(DOCUMENT);
  private readonly zone = inject(NgZone);
  private readonly session = inject(SessionService);

  /** Gives codes as long as somebody listens; the camera gives one for each subscription. */
  listen(): Observable<string> {
    return new Observable((subscriber) =>
      environment.phoneShell ? this.startMobile(subscriber) : this.startWeb(subscriber),
    );
  }

  /** Gives one code, or none. While the camera is open, the back button closes it and not the page. */
  scanOnce(): Observable<string> {
    return new Observable<string>((subscriber) => {
      const camera = { close: () => (subscriber.complete(), true) };
      this.session.registerWindow(camera);
      subscriber.add(() => this.session.unRegisterWindow(camera));
      if (!environment.phoneShell) return this.startWeb(subscriber);
      return this.startMobile(subscriber, () => subscriber.complete());
    }).pipe(take(1));
  }

  /**
   * Gives the codes of a scanner wherever the focus is, while the page says that it is `open`. Under a question or another
   * window it tells that a scan doesn't count.
   */
  listenWhile(open: () => boolean): Observable<string> {
    return new Observable((subscriber) => this.startWeb(subscriber, open));
  }

  /** Whether a key is Backspace, Tab, Escape, Delete, a function key or one that moves the caret. */
  isControlKey(code: number): boolean {
    return [8, 9, 27, 46].includes(code) || (code >= 33 && code <= 40) || (code >= 112 && code <= 123);
  }

  private startMobile(subscriber: Subscriber<string>, cancelled = () => {}): () => void {
    let scanning = true;
    void shell()
      .scanBarcode()
      .catch(() => null) // A camera that fails counts as one that was closed.
      .then((code) => {
        scanning = false;
        if (code) this.zone.run(() => subscriber.next(code));
        else cancelled();
      });
    return () => scanning && shell().stopScan();
  }

  private startWeb(subscriber: Subscriber<string>, open?: () => boolean): () => void {
    let firstKey = 0;
    let lastKey = 0;
    let longestGap = 0;
    let buffer = '';
    /** Whether a character of the code went into an ordinary field: there only a scanner's pace tells it from a text. */
    let isInText = false;
    /** The fields that the code has reached, with what gives them back their texts and selections of before. */
    let before = new Map<TextField, () => void>();

    const complete = (event: KeyboardEvent, isOpen: boolean) => {
      event.preventDefault();
      event.stopPropagation();
      const code = latin(buffer);
      // A cell of a grid has opened its editor for the first character, so Escape closes that.
      if (isTextField(event.target) && !before.has(event.target)) event.target.dispatchEvent(escape());
      before.forEach((restore) => restore());
      buffer = '';
      const deliver = () =>
        this.zone.run(() => (isOpen ? subscriber.next(code) : notifyWarning('Scan-Not-Taken', 6000)));
      // The page hears the scanner's Enter ahead of the fields.
      if (open) deliver();
      else setTimeout(deliver, deliveryDelay);
    };

    const onKey = (event: KeyboardEvent) => {
      const { key, ctrlKey, altKey, repeat, target } = event;
      if (this.isControlKey(event.keyCode || event.charCode) || ctrlKey || altKey || key === 'Shift') return;
      // The time is that of the key press: the page may have been busy since.
      const now = event.timeStamp;
      const inField = isTextField(target);
      const isOpen = !open || open();
      // A scanner holds no key down. A text of another window may be meant to take the code, an amount or a day never is.
      if (repeat || (!isOpen && inField && !isFigure(target))) return void (buffer = '');
      const takesCodes = !inField || !!target.closest('[data-codes]');
      const gap = now - lastKey;
      const inTime = gap < (open && takesCodes && !isInText ? burstGapOfCodes : burstGap);
      longestGap = Math.max(longestGap, gap);
      if (key === 'Enter') {
        const isEven = /^\p{Nd}{8,}$/u.test(buffer) && longestGap < evenPace;
        const isScan = (!inField && !isInText) || isEven || now - firstKey < scannerPace * buffer.length;
        if (inTime && isScan && buffer.length >= shortestCode) return complete(event, isOpen);
        buffer = '';
      } else {
        if (!inTime || !buffer) [buffer, firstKey, longestGap, before, isInText] = ['', now, 0, new Map(), false];
        isInText ||= !takesCodes;
        // The text is noted now, while the key's character is not in the field yet. The focus may move within a code.
        const isOpened = inField && buffer && latin(target.value) === latin(buffer);
        if (inField && !isOpened && !before.has(target)) before.set(target, restorer(target));
        buffer += key;
      }
      lastKey = now;
    };

    // An open page hears the keys before the buttons and lists, which would take the scanner's Enter for their own.
    const first = !!open;
    this.zone.runOutsideAngular(() => this.document.addEventListener('keydown', onKey, first));
    return () => this.document.removeEventListener('keydown', onKey, first);
  }
}

const latin = (text: string) => translator().convertDigits(text, true);
const escape = () => new KeyboardEvent('keydown', { key: 'Escape', bubbles: true, cancelable: true });

function isTextField(target: EventTarget | null): target is TextField {
  if (target instanceof HTMLTextAreaElement) return true;
  return target instanceof HTMLInputElement && !['checkbox', 'radio', 'file', 'button'].includes(target.type);
}

const isFigure = ({ inputMode }: TextField) => ['numeric', 'decimal'].includes(inputMode);

/**
 * Gives a field its text back. It has already taken the scanned characters for its value, on the scanner's Enter, so it
 * must hear of the old text. What was selected is so again: the next key replaces it. A field that is only read has taken
 * nothing, and must not be made to believe that it has.
 */
function restorer(field: TextField): () => void {
  const { value, selectionStart, selectionEnd, readOnly } = field;
  if (readOnly) return () => {};
  return () => {
    field.value = value;
    field.dispatchEvent(new Event('input', { bubbles: true }));
    field.dispatchEvent(new Event('change', { bubbles: true }));
    field.setSelectionRange(selectionStart, selectionEnd);
  };
}
