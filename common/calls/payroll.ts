import { post } from './describe';
import { idList, layout, option } from './parts';
import { Type } from './schema';

/** A payroll as it stands on the screen, or the id of a saved one. */
const salary = Type.Object({});

export const payroll = {
  'print/salary': post({ salary, ...layout }),
  'export/salary': post({ salary }),
  /** The slips of these employees, or of all. */
  'print/payroll': post({
    salary,
    idList,
    paperSize: option(Type.String()),
    title: Type.String({ maxLength: 200 }),
    showNote: Type.Boolean(),
  }),
};
