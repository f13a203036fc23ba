import { post } from './describe';
import { idList, optional } from './parts';
import { Type } from './schema';

export const printing = {
  /** Records by a designed template; as `labels` they follow one another on the page. */
  'print/template': post({ templateId: Type.Integer(), idList, labels: Type.Boolean() }),
  /**
   * The rows that a screen holds. A column's format is "N" for numbers, "C" for amounts, else empty. The amounts are in the
   * business's currency unless another is said.
   */
  'export/createExcelFile': post({
    titles: Type.Array(Type.String({ maxLength: 200 }), { maxItems: 100 }),
    rows: Type.Array(Type.Array(Type.Unknown(), { maxItems: 100 }), { maxItems: 20_000 }),
    formats: optional(Type.Array(Type.Union([Type.String(), Type.Null()]), { maxItems: 100 })),
    currency: optional(Type.String({ pattern: '^[A-Z]{3}$' })),
  }),
};
