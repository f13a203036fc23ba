import { notifyWarning } from '@kit/layers/notify';
import { environment } from './environment';
import { FileSaveHelper } from './file-save-helper';
import { runRequest } from './run-request';
import type { Observable } from 'rxjs';

/**
 * The ways to hand over a file: "print" opens a PDF with the print dialog over it, "pdf" saves it, "open" only shows
 * it.
 */
export type PrintTarget = 'print' | 'pdf' | 'open';

export interface Delivery {
  /** The way to hand over the file; without one it is saved, as spreadsheets are. */
  target?: PrintTarget;
  /** The name of the saved file, with its ending. */
  name?: string;
  loading?: (on: boolean) => void;
  /** Called after an answer, with or without a file; not after a failure. */
  done?: (delivered: boolean) => void;
}

/** The same file asked for again within this time, in milliseconds, is a double click, faster than its button is disabled. */
const repeatTime = 500;
let last = { file: '', time: 0 };

/** Asks for a PDF or a spreadsheet and hands it to the user, or says that there is nothing to print. */
export function deliver(request: Observable<Blob | null>, delivery: Delivery): void {
  const { target = 'pdf', name = 'print.pdf', loading = () => {}, done } = delivery;
  const asked = { file: `${target} ${name}`, time: performance.now() };
  const repeated = asked.file === last.file && asked.time - last.time < repeatTime;
  last = asked;
  if (repeated) return;
  runRequest(request, loading, (file) => {
    if (!file) notifyWarning('Nothing-To-Print');
    // The phone's shell has no second window, so the file is saved there: its viewer prints.
    else if (target === 'pdf' || environment.phoneShell || !show(file, target)) FileSaveHelper.save(file, name);
    done?.(!!file);
  });
}

let frame: HTMLIFrameElement | undefined;

/** Opens the file in a window, or prints it from a frame; false when the browser shows it nowhere. */
function show(file: Blob, target: 'print' | 'open'): boolean {
  const url = URL.createObjectURL(file);
  // The viewer's own Save reads the address again, so it must outlive the opening.
  setTimeout(() => URL.revokeObjectURL(url), 30 * 60_000);
  const opened = window.open(url);
  if (opened) {
    if (target === 'print') printOnceLoaded(opened);
    return true;
  }
  // A window that opens long after the click, as it would after a slow answer, is blocked. A frame needs no permission.
  if (target === 'open' || !navigator.pdfViewerEnabled) return false;
  frame?.remove();
  frame = Object.assign(document.createElement('iframe'), { src: url, inert: true });
  frame.style.cssText = 'position: fixed; width: 0; height: 0; border: 0';
  frame.onload = ({ target }) =>
    print((target as HTMLIFrameElement).contentWindow!) || FileSaveHelper.save(file, 'print.pdf');
  document.body.append(frame);
  return true;
}

/** The milliseconds that a viewer which can't be watched needs to draw the first page. */
const viewerTime = 2000;

/** Prints a window when its file is there: it begins with an empty page, and Firefox would print that. */
function printOnceLoaded(view: Window): void {
  const watch = setInterval(() => {
    let pause = 0;
    try {
      if (view.location.href === 'about:blank' || view.document.readyState !== 'complete') {
        if (view.closed) clearInterval(watch);
        return;
      }
    } catch {
      pause = viewerTime; // The file is there, in a viewer that the browser keeps from the page.
    }
    clearInterval(watch);
    setTimeout(() => print(view), pause);
  }, 100);
}

function print(view: Window): boolean {
  try {
    view.print();
    return true;
  } catch {
    return false; // Some browsers keep their viewer from the page; it has a print button of its own.
  }
}
