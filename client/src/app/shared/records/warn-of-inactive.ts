import { madeText } from '@common/localization/message';
import { translator } from '@common/localization/translator';
import type { Contact } from '@core/models/contact';
import type { Product } from '@core/models/product';
import { notifyWarning } from '@kit/layers/notify';

/** Names the people and products that a copy brings although no select offers them any more. */
export function warnOfInactive(contacts: (Contact | null)[], products: (Product | null)[] = []): void {
  const people = contacts.flatMap((contact) => (contact && !contact.active ? contact.displayName : []));
  const goods = products.flatMap((product) => (product && !product.active ? product.name : []));
  const names = [...new Set([...people, ...goods])];
  const text = translator().translate('Copy-Brings-Inactive', translator().listed(names));
  if (names.length) notifyWarning(madeText(text), 8000);
}
