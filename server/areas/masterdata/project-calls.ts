import { businessRead } from '../../http/calls';
import { project } from '../../kinds/project';

/** Whoever can pick a project for a tile of the dashboard may read its title again. */
businessRead('project/get2/:id', null, (context) => project.get(context, Number(context.params['id'])));
