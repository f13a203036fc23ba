import type { Member, OpenContext } from '../../http/calls';
import { findMember } from '../../http/context';
import type { FileAnswer } from '../../http/file-answer';
import { html, pageAnswer } from '../../http/html';
import { textOf } from '../../records/faults';

// What a member begins at an outside party, such as a bank, he or she allows there on a page without signing in here.

/** An attempt as long as who began it may still do so; null for one that is over. Nobody takes it along out of a business. */
export function stillAllowed<A extends { businessKey: string; userId: number }>(
  { accounts }: OpenContext,
  attempt: A | undefined,
  may: (member: Member) => boolean,
): A | null {
  const member = attempt && findMember(accounts, attempt.userId, attempt.businessKey);
  return member && may(member) ? attempt : null;
}

/** The outside party's page for an attempt that is over. */
export function tellOfEnd({ reply, language }: OpenContext, party: MessageKey): FileAnswer {
  reply.code(404);
  return pageAnswer(language, textOf(language, party), html`<main><p>${textOf(language, 'Invalid-Key')}</p></main>`);
}
