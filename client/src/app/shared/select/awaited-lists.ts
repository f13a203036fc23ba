import { madeText } from '@common/localization/message';
import { translator } from '@common/localization/translator';
import { afterSaves, forgetSteps } from '@core/saving';
import { notifyError } from '@kit/layers/notify';
import { BehaviorSubject, filter, first, interval, merge, Subscription, take, tap, timer } from 'rxjs';

/** A list that is on its way, and from which a form takes a default. */
interface AwaitedList {
  name: Message;
  /** The select that shows the list. */
  element: Element;
  /** Asks for the list again, if it was lost and doesn't come by itself. */
  ask?(): void;
}

/** The milliseconds between two tries to get what was lost, and the tries after which no save waits any longer. */
const pause = 1000;
const mostTries = 6;

const awaited = new BehaviorSubject<AwaitedList[]>([]);
const forget = (lists: AwaitedList[]) => awaited.next(awaited.value.filter((one) => !lists.includes(one)));

/** Lets `withDefaults` wait for a list, until it has come and this is unsubscribed. One that was lost is asked for again. */
export function awaitList(list: AwaitedList): Subscription {
  awaited.next([...awaited.value, list]);
  const waiting = new Subscription(() => forget([list]));
  waiting.add(timer(pause).subscribe(() => list.ask?.()));
  return waiting;
}

/** The form whose save waits for lists, if one does. */
let heldUp: Element | undefined;

/** Whether a save waits for lists whose form holds the element: to the user it runs already. */
export const waitsForLists = (element: Element) => !!heldUp?.contains(element);

/**
 * Saves a form once its defaults are there: one that comes later would be missing in the record. Who waits in vain is told
 * of it, and may save without them.
 */
export function withDefaults(save: () => unknown, form: Element = document.body): void {
  const missing = () => awaited.value.filter(({ element }) => form.contains(element));
  if (!missing().length) return void save();
  const come = awaited.pipe(filter(() => !missing().length));
  const tries = interval(pause).pipe(
    take(mostTries),
    tap(() => missing().forEach((list) => list.ask?.())),
    filter((turn) => turn === mostTries - 1),
  );
  const goOn = () => {
    heldUp = undefined;
    const lists = missing();
    if (!lists.length) return afterSaves(() => void save(), { following: true });
    forget(lists);
    forgetSteps();
    const names = new Set(lists.map(({ name }) => translator().translate(name)));
    notifyError(madeText(translator().translate('Defaults-Missing', translator().listed([...names]))), 20_000);
  };
  const wait = () => {
    heldUp = form;
    return merge(come, tries).pipe(first(), tap(goOn));
  };
  afterSaves(wait, { following: true });
}
