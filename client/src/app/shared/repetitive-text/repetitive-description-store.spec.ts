import type { SettingService } from '@core/api/setting.service';
import { Business } from '@core/models/business';
import { Subject } from 'rxjs';
import { RepetitiveDescriptionStore } from './repetitive-description-store';

it("never writes over the business's list before it has read it", () => {
  const reads: Subject<{ value: string }[]>[] = [];
  const written: string[] = [];
  const settings = {
    getSettings: () => reads[reads.push(new Subject()) - 1],
    setSettings: (_business: Business, { values }: { values: string[] }) => (written.push(...values), new Subject()),
  } as unknown as SettingService;
  const store = new RepetitiveDescriptionStore(settings, new Business());

  store.load();
  store.load();
  expect(reads).toHaveLength(1);
  reads[0].error(new Error('no connection'));
  store.add('Rent');
  store.remove('Rent');
  expect(written).toEqual([]);

  store.load();
  reads[1].next([{ value: '["Rent","Fuel"]' }]);
  store.add('Rent');
  store.add('rent');
  store.remove('Fuel');
  expect(written).toEqual(['["Rent","Fuel","rent"]', '["Rent","rent"]']);
});
