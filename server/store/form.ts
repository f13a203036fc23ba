import { type Database, NewerForm } from './database';

/**
 * The form of the data. It is raised with each change after which an older version would spoil what this one has
 * written; such a version then refuses the files, which carry the number.
 */
const currentForm = 9;

/** The form in which the file was last written; 0 for a new one. */
export function formOf(db: Database): number {
  const { form } = db.get<{ form: number }>('SELECT user_version AS form FROM pragma_user_version')!;
  if (form > currentForm) throw new NewerForm(db.file);
  return form;
}

/** Whether an older version has written the file: it is copied before this one changes it. */
export const isOlder = (db: Database): boolean => formOf(db) < currentForm && !!db.get('SELECT 1 FROM sqlite_schema');

/** A file that is of this form already is left alone: opening it writes nothing. */
export function raiseForm(db: Database): void {
  if (formOf(db) < currentForm) db.exec(`PRAGMA user_version = ${currentForm}`);
}
