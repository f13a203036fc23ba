import { DashboardWidgetType } from '@common/dashboard';
import { Subject } from 'rxjs';
import { DashboardLayout } from './dashboard-layout';

function open(answer: unknown) {
  const saves: { sent: any[]; answer: Subject<void> }[] = [];
  const layout = new DashboardLayout(answer, (tiles) => {
    saves.push({ sent: structuredClone(tiles), answer: new Subject() });
    return saves.at(-1)!.answer;
  });
  return { layout, saves };
}

it('gives ids to tiles without one, and sends nothing for that', () => {
  const { layout, saves } = open([{ data: { type: 3, settings: {} } }, { data: { type: 99 } }]);
  layout.save();
  expect(layout.tiles[0].data!.settings!.id).toBeTruthy();
  expect(saves).toEqual([]);
  expect(open(null).layout.tiles).toEqual([]);
});

it('sends with the next save what changed while one was under way, and what a failed one carried', () => {
  const { layout, saves } = open([]);
  const note = layout.addWidget(DashboardWidgetType.Note, { text: '' }, 2, 1);
  layout.save();
  expect(layout.unsaved).toBe(true);
  layout.setSettings(note, { title: 'Later' });
  saves[0].answer.complete();

  layout.save();
  saves[1].answer.error(new Error('No answer'));
  layout.save();
  saves[2].answer.complete();
  layout.save();
  expect(saves.map(({ sent }) => sent[0].data.settings.title)).toEqual([undefined, 'Later', 'Later']);
  expect(layout.unsaved).toBe(false);
});
