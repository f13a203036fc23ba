import { madeText } from '@common/localization/message';
import type { MessageBoxService } from '@kit/layers/message-box.service';
import { Observable } from 'rxjs';
import { HttpFailure } from './http-request';

/**
 * The server's refusals of a save that the user may want all the same, for somebody else was quicker. Each has its
 * text, with a name in it, and the part of the request that calls for it.
 */
const refusals = [
  [/^(Saved-Meanwhile)-(.*)$/s, 'stateMark'],
  [/^(Invoice-Paid-Meanwhile)$/, 'openAmount'],
  [/^(Invoice-Delivered-Meanwhile)$/, 'openQuantity'],
  [/^(Counted-Without-Receipts|Moved-Since-Count-Began)-(.*)$/s, 'asksFirst'],
] as const;

/** The body of the same request without that part, wherever the record stands in it; null for any other failure. */
export function withoutState(body: string, failure: unknown): string | null {
  const refused = failure instanceof HttpFailure && refusals.find(([text]) => text.test(failure.error));
  return refused ? JSON.stringify(JSON.parse(body, (name, value) => (name === refused[1] ? undefined : value))) : null;
}

/** Says what has happened, and asks whether to save all the same. A "No" is an error that nobody needs to be told of. */
export function askMeanwhile(messageBox: MessageBoxService, { error }: HttpFailure): Observable<true> {
  const [, key, name] = refusals.map(([text]) => text.exec(error)).find(Boolean)!;
  return new Observable((asked) => {
    messageBox.show({
      title: 'Warning',
      text: name === '' ? 'Changed-Meanwhile' : madeText(key),
      textParams: [name],
      type: 2,
      onYes: () => (asked.next(true), asked.complete()),
      onClose: () => asked.error(new Error('Not saved')),
    });
  });
}
