import { madeText } from '@common/localization/message';
import { translator } from '@common/localization/translator';
import type { Contact } from '@core/models/contact';
import { MasterData } from '@core/models/model';
import { notifyWarning } from '@kit/layers/notify';

type Named = MasterData & { active?: boolean; name?: string; displayName: string };
const nameOf = ({ name, displayName }: Named) => name ?? displayName;

/** Names what a copy and its rows bring, be it people, goods or a bank, although no select offers it any more. */
export function warnOfInactive(copy: object): void {
  const members = Object.values(copy).flatMap((member) =>
    Array.isArray(member) ? member.flatMap((row) => Object.values(row ?? {})) : member,
  );
  const names = members.flatMap((one) =>
    one instanceof MasterData && one.id && !((one as Named).active ?? true) ? nameOf(one as Named) : [],
  );
  warnOfCopied('Copy-Brings-Inactive', names);
}

/** The same for employees who are marked as such no more, though they may still have an account. */
export function warnOfFormerEmployees(contacts: (Contact | null)[]): void {
  const former = contacts.flatMap((contact) => (contact?.active && !contact.isEmployee ? contact.displayName : []));
  warnOfCopied('Copy-Brings-Former-Employees', former);
}

function warnOfCopied(text: MessageKey, all: string[]): void {
  const names = [...new Set(all)];
  if (names.length) notifyWarning(madeText(translator().translate(text, translator().listed(names))), 8000);
}
