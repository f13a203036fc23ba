import { Type } from '../../../common/calls/schema';
import { PrintFormType } from '../../../common/print/form-type';
import { readTemplate } from '../../../common/print/read-template';
import { mayDesignForms } from '../../../common/rights';
import {
  type BusinessContext,
  businessAction,
  businessQuery,
  businessRead,
  businessRemove,
  yearQuery,
} from '../../http/calls';
import { notAllowed, Refusal } from '../../http/refusal';
import { findTemplate, printByTemplate, writeTemplate } from '../../print/designed/stored';
import { anyRecord, inClosedYear } from '../../records/define-record';
import { fieldFault } from '../../records/faults';
import { once } from '../../records/once';
import { nextId } from '../../store/book';

function needDesigner({ member }: BusinessContext): void {
  if (!mayDesignForms(member)) throw notAllowed();
}

function named(context: BusinessContext) {
  needDesigner(context);
  return findTemplate(context.db, Number(context.params['id']));
}

function posted(context: BusinessContext, json: unknown) {
  needDesigner(context);
  const template = readTemplate(json);
  if (!template) throw new Refusal('Invalid-Template');
  return template;
}

// Whoever may print a record may print it by a template.
businessQuery('formDesigner/list', null, Type.Object({ type: Type.Enum(PrintFormType) }), ({ db }, { type }) =>
  db.all('SELECT id, name FROM printTemplate WHERE type = ? ORDER BY id', type),
);

yearQuery('print/template', null, (context, { templateId, idList, labels }) =>
  printByTemplate(context, findTemplate(context.db, templateId), idList, labels),
);

businessRead('formDesigner/get/:id', null, named);

businessAction(
  'formDesigner/save',
  null,
  anyRecord,
  (context, body) => {
    const { db, language } = context;
    const template = posted(context, body);
    if (!template.name.trim()) throw fieldFault(language, 'Validation-Required', 'Title');
    const work = () => {
      const id = template.id ? findTemplate(db, template.id, template.type).id : nextId(db);
      writeTemplate(db, { ...template, id });
      return { id };
    };
    return once(db, 'printTemplate', body, work, ({ id }) => (template.id = id));
  },
  inClosedYear,
);

businessRemove(
  'formDesigner/delete/:id',
  null,
  (context) => void context.db.run('DELETE FROM printTemplate WHERE id = ?', named(context).id),
  inClosedYear,
);

/** The form on the designer's canvas, stored or not, with one real record. */
yearQuery(
  'formDesigner/print',
  null,
  Type.Object({ form: anyRecord, objectId: Type.Integer() }),
  (context, { form, objectId }) => printByTemplate(context, posted(context, form), [objectId]),
);
