/*
 * Calls demoAccount repeatedly on the same data, as successive starts would, and takes away its
 * password file or its table in between. What is checked is which password it tells, which hash
 * the user keeps and which companies are left. Each test opens and closes a server of its own, so
 * they share no state.
 */
import { rmSync } from 'node:fs';
import { join } from 'node:path';
import { expect, it } from 'vitest';
import { ActionType } from '../../common/enums';
import { hashPassword } from '../signin/passwords';
import { usersOf } from '../signin/users';
import { writeLog } from '../store/action-log';
import { emptyBusiness } from '../store/business';
import { testServer, testYear } from '../testing';
import { demoAccount } from './account';

it('makes a new password, and keeps every company in which somebody has done anything', async () => {
  const { services, close } = await testServer();
  const { accounts, businesses, settings } = services;
  const { username, password } = await demoAccount(services);
  const { id } = accounts.get<{ id: number }>('SELECT id FROM user WHERE email = ?', username)!;
  const create = (name: string) => businesses.create(id, { ...emptyBusiness, name }, testYear, 'fa');
  const begun = create('Being set up');
  // This entry alone makes the company count as used, since hasCompany looks for a document or a
  // logged action.
  writeLog(businesses.open(begun)!, { id, name: '' }, ActionType.CreateBusiness, 0, '');
  // With neither of them, this one is deleted by the next call that makes a password.
  create('Cut short');

  rmSync(join(settings.dataFolder, 'demo-password'));
  expect((await demoAccount(services)).password).not.toBe(password);
  const own = accounts.all<{ key: string }>('SELECT businessKey AS key FROM membership WHERE userId = ?', id);
  expect(own.map(({ key }) => key)).toEqual([expect.any(String), begun]);
  await close();
});

it('leaves a password that somebody has set, and tells none, where only the accounts are left', async () => {
  const { services, close } = await testServer();
  const { accounts, settings } = services;
  const file = join(settings.dataFolder, 'demo-password');
  const { username } = await demoAccount(services);
  const own = await hashPassword('an-own-secret');
  accounts.run('UPDATE user SET passwordHash = ? WHERE email = ?', own, username);
  // An account from before this was kept learns it at its next start.
  accounts.exec('DROP TABLE demoPassword');
  // The file is still there, but its password no longer fits the hash, so the call records that
  // the current one was set by somebody.
  await demoAccount(services);
  rmSync(file);
  expect((await demoAccount(services)).password).toBe('');
  expect(usersOf(accounts, username)[0].passwordHash).toBe(own);
  // The account may bear another address by now, and still the number that it was made with.
  accounts.run("UPDATE user SET email = 'own@firm.example', confirmedEmail = email WHERE email = ?", username);
  // No user has the old address now, so the hash is read as null and differs from the recorded
  // one. That ends the call before its insert could replace the password.
  expect((await demoAccount(services)).password).toBe('');
  expect(accounts.get('SELECT 1 FROM user WHERE passwordHash = ?', own)).toBeTruthy();
  await close();
});
