/*
 * Lists, opens, saves and deletes categories, with the type taken from the path of each call.
 * `typeOf` checks that type, and `find` also ties the category to it before it is opened or
 * deleted.
 */
import { CategoryType } from '../../../common/enums';
import { Permission } from '../../../common/permission';
import { businessAction, businessRead, businessRemove, type BusinessContext } from '../../http/calls';
import { notFound } from '../../http/refusal';
import { category, type CategoryRow, saveCategory } from '../../kinds/category';
import { anyRecord, inClosedYear } from '../../records/define-record';

const typeOf = ({ params }: BusinessContext): CategoryType => {
  const type = Number(params['type']);
  // The enum maps its numbers back to names, so an unknown number or NaN finds nothing.
  if (!CategoryType[type]) throw notFound('Category-Not-Found');
  return type;
};

function find(context: BusinessContext): CategoryRow {
  const row = category.get(context, Number(context.params['id']));
  // An id of another type counts as not found.
  if (row.type !== typeOf(context)) throw notFound('Category-Not-Found');
  return row;
}

/** The top first, then level by level: each category stands behind its parent. */
businessRead('category/list/:type', null, (context) => {
  const rows = category.all(context, ['type', '=', typeOf(context)], [{ selector: 'id' }]);
  // Every row gets a list, even without children, so the lookup in the last loop can't miss.
  const below = new Map<number, CategoryRow[]>(rows.map(({ id }) => [id, []]));
  // What stands above a member's own categories may be closed to him or her.
  const sorted = rows.filter(({ parentId }) => !below.has(parentId));
  for (const row of rows) below.get(row.parentId)?.push(row);
  // The loop also walks what it appends. If 1 has children 2 and 3, and 2 has 4, the order is 1,
  // 2, 3, 4.
  for (const row of sorted) sorted.push(...below.get(row.id)!);
  return sorted;
});
businessRead('category/get/:type/:id', null, find);
businessAction(
  'category/save/:type',
  Permission.Category_Save,
  anyRecord,
  (context, body) => saveCategory(context, body, typeOf(context)),
  inClosedYear,
);
businessRemove(
  'category/delete/:type/:id',
  Permission.Category_Delete,
  (context) => category.remove(context, [find(context).id]),
  inClosedYear,
);
