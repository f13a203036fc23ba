import type { PrintFormType } from '../../../common/print/form-type';
import { templateBounds } from '../../../common/print/read-template';
import type { PrintTemplate } from '../../../common/print/template';
import type { YearContext } from '../../http/calls';
import { notFound, refuse } from '../../http/refusal';
import { json, type ReadScope, text } from '../../records/fields';
import { RecordKind } from '../../records/record-kind';
import { mostLabels } from '../labels';
import { designedPdf } from './draw';
import { readFilled } from './fields';

/** The templates that people have drawn; `record` holds all of one, with its id, type and name. */
export const printTemplate = new RecordKind('printTemplate', {
  rights: { view: null, save: null, delete: null },
  notFound: 'Template-Not-Found',
  logAs: () => 'Form',
  fields: { type: text(20), name: text(templateBounds.name), record: json<PrintTemplate>() },
});

/** Finds a template; refuses an id that names none, or one of another kind than `type`. */
export function findTemplate(scope: ReadScope, id: number, type?: PrintFormType): PrintTemplate {
  const { record } = printTemplate.get(scope, id);
  if (type && record.type !== type) throw notFound('Template-Not-Found');
  return record;
}

/** A template as its row. */
export const templateRow = (record: PrintTemplate) => ({ id: record.id, type: record.type, name: record.name, record });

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
