import { randomBytes } from 'node:crypto';
import { existsSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { InventoryMethod } from '../../common/enums';
import type { Services } from '../services';
import { hashPassword } from '../signin/passwords';
import { emptyBusiness, type FirstYear } from '../store/business';

const email = 'demo@ledgora.example';

/** The account with which one looks around. Its password is made at the first start and lies in the data folder. */
export async function demoAccount(services: Services): Promise<{ username: string; password: string }> {
  const file = join(services.settings.dataFolder, 'demo-password');
  if (existsSync(file)) return { username: email, password: readFileSync(file, 'utf8') };

  const password = randomBytes(12).toString('base64url');
  const { id } = services.accounts.get<{ id: number }>(
    `INSERT INTO user (email, emailConfirmed, phone, phoneConfirmed, name, passwordHash, createdAt)
      VALUES (?, 1, ?, 1, ?, ?, ?) RETURNING id`,
    email,
    // No such number is given out. Who has none is asked for one.
    '09000000000',
    'کاربر نمونه',
    await hashPassword(password),
    new Date().toISOString(),
  )!;
  services.businesses.create(id, business, year, 'fa');
  writeFileSync(file, password, { mode: 0o600 });
  return { username: email, password };
}

const business = { ...emptyBusiness, name: 'بازرگانی نمونه', country: 'ایران', state: 'تهران', city: 'تهران' };

const year: FirstYear = {
  name: 'سال مالی منتهی به 1405/12/29',
  startDate: '2026-03-21',
  endDate: '2027-03-20',
  useInventorySystem: true,
  inventoryMethod: InventoryMethod.FIFO,
};
