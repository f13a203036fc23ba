import { madeText } from '@common/localization/message';
import { overruling } from '@common/overruled';
import type { MessageBoxService } from '@kit/layers/message-box.service';
import { Observable } from 'rxjs';
import { Declined, HttpFailure } from './http-request';
import type { Message } from './http-send';

/**
 * The server's refusals of what the user may want all the same, for somebody else was quicker or the books speak against
 * it. Each has its text, with a name or a whole sentence in it, and the part of the request that calls for it.
 */
const refusals = [
  [/^(Saved-Meanwhile)-(.*)$/s, 'stateMark'],
  [/^(Figures-Saved-Meanwhile)-(.*)\n(.*)$/s, 'stateMark'],
  [/^(Approved-Meanwhile)-(.*)$/s, 'stateMark'],
  [/^(Approved-Before)$/, 'stateMark'],
  [/^((?:Invoice|Installment)-Paid-Meanwhile)$/, 'openAmount'],
  [/^(Invoice-Delivered-Meanwhile)$/, 'openQuantity'],
  [/^(Invoice-Returned-Meanwhile)$/, 'openReturns'],
  [/^(Changed-Since)-(.*)$/s, 'lastEntry'],
  [/^(Done-Before)$/, 'lostMarks'],
  [/^(Saved-Before)-(.*)$/s, 'lostMarks'],
  [/^(Asks-First)-(.*)$/s, 'asksFirst'],
] as const;

const says = (text: RegExp) => (failure: unknown) => failure instanceof HttpFailure && text.test(failure.error);

/** Whether the user is asked about what was done under a mark: with a "Yes" the same is wanted once more. */
export const asksOfDone = says(/^(Done-Before$|Changed-Since-)/);

/** Whether the user is told of a stored record, which somebody may have saved meanwhile: it was not lost. */
export const asksOfStored = says(/^(((Figures-)?Saved|Approved)-Meanwhile-|(Approved-Before|Saved-In-Other-Year)$)/);

/** Whether the user is asked about other records of the kind, whose saves had no answer. */
export const asksOfUnheard = says(/^Saved-Before-/);

/**
 * The same request without that part, wherever the record stands in its body, or the message itself has it; null for any
 * other failure. The mark of a state stays, for what nobody has typed is to stay as others have made it. Questions of the
 * server are answered one by one: the request goes on asking, and names those that need no second answer.
 */
export function withoutState(message: Message, failure: unknown): Message | null {
  const refused = failure instanceof HttpFailure && refusals.find(([text]) => text.test(failure.error));
  if (!refused) return null;
  const [text, part] = refused;
  const agreed = (before: unknown): string[] | undefined =>
    part === 'asksFirst'
      ? [before, text.exec(failure.error)![2]].flat().filter((one) => typeof one === 'string')
      : undefined;
  const answered = (value: unknown) =>
    part === 'stateMark' && typeof value === 'string' ? overruling(value) : agreed(value);
  const changed = (json: string) =>
    JSON.stringify(JSON.parse(json, (name, value) => (name === part ? answered(value) : value)));
  // A form with a file has no such parts.
  const body = typeof message.body === 'string' ? changed(message.body) : message.body;
  return { ...message, body, [part]: message.asksFirst && agreed(message.asksFirst) };
}

/** Says what has happened, and asks whether to save all the same. A "No" is an error that nobody needs to be told of. */
export function askMeanwhile(messageBox: MessageBoxService, { error }: HttpFailure): Observable<true> {
  const [, key, name, ...figures] = refusals.map(([text]) => text.exec(error)).find(Boolean)!;
  // A sentence that asks by itself needs no further question.
  const asksItself = key === 'Asks-First' && /[?؟]$/.test(name);
  return new Observable((asked) => {
    messageBox.show({
      title: 'Warning',
      text: name === '' ? 'Changed-Meanwhile' : madeText(asksItself ? name : key),
      textParams: [name, ...figures],
      type: 2,
      onYes: () => (asked.next(true), asked.complete()),
      onClose: () => asked.error(new Declined()),
    });
  });
}
