import { type MadeText, madeText } from '../../common/localization/message';
import { marksOfQuestion } from '../../common/question-marks';
import type { Language } from '../http/calls';
import { Refusal, refuse } from '../http/refusal';
import { translators } from '../texts';

/** A text that the server itself puts together, in the user's language; an unknown key stands for itself. */
export function textOf(language: Language, key: Message, ...values: (string | number)[]): MadeText {
  return madeText(translators[language].translate(key, ...values));
}

/**
 * Puts a question to the user before something is done, if the request says `asksFirst`. After a "Yes" it comes again
 * and names the question there, a body by its text and an address by its mark, so that another one is still asked.
 */
export function askFirst(request: unknown, findQuestion: () => string | 0 | undefined): void {
  const { asksFirst } = request as { asksFirst?: unknown };
  const question = asksFirst ? findQuestion() : 0;
  if (!question) return;
  const marks = typeof asksFirst === 'string' ? asksFirst.split('-') : [];
  const isAnswered = marksOfQuestion(question).every((mark) => marks.includes(mark));
  if (!isAnswered && !(Array.isArray(asksFirst) && asksFirst.includes(question))) ask(question);
}

/** Tells of what a request asks in vain, and does the rest after a "Yes". Whoever can't be asked is refused. */
export function askOfRest(request: object, text: MadeText | false): void {
  refuse(!(request as { asksFirst?: unknown }).asksFirst && text);
  askFirst(request, () => text || undefined);
}

/** Refuses what is done with a question, if there is one. */
export const ask = (question: string | 0 | undefined): void => refuse(!!question && madeText(`Asks-First-${question}`));

/** The question in a refusal; undefined where it asks none. */
export const questionIn = (text: string): string | undefined => /^Asks-First-(.*)$/s.exec(text)?.[1];

/** A refusal that names a field: "Display name is required." in the user's language. */
export function fieldFault(
  language: Language,
  key: MessageKey & `Validation-${string}`,
  label: Message,
  ...values: (string | number)[]
): Refusal {
  return new Refusal(textOf(language, key, textOf(language, label), ...values));
}
