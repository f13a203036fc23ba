import { PrintFormType } from '../../../common/print/form-type';
import { businessQuery } from '../../http/calls';
import { Type } from '../../http/schema';
import { bookTables } from '../../store/book';

bookTables(`CREATE TABLE IF NOT EXISTS printTemplate (
  id INTEGER PRIMARY KEY, type TEXT NOT NULL, name TEXT NOT NULL, record TEXT NOT NULL) STRICT`);

businessQuery('formDesigner/list', null, Type.Object({ type: Type.Enum(PrintFormType) }), ({ db }, { type }) =>
  db.all('SELECT id, name FROM printTemplate WHERE type = ? ORDER BY id', type),
);
