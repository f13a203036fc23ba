import { translator } from '@common/localization/translator';
import type { ValidationRule } from '@kit/types';

/** The rule of a select that must not stay empty, in the words for something that is picked. */
export function requiredSelect(required: boolean, objectTitle: Message): ValidationRule[] {
  const message = translator().translate('Validation-Required-Select', translator().translate(objectTitle));
  return required ? [{ type: 'required', message }] : [];
}
