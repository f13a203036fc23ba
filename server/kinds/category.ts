import { AccessLimitationType, CategoryType } from '../../common/enums';
import type { Filter } from '../../common/filter';
import { fold } from '../../common/fold';
import { Permission } from '../../common/permission';
import type { Member } from '../http/calls';
import { refuse, Refusal } from '../http/refusal';
import { defineRecord } from '../records/define-record';
import { choice, reference, text, type ReadScope, type Row } from '../records/fields';
import { limitOf, oneOf, renamePath } from '../records/limits';
import type { SaveScope } from '../records/saving';
import { isUsed } from '../records/references';
import { nextId } from '../store/book';
import { seedBook } from '../store/business';
import type { Database } from '../store/database';

/** The filter for a member who sees only the contacts of some categories and of those below them. */
export function ownCategories(member: Member, field: string): Filter | null {
  const paths = limitOf(member, Permission.Contact_Category_Limit);
  const below = (path: string): Filter[] => [
    [field, '=', path],
    [field, 'startswith', `${path} : `],
  ];
  return paths && oneOf(paths.flatMap(below));
}

/** Contacts, products and services each have a tree of categories of their own. */
export const category = defineRecord('category', {
  rights: { view: null, save: Permission.Category_Save, delete: Permission.Category_Delete },
  notFound: 'Category-Not-Found',
  fields: {
    type: choice(CategoryType, CategoryType.Product, { own: true }),
    name: text(40, { required: true, label: 'Category-Name' }),
    parentId: reference('category'),
    /** The names of the category and of those above it, from the top down, joined by " : ". */
    path: text(2000, { own: true }),
  },
  limit: (member) => {
    const own = ownCategories(member, 'path');
    return own && [['type', '<>', CategoryType.Contact], 'or', own];
  },
  calls: { lists: 'whole', except: ['get', 'list', 'activeList', 'save', 'delete'] },
  check: (row, scope, old) => {
    // In a path, a colon between spaces stands before the name of a category below.
    row.name = row.name.replace(/\s+:/g, ':');
    const { parentId } = row;
    const isMoved = parentId > 0 && parentId !== old?.parentId;
    if (isMoved && !category.seen(scope, [parentId]).has(parentId)) return 'Category-Not-Found';
    const above = ancestors(scope, row);
    row.path = [...above.map(({ name }) => name).reverse(), row.name].join(' : ');
    // Lists, limits and spreadsheets name a category by its path.
    if (old?.path === row.path) return null;
    const sql = 'SELECT 1 FROM category WHERE type = ? AND pathFolded = ? AND id <> ?';
    return scope.db.get(sql, row.type, fold(row.path), row.id) ? 'Category-Exists' : null;
  },
  named: {
    types: [AccessLimitationType.Category],
    nameOf: ({ path }) => path,
    rename: (row, old) => {
      if (row.type !== CategoryType.Contact || !old || old.path === row.path) return null;
      return renamePath(old.path, row.path);
    },
  },
  saved: (row, scope, old) => {
    if (!old || old.path === row.path) return;
    renameBelow({ ...scope, member: null }, row);
  },
  deleting: ({ id, type, parentId }, { db }) => {
    refuse(!!db.get('SELECT 1 FROM category WHERE parentId = ?', id) && 'Category-Has-Others-Below');
    refuse(isUsed(db, 'category', id) && 'Category-In-Use');
    const roots = db.all('SELECT id FROM category WHERE type = ? AND parentId IS NULL LIMIT 2', type);
    // New records take the first category of their kind, so the last one at the top can't go.
    refuse(!parentId && roots.length < 2 && 'Category-Is-The-Last');
  },
});
export type CategoryRow = Row<typeof category.fields>;

export const saveCategory = (scope: SaveScope, request: unknown, type: CategoryType) =>
  category.save(scope, request, { type });

/** The categories above one, the nearest first; refuses a parent of another tree, and one below the category itself. */
function ancestors(scope: ReadScope, { id, type, parentId }: CategoryRow): CategoryRow[] {
  const above: CategoryRow[] = [];
  for (let next = parentId; next; next = above.at(-1)!.parentId) {
    const parent = category.rows(scope, [next]).get(next);
    if (!parent || parent.type !== type || next === id) throw new Refusal('Category-Not-Found');
    above.push(parent);
  }
  return above;
}

function renameBelow(scope: SaveScope, { id, path }: CategoryRow): void {
  for (const child of category.all(scope, ['parentId', '=', id])) {
    const renamed = { ...child, path: `${path} : ${child.name}` };
    category.write(scope.db, renamed);
    renameBelow(scope, renamed);
  }
}

/** The trees, with the names that their tops get in a business of either language. */
export const trees: [type: CategoryType, fa: string, en: string][] = [
  [CategoryType.Product, 'کالاها', 'Products'],
  [CategoryType.Service, 'خدمات', 'Services'],
  [CategoryType.Contact, 'اشخاص', 'Contacts'],
];

function seedCategories(db: Database, language: 'fa' | 'en'): void {
  for (const [type, fa, en] of trees) {
    const name = language === 'fa' ? fa : en;
    category.write(db, { id: nextId(db), type, name, parentId: 0, path: name });
  }
}
seedBook((db, { language }) => seedCategories(db, language));
