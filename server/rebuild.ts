// Counts the summaries of businesses anew and tells what is wrong in their books:
// node --import tsx server/rebuild.ts <file of a business> …
import { existsSync } from 'node:fs';
import { loadAreas } from './app';
import { faults } from './ledger/faults';
import { rebuildSums } from './ledger/sums';
import { rebuildStockSums } from './stock/sums';
import { openBook } from './store/book';
import { rebuildKeptSums } from './store/sum-table';

await loadAreas();
const files = process.argv.slice(2);
if (files.length === 0) console.error('Name the file of one business or more.');
for (const file of files) {
  if (!existsSync(file)) {
    console.error(`${file}: no such file`);
    process.exitCode = 1;
    continue;
  }
  const db = openBook(file);
  const wrong = rebuildSums(db) + rebuildStockSums(db) + rebuildKeptSums(db);
  console.log(`${file}: ${wrong ? `${wrong} sums differed from the books and are right now` : 'all sums were right'}`);
  for (const fault of faults(db)) {
    console.error(`${file}: ${fault}`);
    process.exitCode = 1;
  }
  db.close();
}
