/*
 * Opens the accounts database in a data folder and brings its tables to the present form. A file
 * opened for reading only is handed back as it stands. Any other is checked for damage, copied if
 * it is whole but older, and only then changed: an old user table is rebuilt, missing tables and
 * indexes are made, missing columns are added, and the form is raised last. The order matters, as
 * the copy must show the file before any change and the later steps build on the earlier ones.
 */
import { join } from 'node:path';
import { nextAccountsBackup, refuseToForget, wholeAccountsBackup } from './accounts-backup';
import { DamagedFile, Database } from './database';
import { isOlder, raiseForm } from './form';
import { requestMarks } from './request-marks';

/**
 * The accounts: who may sign in, where they are signed in, and what they are in which business. Businesses have files
 * of their own.
 */
export function openAccounts(dataFolder: string, readOnly = false): Database {
  const file = join(dataFolder, 'accounts.db');
  refuseToForget(dataFolder, file);
  const db = new Database(file, readOnly);
  // Nothing below may run on such a file, as all of it can write. A reader of an older file must
  // therefore reckon with tables and columns that are not there yet.
  if (readOnly) return db;
  // Asked before anything is changed, because raiseForm at the end alters the answer.
  const older = isOlder(db);
  const whole = db.isWhole();
  // Without a copy to go back to, people work on with what can still be read.
  if (!whole && wholeAccountsBackup(dataFolder)) throw new DamagedFile(file);
  // A damaged file is not copied, so it never takes its place among the backups as if it were a
  // good one. If it is damaged and has no whole backup, the changes below go ahead without a copy.
  if (whole && older) db.copyTo(nextAccountsBackup(dataFolder));
  // Kept apart because it is used twice: renewUsers needs the table before the rest is made, and
  // the statements below make it in a new file.
  const userTable = `
    CREATE TABLE IF NOT EXISTS user (
      id INTEGER PRIMARY KEY,
      -- Anybody can give any address; it belongs to the one who confirms it.
      email TEXT COLLATE NOCASE,
      phone TEXT,
      confirmedEmail TEXT COLLATE NOCASE UNIQUE,
      confirmedPhone TEXT UNIQUE,
      emailTrustedFrom INTEGER NOT NULL DEFAULT 0,
      phoneTrustedFrom INTEGER NOT NULL DEFAULT 0,
      name TEXT NOT NULL,
      firstName TEXT NOT NULL DEFAULT '',
      lastName TEXT NOT NULL DEFAULT '',
      passwordHash TEXT,
      privacyPinHash TEXT,
      useOtp INTEGER NOT NULL DEFAULT 0,
      autoLogout INTEGER NOT NULL DEFAULT 0,
      image BLOB,
      agentCode TEXT NOT NULL DEFAULT '',
      campaign TEXT NOT NULL DEFAULT '',
      createdAt TEXT NOT NULL,
      lastLoginAt TEXT
    ) STRICT;`;
  // The old column emailConfirmed marks the old layout. A new file has no user table, so the query
  // finds nothing, and after the rebuilding the column is gone, so this happens once.
  if (db.get("SELECT 1 FROM pragma_table_info('user') WHERE name = 'emailConfirmed'")) renewUsers(db, userTable);
  // Runs after renewUsers, since the indexes on user have to be made on the rebuilt table. Each
  // statement does nothing where its table or index exists, so every opening may repeat them.
  db.exec(`
    ${userTable}
    CREATE INDEX IF NOT EXISTS userByEmail ON user (email);
    CREATE INDEX IF NOT EXISTS userByPhone ON user (phone);

    -- Only the hash of a session's token is kept: who reads this file cannot sign in with it.
    CREATE TABLE IF NOT EXISTS session (
      id INTEGER PRIMARY KEY,
      userId INTEGER NOT NULL REFERENCES user ON DELETE CASCADE,
      tokenHash TEXT NOT NULL UNIQUE,
      usedAt INTEGER NOT NULL,
      startedAt INTEGER NOT NULL DEFAULT 0,
      openedBy INTEGER NOT NULL DEFAULT 0,
      addressFrom INTEGER NOT NULL DEFAULT 0
    ) STRICT;
    CREATE INDEX IF NOT EXISTS sessionByUser ON session (userId);
    -- The tokens that a new password has put out: whoever still shows one is told why.
    CREATE TABLE IF NOT EXISTS endedToken (tokenHash TEXT PRIMARY KEY, endedAt INTEGER NOT NULL) STRICT;

    -- The first five characters of a key name one business only: clients find a year's business by them.
    CREATE TABLE IF NOT EXISTS business (
      key TEXT PRIMARY KEY,
      createdAt TEXT NOT NULL,
      apiKeyNumber INTEGER NOT NULL DEFAULT 0
    ) STRICT;
    CREATE UNIQUE INDEX IF NOT EXISTS businessByPrefix ON business (substr(key, 1, 5));

    -- An invitation goes to an address; userId is filled in when somebody to whom the address belongs answers it.
    CREATE TABLE IF NOT EXISTS membership (
      id INTEGER PRIMARY KEY,
      businessKey TEXT NOT NULL REFERENCES business ON DELETE CASCADE,
      userId INTEGER REFERENCES user ON DELETE CASCADE,
      address TEXT NOT NULL COLLATE NOCASE,
      status INTEGER NOT NULL,
      owner INTEGER NOT NULL DEFAULT 0,
      userType INTEGER NOT NULL DEFAULT 0,
      permissions TEXT NOT NULL DEFAULT '[]',
      limitations TEXT NOT NULL DEFAULT '[]',
      salesmanCode TEXT NOT NULL DEFAULT '',
      loginTime TEXT NOT NULL DEFAULT '{}',
      isDisabled INTEGER NOT NULL DEFAULT 0,
      lastLoginAt TEXT,
      UNIQUE (businessKey, userId),
      UNIQUE (businessKey, address)
    ) STRICT;
    CREATE INDEX IF NOT EXISTS membershipByUser ON membership (userId);
    CREATE INDEX IF NOT EXISTS membershipByAddress ON membership (address);

    CREATE TABLE IF NOT EXISTS taxKey (
      businessKey TEXT PRIMARY KEY REFERENCES business ON DELETE CASCADE,
      privateKey TEXT NOT NULL
    ) STRICT;
    CREATE TABLE IF NOT EXISTS wallet (
      businessKey TEXT PRIMARY KEY REFERENCES business ON DELETE CASCADE,
      address TEXT NOT NULL UNIQUE,
      locked INTEGER NOT NULL DEFAULT 0
    ) STRICT;
    CREATE TABLE IF NOT EXISTS walletLine (
      id INTEGER PRIMARY KEY,
      businessKey TEXT NOT NULL REFERENCES wallet ON DELETE CASCADE,
      dateTime TEXT NOT NULL,
      amount INTEGER NOT NULL,
      userName TEXT NOT NULL,
      note TEXT NOT NULL
    ) STRICT;
    CREATE INDEX IF NOT EXISTS walletLineByBusiness ON walletLine (businessKey);

    -- What people without an account may open. Their keys must first say to which business they belong, so the links lie
    -- beside its file; only a hash of each key is kept.
    CREATE TABLE IF NOT EXISTS publicLink (
      keyHash TEXT PRIMARY KEY, link TEXT NOT NULL, lastDay TEXT NOT NULL
    ) STRICT, WITHOUT ROWID;
    CREATE INDEX IF NOT EXISTS publicLinkByDay ON publicLink (lastDay);

    -- What customers have paid online. It outlives the business's file, which a backup may replace.
    CREATE TABLE IF NOT EXISTS paidOrder (
      id INTEGER PRIMARY KEY,
      businessKey TEXT NOT NULL REFERENCES business ON DELETE CASCADE,
      reference TEXT NOT NULL,
      content TEXT NOT NULL,
      UNIQUE (businessKey, reference)
    ) STRICT;

    CREATE TABLE IF NOT EXISTS agent (
      userId INTEGER PRIMARY KEY REFERENCES user ON DELETE CASCADE,
      approved INTEGER NOT NULL,
      code TEXT NOT NULL UNIQUE,
      adminComments TEXT NOT NULL DEFAULT '',
      birthDate TEXT NOT NULL,
      nationalCode TEXT NOT NULL,
      cardNumber TEXT NOT NULL,
      iban TEXT NOT NULL,
      bank TEXT NOT NULL
    ) STRICT;
    CREATE TABLE IF NOT EXISTS agentLine (
      id INTEGER PRIMARY KEY,
      userId INTEGER NOT NULL REFERENCES agent ON DELETE CASCADE,
      dateTime TEXT NOT NULL,
      amount INTEGER NOT NULL,
      description TEXT NOT NULL,
      businessName TEXT NOT NULL DEFAULT '',
      userName TEXT NOT NULL DEFAULT '',
      discountToken TEXT NOT NULL DEFAULT '',
      discountUsed INTEGER NOT NULL DEFAULT 0,
      withdrawalRequest INTEGER NOT NULL DEFAULT 0,
      withdrawalRequestMemo TEXT NOT NULL DEFAULT '',
      withdrawalProcessed INTEGER NOT NULL DEFAULT 0,
      withdrawalDate TEXT,
      withdrawalMemo TEXT NOT NULL DEFAULT ''
    ) STRICT;
    CREATE INDEX IF NOT EXISTS agentLineByUser ON agentLine (userId);
  `);
  db.exec(requestMarks);
  // CREATE TABLE IF NOT EXISTS leaves an existing table as it is, so columns that older files lack
  // are added here. The two columns about damage are in no statement above: new files get them
  // here too. SQLite adds a NOT NULL column only with a default, and rows that are there already
  // read 0.
  for (const [table, column] of [
    ['user', 'emailTrustedFrom'],
    ['user', 'phoneTrustedFrom'],
    ['session', 'startedAt'],
    ['session', 'openedBy'],
    ['session', 'addressFrom'],
    ['business', 'timesDamaged'],
    ['business', 'damagedInside'],
    ['requestMark', 'keptAt'],
  ]) {
    db.addColumns(table, { [column]: 'INTEGER NOT NULL DEFAULT 0' });
  }
  // Stays last, so that the file isn't marked as up to date while a step above can still fail.
  raiseForm(db);
  return db;
}

/**
 * Brings the users of an older file into the present table. Who has no confirmed address there gets back the one that was
 * replaced, if it is kept, and those that are given still and by which businesses know the user. Any other by which one
 * knows the user may be a stranger's: it was mistyped and corrected, or given up long ago.
 */
function renewUsers(db: Database, userTable: string): void {
  // With foreign keys on, the renaming would turn the references of other tables to oldUser, and
  // dropping that would delete their rows by cascade. The old way of renaming leaves them pointing
  // to the name user, which the new table takes over. SQLite ignores a change of foreign_keys
  // inside a transaction, so this comes before it.
  db.exec('PRAGMA foreign_keys = OFF; PRAGMA legacy_alter_table = ON');
  db.transaction(() => {
    // Used for both the target and the source, so the columns can't get out of step. The id is
    // among them, because sessions and memberships name users by it.
    const same = `id, email, phone, name, firstName, lastName, passwordHash, privacyPinHash, useOtp, autoLogout, image,
      agentCode, campaign, createdAt, lastLoginAt`;
    // An email with emailConfirmed 1 goes into both email and confirmedEmail; with 0 it stays in
    // email, and confirmedEmail is NULL. UNIQUE allows any number of NULLs.
    db.exec(`ALTER TABLE user RENAME TO oldUser; ${userTable}
      INSERT INTO user (${same}, confirmedEmail, confirmedPhone)
        SELECT ${same}, iif(emailConfirmed, email, NULL), iif(phoneConfirmed, phone, NULL) FROM oldUser`);
    // Not every old file has the columns about former addresses, and SQL that names a missing
    // column fails, so that part of the query is put in only where they exist.
    const keepsReplaced = db.get("SELECT 1 FROM pragma_table_info('oldUser') WHERE name = 'formerUntil'");
    // An address that was removed, not replaced, is kept with the time 0.
    const replaced =
      "SELECT id AS userId, formerAddress AS address FROM shut WHERE formerUntil > 0 AND formerAddress <> ''";
    const own = db.all<{ userId: number; address: string }>(`
      WITH shut AS (SELECT * FROM oldUser WHERE NOT emailConfirmed AND NOT phoneConfirmed)
      ${keepsReplaced ? `${replaced} UNION ALL` : ''}
      SELECT userId, address FROM shut JOIN membership ON userId = shut.id AND address IN (email, phone)`);
    for (const { userId, address } of own) {
      // Column names can't be bound as parameters, so they are chosen from these fixed pairs. A
      // user without a confirmed email whose replaced one is kept gets that as confirmedEmail,
      // while coalesce leaves the newer one in email. A second row of the same kind changes
      // nothing, as the confirmed column is no longer NULL.
      const [given, confirmed] = address.includes('@') ? ['email', 'confirmedEmail'] : ['phone', 'confirmedPhone'];
      // Nothing is done where the address is another user's by now.
      db.run(
        `UPDATE OR IGNORE user SET ${confirmed} = ?1, ${given} = coalesce(${given}, ?1)
          WHERE id = ?2 AND ${confirmed} IS NULL`,
        address,
        userId,
      );
    }
    // Takes the old table's indexes along, which frees their names for the new table.
    db.exec('DROP TABLE oldUser');
  });
  db.exec('PRAGMA legacy_alter_table = OFF; PRAGMA foreign_keys = ON');
}
