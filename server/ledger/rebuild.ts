// Counts the summaries of businesses anew: node --import tsx server/ledger/rebuild.ts <file of a business> …
import { existsSync } from 'node:fs';
import { openBook } from '../store/book';
import './posting';
import { rebuildSums } from './sums';

const files = process.argv.slice(2);
if (files.length === 0) console.error('Name the file of one business or more.');
for (const file of files) {
  if (!existsSync(file)) {
    console.error(`${file}: no such file`);
    process.exitCode = 1;
    continue;
  }
  const db = openBook(file);
  const wrong = rebuildSums(db);
  console.log(
    `${file}: ${wrong ? `${wrong} sums differed from the journal and are right now` : 'all sums were right'}`,
  );
  db.close();
}
