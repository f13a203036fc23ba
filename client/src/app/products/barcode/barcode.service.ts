import { DestroyRef, DOCUMENT, inject, Injectable, NgZone } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { translator } from '@common/localization/translator';
import { environment } from '@core/environment';
import { afterSaves } from '@core/saving';
import { latinOf, rememberKeys } from '@core/scanned-keys';
import { SessionService } from '@core/session.service';
import { shell } from '@core/shell-bridge';
import { press } from '@kit/editors/early-keys';
import { clearWarning, notifyWarning } from '@kit/layers/notify';
import { map, Observable, type Subscriber, take } from 'rxjs';

/** The milliseconds without a key after which a new code begins. */
export const pause = 200;
/**
 * The same where nothing but codes is typed: outside the fields, and in a box marked `data-codes`. There a code may
 * outlast a slow computer's drawing of the scan before it.
 */
const pauseAmongCodes = 1000;
/** The milliseconds for each key of a code that no hand keeps up. */
const scannerPace = 50;
/** The same for a few keys, over which practised fingers roll. */
const paceOfFew = 35;
const few = 5;
/** The same for each single key of a long number, which a slow scanner types evenly and a hand never does. */
const evenPace = 100;
/** The milliseconds within which one key writes two or three zeros. */
const moment = 25;
const shortestCode = 3;
/** What is no barcode on a page without goods, however quickly it is typed. */
const shortFigure = /^[1-9]\d{0,6}$/;
const keypad = 'app-numeric-keyboard';
const figureBoxes = `lg-number-box, lg-date-box, ${keypad}`;

/** What a box for figures tells of a code's letters and signs, though nobody has typed them there. */
const untrue = ['Typed-Is-No-Number', 'Minus-Is-Left-Out'] as const;

const menus = '[role=menu], [role=dialog]:not([aria-modal])';

type TextField = HTMLInputElement | HTMLTextAreaElement;

/** A key of what may be a code. */
interface Stroke {
  event: KeyboardEvent;
  key: string;
  /** What the key writes while the keyboard is set to English. */
  latin: string;
  /** The time of the key press: the page may have been busy since. */
  time: number;
  place: Element;
  /** Whether the key went into an ordinary field: there only a scanner's pace tells a code from a text. */
  isText: boolean;
  /** Whether that field is for a figure or a day. */
  isFigure: boolean;
  /** Takes the code out of the field that it has reached with this key. */
  takeOut?: () => void;
}

/** A page or popup that has a use for scanned codes. */
interface Listener {
  /** Whether nothing lies above it. */
  isOpen: () => boolean;
  /** Whether it takes a code. One that was scanned into a text may be meant to stay there. */
  takes?: (code: string, isText: boolean) => boolean;
}

export interface ScannedCode {
  code: string;
  /** Types the code again where it was taken out of a text, for a page that has no use for it after all. */
  putBack: (() => void) | null;
}

/**
 * Gives codes from the phone's camera, or from a scanner that types them like a keyboard and ends each with Enter. Such a code
 * never becomes a figure or a day, on whatever page.
 */
@Injectable({ providedIn: 'root' })
export class BarcodeService {
  private readonly document = inject(DOCUMENT);
  private readonly zone = inject(NgZone);
  private readonly session = inject(SessionService);
  /** Those who listen, in the order in which they have begun. */
  private readonly listeners: (Listener & { subscriber: Subscriber<ScannedCode> })[] = [];
  /** The keys since the last pause. */
  private strokes: Stroke[] = [];
  private isPuttingBack = false;

  constructor() {
    const hear = (event: KeyboardEvent) => this.hearKey(event);
    // The keys are heard before the buttons and lists, which would take the scanner's Enter for their own.
    this.zone.runOutsideAngular(() => this.document.addEventListener('keydown', hear, true));
    inject(DestroyRef).onDestroy(() => this.document.removeEventListener('keydown', hear, true));
  }

  /** Gives codes as long as somebody listens; the camera gives one for each subscription. */
  listen(): Observable<string> {
    if (!environment.phoneShell) return this.listenWhile({ isOpen: () => true }).pipe(map(({ code }) => code));
    return new Observable((subscriber) => this.startCamera(subscriber));
  }

  /** Gives one code, or none. While the camera is open, the back button closes it and not the page. */
  scanOnce(): Observable<string> {
    return new Observable<string>((subscriber) => {
      const camera = { close: () => (subscriber.complete(), true) };
      this.session.registerWindow(camera);
      subscriber.add(() => this.session.unRegisterWindow(camera));
      if (!environment.phoneShell) return this.listen().subscribe(subscriber);
      return this.startCamera(subscriber, () => subscriber.complete());
    }).pipe(take(1));
  }

  /**
   * Gives the codes of a scanner wherever the focus is. Among several who would take a code, the one that has begun last
   * gets it.
   */
  listenWhile(listener: Listener): Observable<ScannedCode> {
    return new Observable((subscriber) => {
      const { listeners } = this;
      const entry = { ...listener, subscriber };
      listeners.push(entry);
      return () => listeners.splice(listeners.indexOf(entry), 1);
    });
  }

  private startCamera(subscriber: Subscriber<string>, cancelled = () => {}): () => void {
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

  private hearKey(event: KeyboardEvent): void {
    if (this.isPuttingBack) return;
    const { key, ctrlKey, altKey, repeat, timeStamp: time } = event;
    const latin = latinOf(event);
    // What was typed before Escape is given up, and begins no code. Nor does a scanner hold a key down.
    if (key === 'Escape' || repeat) this.strokes = [];
    // With Shift, a key of the Persian keyboard may write a whole word.
    if (!/^(.|Enter)$/u.test(latin) || ctrlKey || altKey || repeat) return;
    // The keypad on phones hears the keys without having the focus.
    const place = this.document.querySelector(keypad) ?? (event.target as Element);
    const field = isTextField(place) ? place : null;
    const isFigure = !!place.closest(figureBoxes);
    const takesCodes = !!field?.closest('[data-codes]');
    const isText = isFigure || (!!field && !takesCodes);
    const stroke: Stroke = { event, key, latin, time, place, isText, isFigure };
    const longestPause = [...this.strokes, stroke].some(({ isText }) => isText) ? pause : pauseAmongCodes;
    if (this.strokes.length && time - this.strokes.at(-1)!.time >= longestPause) this.strokes = [];
    if (key !== 'Enter') {
      // The field is noted now, while the key's character is not in it yet. The focus may move within a code.
      if (!this.strokes.some((other) => other.place === place)) stroke.takeOut = takingOut(place, this.strokes.at(-1));
      return void this.strokes.push(stroke);
    }

    const typed = this.strokes;
    this.strokes = [];
    // A box for codes takes by itself what was typed into it alone.
    const isOwn = takesCodes && typed.every((other) => other.place === field);
    if (!isOwn && !isScan([...typed, stroke])) return;
    const code = readCode(typed);
    if (!isOwn) this.take(code, [...typed, stroke]);
  }

  /** Gives a scanned code to whoever takes it. Where nobody does, it stays in a text, and is kept out of a figure. */
  private take(code: string, strokes: Stroke[]): void {
    const isFigure = strokes.some((stroke) => stroke.isFigure);
    const isText = !isFigure && strokes.some(({ place }) => isTextField(place) && !place.readOnly);
    const takers = this.listeners.filter(({ takes }) => !takes || takes(code, isText));
    const taker = takers.findLast(({ isOpen }) => isOpen());
    const isAmongGoods = this.listeners.length > 0;
    const mayStay = isText || (!isAmongGoods && (!isFigure || shortFigure.test(code)));
    // Where a window covers those who would take it, nothing is chosen by it, but a text may be meant to have it.
    const isChoice = takers.length > 0 && strokes.some(({ place }) => place.matches('[role=combobox]'));
    if (!taker && mayStay && !isChoice) return;
    const enter = strokes.at(-1)!.event;
    enter.preventDefault();
    enter.stopPropagation();
    for (const { takeOut } of strokes) takeOut?.();
    // A box for figures has told of each letter that it takes none.
    if (isFigure) untrue.forEach(clearWarning);
    const putBack = isText ? () => this.putBack(strokes) : null;
    this.zone.run(() => {
      if (!taker) return notifyWarning(takers.length ? 'Scan-Not-Taken' : 'Scan-Out-Of-Place', 6000);
      taker.subscriber.next({ code, putBack });
    });
  }

  /** Presses the keys of a code again. It comes ahead of what has been typed since. */
  private putBack(strokes: Stroke[]): void {
    const type = () => {
      this.isPuttingBack = true;
      for (const { event } of strokes) press(event);
      this.isPuttingBack = false;
    };
    afterSaves(type, { following: true });
  }
}

/**
 * Tells of every scan that no barcode belongs here: on a page about goods that takes none, a short figure may be a code as
 * well. It is called in the component's injection context.
 */
export function refuseScans(): void {
  inject(BarcodeService)
    .listenWhile({ isOpen: () => true, takes: () => false })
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
export function isScan(strokes: (Pick<Stroke, 'key' | 'time' | 'isText'> & Partial<Stroke>)[]): boolean {
  const code = textOf(strokes.slice(0, -1));
  if (code.length < shortestCode) return false;
  if (!strokes.some(({ isText }) => isText)) return true;
  // Names, days and parted figures are typed, also by who is as quick as a scanner. No letter is part of a figure.
  const isFigure = strokes.some((stroke) => stroke.isFigure);
  if (!(isFigure ? /\p{L}|^[\p{Nd}-]*$/u : /^(?=.*\p{Nd})[^\s,%]*$/u).test(code)) return false;
  // A key for several zeros is one key, however quickly they follow one another.
  const isOneKey = (gap: number, place: number) => gap < moment && strokes[place].key === strokes[place + 1].key;
  const gaps = strokes.slice(1).map(({ time }, before) => time - strokes[before].time);
  const ofKeys = gaps.filter((gap, place) => !isOneKey(gap, place));
  const isEven = /^\p{Nd}+$/u.test(code) && ofKeys.length >= 8 && ofKeys.every((gap) => gap < evenPace);
  const pace = ofKeys.length > few ? scannerPace : paceOfFew;
  return isEven || ofKeys.reduce((sum, gap) => sum + gap, 0) < pace * ofKeys.length;
}

function isTextField(target: Element): target is TextField {
  if (target instanceof HTMLTextAreaElement) return true;
  return target instanceof HTMLInputElement && !['checkbox', 'radio', 'file', 'button'].includes(target.type);
}

/** Answers how to leave a place as it is now, once a code has been typed there. */
function takingOut(field: Element, before?: Stroke): () => void {
  if (!isTextField(field)) {
    // An open menu would lie over what the scan opens.
    if (field.closest(menus)) return () => pressEscape(field);
    return () => field.dispatchEvent(new Event('scanned')); // The keypad hears that.
  }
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

function pressEscape(place: Element): void {
  place.dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape', keyCode: 27, bubbles: true, cancelable: true }));
}
