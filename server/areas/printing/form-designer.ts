/*
 * Registers the calls that list, read, save, delete and print templates for printed forms. Opening
 * a template, saving, deleting and trying out an unsaved form require the right to design, while
 * listing the titles and printing by a stored template do not ask for it here. A posted form goes
 * through the same reading and checking whether it is then stored or only printed.
 */
import { Type } from '../../../common/calls/schema';
import { fold } from '../../../common/fold';
import { PrintFormType } from '../../../common/print/form-type';
import { readTemplate } from '../../../common/print/read-template';
import type { PrintTemplate } from '../../../common/print/template';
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
import { findTemplate, printByTemplate, printTemplate, templateRow } from '../../print/designed/stored';
import { anyRecord, inClosedYear } from '../../records/define-record';
import { stillThere } from '../../records/deleted';
import { askFirst, fieldFault, textOf } from '../../records/faults';
import { nextId } from '../../store/book';

function needDesigner({ member }: BusinessContext): void {
  if (!mayDesignForms(member)) throw notAllowed();
}

/**
 * The right is checked before the JSON is read, so a member without it is refused whatever was
 * posted. Trimming here means that the later title checks and the stored row see the same name.
 */
function posted(context: BusinessContext, json: unknown) {
  needDesigner(context);
  const template = readTemplate(json);
  if (!template) throw new Refusal('Invalid-Template');
  return { ...template, name: template.name.trim() };
}

/** The question whether a form may get the title of another: who prints chooses by the titles alone. */
function findNamesake({ db, language }: BusinessContext, { id, type, name }: PrintTemplate): string | undefined {
  // Titles are compared folded and within one type, so forms of two types may share a title.
  // Excluding the form's own id keeps it from being its own namesake.
  const sql = 'SELECT 1 FROM printTemplate WHERE type = ? AND nameFolded = ? AND id <> ?';
  return db.get(sql, type, fold(name), id) ? textOf(language, 'Form-x-Exists', name) : undefined;
}

// Whoever may print a record may print it by a template.
businessQuery('formDesigner/list', null, Type.Object({ type: Type.Enum(PrintFormType) }), ({ db }, { type }) =>
  db.all('SELECT id, name FROM printTemplate WHERE type = ? ORDER BY id', type),
);

// Records that are gone are dropped and the rest keep the order asked for: with 3 deleted, [7, 3,
// 9] prints 7 and 9.
yearQuery('print/template', null, (context, { templateId, idList, labels, ...body }) => {
  const there = stillThere(context, body, idList);
  const ids = idList.filter((id) => there.has(id));
  return printByTemplate(context, findTemplate(context, templateId), ids, labels);
});

businessRead('formDesigner/get/:id', null, (context) => {
  needDesigner(context);
  const { record, stateMark } = printTemplate.get(context, Number(context.params['id']));
  return { ...record, stateMark };
});

businessAction(
  'formDesigner/save',
  null,
  anyRecord,
  (context, body) => {
    // The name comes back trimmed, so a title of nothing but spaces is refused as missing.
    const template = posted(context, body);
    if (!template.name) throw fieldFault(context.language, 'Validation-Required', 'Title');
    // A form that somebody else has deleted meanwhile is saved as a new one.
    const isStored = printTemplate.rows(context, [template.id]).has(template.id);
    const id = printTemplate.saveBy(context, { ...body, id: isStored ? template.id : 0 }, (_, old) => {
      // A stored form keeps its type for good, because a save under the same id with another type
      // is refused.
      if (old && old.type !== template.type) throw new Refusal('Invalid-Template');
      // An unchanged title raises no question, even if another form already has it. A new form has
      // no old name, so its title is looked up.
      askFirst(body, () => (old?.name === template.name ? undefined : findNamesake(context, template)));
      const row = templateRow({ ...template, id: old?.id ?? nextId(context.db) });
      printTemplate.write(context.db, row, context.user.id);
      return { row };
    });
    // The mark is read after the write, so the client gets that of the state just saved.
    return { id, stateMark: printTemplate.get(context, id).stateMark };
  },
  inClosedYear,
);

businessRemove(
  'formDesigner/delete/:id',
  null,
  (context) => {
    needDesigner(context);
    printTemplate.remove(context, [Number(context.params['id'])]);
  },
  inClosedYear,
);

/** The form on the designer's canvas, stored or not, with one real record. */
yearQuery(
  'formDesigner/print',
  null,
  Type.Object({ form: anyRecord, objectId: Type.Integer() }),
  (context, { form, objectId }) => printByTemplate(context, posted(context, form), [objectId]),
);
