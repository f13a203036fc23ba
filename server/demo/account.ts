import { randomBytes } from 'node:crypto';
import { join } from 'node:path';
import { AccountingMethod, InventoryMethod } from '../../common/enums';
import { calendars } from '../../common/localization/calendar';
import { toDay } from '../../common/wire-date';
import type { Services } from '../http/services';
import { keepSecret, storedSecret } from '../signin/kept-secret';
import { hashPassword, passwordFits } from '../signin/passwords';
import { usersOf } from '../signin/users';
import { emptyBusiness, readBusiness, readYears, type FirstYear, type NewBusiness } from '../store/business';
import { clock } from '../store/clock';
import { foundCompany } from './company';
import { addHistory } from './history';

const email = 'demo@ledgora.example';
const userName = 'کاربر نمونه';

/**
 * The account with which one looks around. Its password is made at the first start and lies in the data folder. Where that
 * file is lost, as in a copy of the backups, another one is made, unless somebody has set one: then none is told.
 */
export async function demoAccount(services: Services): Promise<{ username: string; password: string }> {
  const { accounts } = services;
  const file = join(services.settings.dataFolder, 'demo-password');
  const stored = storedSecret(file);
  accounts.exec('CREATE TABLE IF NOT EXISTS demoPassword (id INTEGER PRIMARY KEY, madeHash TEXT NOT NULL) STRICT');
  const keep = (hash: string) => accounts.run('INSERT OR REPLACE INTO demoPassword VALUES (1, ?)', hash);
  const made = accounts.get<{ madeHash: string }>('SELECT madeHash FROM demoPassword');
  const hash = usersOf(accounts, email)[0]?.passwordHash ?? null;
  if (stored) {
    const password = String(stored);
    // Older accounts don't say yet which one was made for them.
    if (!made) keep((await passwordFits(hash, password)) ? hash! : '');
    return { username: email, password };
  }
  if (made && made.madeHash !== hash) return { username: email, password: '' };

  const password = randomBytes(12).toString('base64url');
  const newHash = await hashPassword(password);
  const { id } = accounts.get<{ id: number }>(
    `INSERT INTO user (email, confirmedEmail, phone, confirmedPhone, name, passwordHash, createdAt)
      VALUES (?1, ?1, ?2, ?2, ?3, ?4, ?5) ON CONFLICT DO UPDATE SET passwordHash = excluded.passwordHash RETURNING id`,
    email,
    // No such number is given out. Who has none is asked for one.
    '09000000000',
    userName,
    newHash,
    clock.now().toISOString(),
  )!;
  keep(newHash);
  if (!(await hasCompany(services, id))) foundDemoBusiness(services, id);
  return { username: email, password: keepSecret(file, password) };
}

/** Tells at any time whether the account still has the password that was made for it: people may set another one. */
export async function watchPassword(
  { accounts }: Services,
  { username, password }: { username: string; password: string },
): Promise<() => boolean> {
  const stored = () => usersOf(accounts, username)[0]?.passwordHash ?? null;
  const first = stored();
  const fits = await passwordFits(first, password);
  return () => fits && stored() === first;
}

/** Whether the user has a company. One in which nobody has done anything yet was left by a start that was cut short. */
async function hasCompany({ accounts, businesses }: Services, userId: number): Promise<boolean> {
  const sql = 'SELECT businessKey AS key FROM membership WHERE userId = ? AND owner';
  const own = accounts.all<{ key: string }>(sql, userId);
  const isEmpty = ({ key }: { key: string }) =>
    !businesses.describe(key).damaged &&
    !businesses.open(key)!.get('SELECT 1 FROM document UNION ALL SELECT 1 FROM actionLog');
  const empty = own.filter(isEmpty);
  for (const { key } of empty) await businesses.delete(key);
  return own.length > empty.length;
}

function foundDemoBusiness({ businesses }: Services, userId: number): void {
  const today = clock.now();
  const key = businesses.create(userId, business, yearAround(today), 'fa');
  const db = businesses.open(key)!;
  const [year] = readYears(db, key);
  const books = { db, business: readBusiness(db, key), year, user: { id: userId } };
  db.transaction(() => {
    foundCompany(books, toDay(today));
    addHistory(books, { id: userId, name: userName });
  });
}

const business: NewBusiness = {
  ...emptyBusiness,
  name: 'بازرگانی ابزار آوند',
  legalName: 'شرکت بازرگانی ابزار آوند (سهامی خاص)',
  businessLine: 'فروش ابزار و یراق‌آلات',
  // No such numbers are given out.
  economicCode: '400000000000',
  nationalCode: '10000000000',
  accountingMethod: AccountingMethod.Periodic,
  country: 'ایران',
  state: 'تهران',
  city: 'تهران',
  address: 'خیابان صنعت، کوچهٔ میخک، پلاک 18',
};

/** The financial year that holds today: the calendar's, or one from autumn on while the calendar's is still young. */
export function yearAround(today: Date): FirstYear {
  const { read, date } = calendars.Persian;
  const { year, month } = read(today);
  const start = month < 3 ? { year: year - 1, month: 6 } : { year, month: 0 };
  const end = date(start.year + 1, start.month, 0);
  const last = read(end);
  const pad = (value: number) => String(value).padStart(2, '0');
  return {
    name: `سال مالی منتهی به ${last.year}/${pad(last.month + 1)}/${pad(last.day)}`,
    startDate: toDay(date(start.year, start.month, 1)),
    endDate: toDay(end),
    useInventorySystem: true,
    inventoryMethod: InventoryMethod.FIFO,
  };
}
