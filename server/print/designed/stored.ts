import type { PrintFormType } from '../../../common/print/form-type';
import type { PrintTemplate } from '../../../common/print/template';
import type { YearContext } from '../../http/calls';
import { notFound, refuse } from '../../http/refusal';
import { bookTables } from '../../store/book';
import type { Database } from '../../store/database';
import { mostLabels } from '../labels';
import { designedPdf } from './draw';
import { readFilled } from './fields';

bookTables(`CREATE TABLE IF NOT EXISTS printTemplate (
  id INTEGER PRIMARY KEY, type TEXT NOT NULL, name TEXT NOT NULL, record TEXT NOT NULL) STRICT`);

/** Finds a template; refuses an id that names none, or one of another kind than `type`. */
export function findTemplate(db: Database, id: number, type?: PrintFormType): PrintTemplate {
  const row = db.get<{ record: string }>(
    'SELECT record FROM printTemplate WHERE id = ? AND type = ifnull(?, type)',
    id,
    type ?? null,
  );
  if (!row) throw notFound('Template-Not-Found');
  return JSON.parse(row.record) as PrintTemplate;
}

export function writeTemplate(db: Database, template: PrintTemplate): void {
  const { id, type, name } = template;
  db.run('INSERT OR REPLACE INTO printTemplate VALUES (?, ?, ?, ?)', id, type, name, JSON.stringify(template));
}

/** Prints records of the template's kind, each of which asks for its own right. */
export function printByTemplate(context: YearContext, template: PrintTemplate, ids: number[], labels = false) {
  refuse(ids.length > mostLabels && 'Too-Much-To-Print');
  return designedPdf(
    context,
    template,
    ids.map((id) => readFilled(context, template.type, id)),
    labels,
  );
}
