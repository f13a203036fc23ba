import { madeText } from '@common/localization/message';
import { translator } from '@common/localization/translator';
import type { Contact } from '@core/models/contact';
import type { Product } from '@core/models/product';
import { notifyWarning } from '@kit/layers/notify';

/** Names the people and products that a copy brings although no select offers them any more. */
export function warnOfInactive(contacts: (Contact | null)[], products: (Product | null)[] = []): void {
  const people = contacts.flatMap((contact) => (contact && !contact.active ? contact.displayName : []));
  const goods = products.flatMap((product) => (product && !product.active ? product.name : []));
  warnOfCopied('Copy-Brings-Inactive', [...people, ...goods]);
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
