/*
 * Recomputes stored stock figures and turns each disagreement into a text for the invariant
 * registered at the end. For each year, the moves of each shelf are costed again in their order,
 * and those of the books are also held against their journal lines. Stock sums, lines whose move
 * is gone and serial numbers are then checked once for the whole database.
 */
import { DocumentType } from '../../common/enums';
import { theBooks } from '../kinds/warehouse';
import { addInvariant, type Book, breaches } from '../ledger/faults';
import { bookAlike, documentsOf, readLines, storedLines } from '../ledger/posting';
import type { YearInfo } from '../store/book';
import { costMove, emptyShelf } from './costing';
import { storedLayers } from './layers';
import { linesOfMove } from './move-lines';
import { costedAlike, movesFrom, shelvesOf, type StockMove, yearStart } from './moves';
import { serialSteps } from './serials';
import { wrongStockSums } from './sums';

/**
 * Checks that each move follows from the one before it, and so all from the year's start, and that its lines book its
 * cost.
 */
function movesOfYear({ db, business }: Book, year: YearInfo): string[] {
  const following = storedLayers(db, year.inventoryMethod);
  const openingSql = 'SELECT id FROM document WHERE year = ? AND type = ?';
  const opening = db.get<{ id: number }>(openingSql, year.number, DocumentType.Opening)?.id;
  const isBooked = (move: StockMove) => {
    // Moves of the opening balance have source 0, which is falsy, so they are held against the
    // year's opening document.
    const documentId = move.sourceId ? documentsOf(db, move.sourceId)[0] : opening;
    const lines = storedLines(db, { lines: linesOfMove(db, business, move), description: '' }, business.currency);
    return documentId !== undefined && bookAlike(lines, readLines(db, documentId, move.id));
  };
  return shelvesOf(db, year.number).flatMap((shelf) =>
    movesFrom(db, shelf, yearStart).flatMap((move, place, moves) => {
      // Costing starts from the stored move before, not from a recomputed one, so a wrong figure
      // is reported where it arises and not again on each move that follows from it.
      const costed = costMove(moves[place - 1] ?? emptyShelf, move, year.inventoryMethod, following);
      // Older versions have told the costs of one piece by rounded sums.
      const { lastCost, saleCost } = move;
      // The stored `lastCost` and `saleCost` replace the computed ones, so only the other seven
      // costed columns can differ.
      const found = [
        !costedAlike({ ...costed, lastCost, saleCost }, move) && 'does not follow from the moves before it',
        move.quantityAfter === 0 && move.valueAfter !== 0 && 'leaves a value without a quantity',
        (move.date < year.startDate || move.date > year.endDate) && 'lies outside its year',
        shelf.warehouseId === theBooks && !isBooked(move) && 'is not booked at its cost',
      ];
      return found.filter((text) => text).map((text) => `move ${move.id} of record ${move.sourceId} ${text}`);
    }),
  );
}

// A serial number's changes must alternate: with 1, -1, -1 the third step equals the one before
// and is reported, unless the second was a shortage.
addInvariant((book) => {
  const { db } = book;
  const wrong = wrongStockSums(db);
  return [
    ...book.years.flatMap((year) => movesOfYear(book, year)),
    ...(wrong ? [`${wrong} sums of stock differ from the moves`] : []),
    ...breaches(
      db,
      'line of a move that is gone',
      'SELECT documentId, id FROM journalLine WHERE moveId > 0 AND moveId NOT IN (SELECT id FROM stockMove)',
    ),
    ...breaches(
      db,
      'serial number that comes or leaves twice',
      `SELECT * FROM (${serialSteps('1')}) WHERE change = before AND NOT leavesAsFound`,
    ),
  ];
});
