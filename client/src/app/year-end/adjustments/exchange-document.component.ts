/*
 * Lists balances held in foreign currencies and has a document made from the differences. Unlike a
 * page that loads from the server in parts, it gets its rows from one call in read(). Before
 * anything is sent, send() looks for a currency without a rate and asks for it instead of going
 * on. When all have one, the base class takes over, and create() names the rows by id, type and
 * currency.
 */
import { Component, inject } from '@angular/core';
import type { ExchangeItem } from '@common/calls/year-end';
import { translator } from '@common/localization/translator';
import { ExchangeService } from '@core/api/exchange.service';
import { CurrencyHelper } from '@core/currency-helper';
import { Utils } from '@core/utils';
import type { Column } from '@kit/types';
import { ExchangeRatesService } from '@shared/currency-table/exchange-rates.service';
import { adjustmentImports, WholeAdjustmentPage } from './adjustment-page';

/**
 * The place in this list is the type's number, used as the lookup id in the grid: a row of type 2
 * shows as Cash. Reordering the names would mislabel rows.
 */
const kinds = ['Contact', 'Bank', 'Cash', 'PettyCash'];

/** Brings what contacts and holders have in foreign currencies to the present rates. */
@Component({
  selector: 'app-exchange-document',
  imports: [adjustmentImports],
  templateUrl: './adjustment-page.html',
  styleUrl: './adjustment-page.scss',
})
export class ExchangeDocumentComponent extends WholeAdjustmentPage<ExchangeItem> {
  private readonly exchangeService = inject(ExchangeService);

  private readonly exchangeRates = inject(ExchangeRatesService);

  protected readonly title = 'Exchange-Document';
  protected override readonly usesRates = true;
  // The grid goes without a key: a contact has a row for each currency, so the id names none.
  protected readonly settings = { stateKey: 'grid-exchange', showPager: true, pageSize: 15, key: '' };
  protected readonly gridColumns: Column<ExchangeItem>[] = [
    {
      dataField: 'type',
      caption: 'Type',
      width: 100,
      allowHeaderFiltering: false,
      lookup: {
        dataSource: kinds.map((key, id) => ({ id, name: translator().translate(key) })),
        valueExpr: 'id',
        displayExpr: 'name',
      },
    },
    this.code,
    { dataField: 'name', caption: 'Name', minWidth: 150 },
    this.moneyColumn('balance', 'Balance', { cellTemplate: 'side', width: 190 }),
    this.moneyColumn('currencyBalance', 'Currency-Balance', {
      cellTemplate: 'side',
      width: 190,
      format: Utils.getGridNumberFormat(),
    }),
    this.moneyColumn('difference', 'Difference', { cellTemplate: 'signed' }),
  ];

  protected read() {
    return this.exchangeService.getExchangeItems(this.business, this.financialYear);
  }

  /** Rates that nobody has entered are asked for first, one after the other. */
  protected override send(rows: ExchangeItem[]): void {
    // An empty choice means that the rates of all loaded rows are checked. The cast relies on the
    // data source being the plain array of items.
    const all = rows.length ? rows : (this.dataSource as ExchangeItem[]);
    // A rate of 0 counts as missing too, since any falsy value is taken as unrated. The first such
    // row decides which currency is asked for.
    const unrated = all.find(({ currency }) => !CurrencyHelper.rateOf(this.business, currency));
    // Once the rate is entered, the rows are read again, and this call sends nothing.
    if (unrated) this.exchangeRates.ask(unrated.currency).subscribe(() => this.reload());
    else super.send(rows);
  }

  protected create(rows: ExchangeItem[]) {
    // The three lists run in parallel: the same place in each describes one row. They must come
    // from the same rows in the same order, as the id alone does not tell which currency is meant.
    return this.exchangeService.createExchangeDocument(this.business, this.financialYear, {
      ids: rows.map(({ id }) => id),
      types: rows.map(({ type }) => type),
      currencies: rows.map(({ currency }) => currency),
    });
  }
}
