import { inject } from '@angular/core';
import type { CategoryType } from '@common/enums';
import { CategoryService } from '@core/api/category.service';
import { SessionService } from '@core/session.service';
import { Utils } from '@core/utils';
import type { Column } from '@kit/types';

/**
 * A grid's column of categories: their paths, and their trees to filter by. `within` is the path of the record in rows
 * that hold one: "product.". It is called in the page's constructor.
 */
export function categoryColumn(types: CategoryType[], within = ''): Column {
  const session = inject(SessionService);
  const { headerFilter, calcFilterExpression } = Utils.categoryHeaderFilter(
    types,
    `${within}category.id`,
    inject(CategoryService),
    session.getCurrentBusinessUser().value!.business,
    session.getCurrentFinancialYear().value!,
  );
  return {
    dataField: `${within}category.path`,
    caption: 'Category',
    width: 150,
    headerFilter,
    calculateFilterExpression: calcFilterExpression,
  };
}
