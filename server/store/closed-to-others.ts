import { chmodSync, readdirSync, statSync } from 'node:fs';
import { join } from 'node:path';

/** What holds people's books and accounts in the data folder. */
const held = /^(accounts\.db.*|businesses|backups)$/;

/**
 * Closes the books to the machine's other users, also where the data folder itself is open to all: older versions left
 * them readable. What lies in a closed folder is closed with it.
 */
export function closeToOthers(dataFolder: string): void {
  for (const name of readdirSync(dataFolder).filter((one) => held.test(one))) {
    const path = join(dataFolder, name);
    // The disk to which a link leads may not be there.
    const found = statSync(path, { throwIfNoEntry: false });
    if (!found || !(found.mode & 0o077)) continue;
    try {
      chmodSync(path, found.isDirectory() ? 0o700 : 0o600);
    } catch (error) {
      // Some disks know no rights, which is no reason to serve nobody.
      console.error(`Other users of this machine may be able to read ${path}`, error);
    }
  }
}
