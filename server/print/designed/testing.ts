import type { PrintFormType } from '../../../common/print/form-type';
import { newShape } from '../../../common/print/template';
import { createNew, getTreeNodes } from '../../../common/print/template-kinds';
import type { TestClient } from '../../testing';
import { translators } from '../../texts';
import { flatten, type GroupMark } from '../marks';
import { printed } from '../testing';

/**
 * The values that each field of a kind prints for a record, in English. For fields of lines it is the first that isn't
 * empty, and "picture" stands for a picture.
 */
export async function printedFields(
  client: TestClient,
  type: PrintFormType,
  objectId: number,
): Promise<Record<string, string>> {
  const codes = getTreeNodes(type, translators.en).flatMap(({ field }) => field || []);
  const form = createNew(type, translators.en);
  const shapes = codes.map((dataField) => ({ ...newShape.text(), width: 1000, dataField }));
  form.sections = form.sections.map((section) => ({ ...section, shapes, height: 24 }));
  const { pages } = await printed(client, 'formDesigner/print', { form, objectId });
  const bands = pages.flatMap(({ marks }) => marks as GroupMark[]);
  const shown = ({ marks }: GroupMark, place: number) =>
    flatten([marks[place]]).flatMap((mark) =>
      mark.kind === 'text' ? mark.text : mark.kind === 'picture' ? 'picture' : [],
    );
  return Object.fromEntries(codes.map((code, place) => [code, bands.flatMap((band) => shown(band, place))[0] ?? '']));
}
