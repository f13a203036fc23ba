import { DOCUMENT, inject, Injectable, NgZone } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { translator } from '@common/localization/translator';
import { environment } from '@core/environment';
import { latinOf, rememberKeys } from '@core/scanned-keys';
import { SessionService } from '@core/session.service';
import { shell } from '@core/shell-bridge';
import { notifyWarning } from '@kit/layers/notify';
import { Observable, type Subscriber, take } from 'rxjs';

/** The milliseconds without a key after which a new code begins. */
export const pause = 200;
/**
 * The same where nothing but codes is typed: outside the fields, and in a box marked `data-codes`. There a code may
 * outlast a slow computer's drawing of the scan before it.
 */
const pauseAmongCodes = 1000;
/** The milliseconds for each key of a code that no hand keeps up. */
const scannerPace = 50;
/** The same for each single key of a long number, which a slow scanner types evenly and a hand never does. */
const evenPace = 100;
const shortestCode = 3;
const figureBoxes = 'lg-number-box, lg-date-box';

type TextField = HTMLInputElement | HTMLTextAreaElement;

/** A key of what may be a code. */
interface Stroke {
  key: string;
  /** What the key writes while the keyboard is set to English. */
  latin: string;
  /** The time of the key press: the page may have been busy since. */
  time: number;
  place: Element;
  /** Whether the key went into an ordinary field: there only a scanner's pace tells a code from a text. */
  isText: boolean;
  /** Takes the code out of the field that it has reached with this key. */
  takeOut?: () => void;
}

/** Gives codes from the phone's camera, or from a scanner that types them like a keyboard and ends each with Enter. */
@Injectable({ providedIn: 'root' })
export class BarcodeService {
  private readonly document = inject(DOCUMENT);
  private readonly zone = inject(NgZone);
  private readonly session = inject(SessionService);
  /** Whether each of those who listen is open, in the order in which they have begun. */
  private readonly pages: (() => boolean)[] = [];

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
   * window it tells that a scan doesn't count. Among several open ones the one that has begun last hears the scanner.
   */
  listenWhile(open: () => boolean, refusal: MessageKey = 'Scan-Not-Taken'): Observable<string> {
    return new Observable((subscriber) => {
      const { pages } = this;
      pages.push(open);
      subscriber.add(() => pages.splice(pages.indexOf(open), 1));
      const hears = () => open === (pages.findLast((isOpen) => isOpen()) ?? pages.at(-1));
      return this.startWeb(subscriber, open, refusal, hears);
    });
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

  private startWeb(
    subscriber: Subscriber<string>,
    open = () => true,
    refusal: MessageKey = 'Scan-Not-Taken',
    hears = open,
  ): () => void {
    /** The keys since the last pause. */
    let strokes: Stroke[] = [];

    const onKey = (event: KeyboardEvent) => {
      const { key, ctrlKey, altKey, repeat, timeStamp: time } = event;
      const latin = latinOf(event);
      // What was typed before Escape is given up, and begins no code.
      if (key === 'Escape') strokes = [];
      // With Shift, a key of the Persian keyboard may write a whole word.
      if (!/^(.|Enter)$/u.test(latin) || ctrlKey || altKey) return;
      if (!hears()) return void (strokes = []);
      const place = event.target as Element;
      const field = isTextField(place) ? place : null;
      const isOpen = open();
      // A scanner holds no key down. In another window a text may be meant to take the code, a figure or a day never is.
      if (repeat || (!isOpen && field && !field.closest(figureBoxes))) return void (strokes = []);

      const takesCodes = !!field?.closest('[data-codes]');
      const stroke: Stroke = { key, latin, time, place, isText: !!field && !takesCodes };
      const longestPause = [...strokes, stroke].some(({ isText }) => isText) ? pause : pauseAmongCodes;
      if (strokes.length && time - strokes.at(-1)!.time >= longestPause) strokes = [];
      if (key !== 'Enter') {
        // The field is noted now, while the key's character is not in it yet. The focus may move within a code.
        if (field && !strokes.some((other) => other.place === field)) {
          stroke.takeOut = takingOut(field, strokes.at(-1));
        }
        return void strokes.push(stroke);
      }

      const typed = strokes;
      strokes = [];
      // A box for codes takes by itself what was typed into it alone.
      const isOwn = takesCodes && typed.every((other) => other.place === field);
      if (!isOwn && !isScan([...typed, stroke])) return;
      const code = readCode(typed);
      if (isOwn) return;
      event.preventDefault();
      event.stopPropagation();
      for (const { takeOut } of typed) takeOut?.();
      this.zone.run(() => (isOpen ? subscriber.next(code) : notifyWarning(refusal, 6000)));
    };

    // The keys are heard before the buttons and lists, which would take the scanner's Enter for their own.
    this.zone.runOutsideAngular(() => this.document.addEventListener('keydown', onKey, true));
    return () => this.document.removeEventListener('keydown', onKey, true);
  }
}

/** Keeps codes out of the figures of a page that takes none. It is called in the component's injection context. */
export function refuseScans(): void {
  inject(BarcodeService)
    .listenWhile(() => false, 'Scan-Out-Of-Place')
    .pipe(takeUntilDestroyed())
    .subscribe();
}

const textOf = (strokes: Pick<Stroke, 'key'>[]) => strokes.map(({ key }) => key).join('');

/** Reads a code as it was typed, and remembers what its keys write in Latin letters. */
export function readCode(strokes: Pick<Stroke, 'key' | 'latin'>[]): string {
  const code = translator().convertDigits(textOf(strokes), true);
  rememberKeys(code, translator().convertDigits(strokes.map(({ latin }) => latin).join(''), true));
  return code;
}

/** Whether keys that end with Enter are a code, and not what somebody has typed into a field. */
export function isScan(strokes: Pick<Stroke, 'key' | 'time' | 'isText'>[]): boolean {
  const code = textOf(strokes.slice(0, -1));
  if (code.length < shortestCode) return false;
  if (!strokes.some(({ isText }) => isText)) return true;
  // Names and parted figures are typed, also by who is as quick as a scanner.
  if (!/^(?=.*\p{Nd})[^\s,%]*$/u.test(code)) return false;
  const gaps = strokes.slice(1).map(({ time }, before) => time - strokes[before].time);
  const isEven = /^\p{Nd}{8,}$/u.test(code) && gaps.every((gap) => gap < evenPace);
  return isEven || strokes.at(-1)!.time - strokes[0].time < scannerPace * code.length;
}

function isTextField(target: Element): target is TextField {
  if (target instanceof HTMLTextAreaElement) return true;
  return target instanceof HTMLInputElement && !['checkbox', 'radio', 'file', 'button'].includes(target.type);
}

/** Answers how to leave a field as it is now, once a code has been typed into it. */
function takingOut(field: TextField, before?: Stroke): () => void {
  // A cell of a grid has opened its editor for the character before, and closes it on Escape.
  if (before?.place.matches('td') && before.place.contains(field)) {
    return () => pressEscape(field);
  }
  const { selectionStart, selectionEnd, readOnly } = field;
  // The character before may have led here from a place where nothing is typed. It then stands in the field alone.
  const value = before && !isTextField(before.place) && field.value === before.key ? '' : field.value;
  // What is only read has taken nothing, and must not be made to believe that it has.
  if (readOnly) return () => {};
  return () => {
    field.value = value;
    // The field may have told of the scanned characters, so it must hear of the old text.
    field.dispatchEvent(new Event('input', { bubbles: true }));
    field.dispatchEvent(new Event('change', { bubbles: true }));
    // Figures and days are typed anew once they have been handed on.
    if (field.closest(figureBoxes)) field.select();
    else field.setSelectionRange(selectionStart, selectionEnd);
    // The characters may have opened a list, which would lie over what the scan opens.
    if (!value && field.ariaExpanded === 'true') pressEscape(field);
  };
}

function pressEscape(field: TextField): void {
  field.dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape', bubbles: true, cancelable: true }));
}
