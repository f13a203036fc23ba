import { madeText } from '@common/localization/message';
import { translator } from '@common/localization/translator';
import type { Contact } from '@core/models/contact';
import { MasterData } from '@core/models/model';
import { notifyWarning } from '@kit/layers/notify';

type Named = MasterData & { active?: boolean; closed?: boolean; name?: string; displayName: string };
const nameOf = ({ name, displayName }: Named) => name ?? displayName;

/** What a copy and its rows name, be it people, goods or a bank, with the part that names it and the member's name. */
function linksIn(copy: object): { part: object; member: string; link: Named }[] {
  const rows = Object.values(copy).flatMap((member) => (Array.isArray(member) ? member : []));
  return [copy, ...rows].flatMap((part: object) =>
    Object.entries(part ?? {}).flatMap(([member, link]) =>
      link instanceof MasterData && link.id ? { part, member, link: link as Named } : [],
    ),
  );
}

/** Takes out of a copy what is closed to the member, who couldn't save it, and names that. */
export function dropClosed(copy: object): void {
  const closed = linksIn(copy).filter(({ link }) => link.closed);
  for (const { part, member } of closed) Object.assign(part, { [member]: null });
  warnOfLeft(closed.map(({ link }) => nameOf(link)));
}

/** Names what was taken out of a copy. */
export const warnOfLeft = (names: string[]) => warnOfCopied('Copy-Leaves-Closed', names);

/** Names what a copy and its rows bring although no select offers it any more. */
export function warnOfInactive(copy: object): void {
  const inactive = linksIn(copy).filter(({ link }) => !(link.active ?? true));
  warnOfCopied(
    'Copy-Brings-Inactive',
    inactive.map(({ link }) => nameOf(link)),
  );
}

/** The same for employees who are marked as such no more, though they may still have an account. */
export function warnOfFormerEmployees(contacts: (Contact | null)[]): void {
  const former = contacts.flatMap((contact) => (contact?.active && !contact.isEmployee ? contact.displayName : []));
  warnOfCopied('Copy-Brings-Former-Employees', former);
}

/** Names what a text says of a copy, each once. */
export function warnOfCopied(text: MessageKey, all: string[]): void {
  const names = [...new Set(all)];
  if (names.length) notifyWarning(madeText(translator().translate(text, translator().listed(names))), 8000);
}
