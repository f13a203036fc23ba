/*
 * Fetches reports, with the year or else the business named in the header. Each operation posts
 * its question as the body and passes the answer through its operators, if it has any, which turn
 * plain JSON into models, lists or pages. Debtors and creditors, and the transactions of a product
 * card, arrive packed and are unpacked here, so screens never meet the packed form.
 */
import { Injectable } from '@angular/core';
import { unpackBalances } from '@common/reports/contact-balances';
import { unpackRows } from '@common/reports/packed-rows';
import { map } from 'rxjs';
import { ActionLog } from '../models/action-log';
import { Contact } from '../models/contact';
import { ContactCard } from '../models/contact-card';
import { LedgerTransaction } from '../models/ledger-transaction';
import { Product } from '../models/product';
import { ProductCard } from '../models/product-card';
import { ProjectCard } from '../models/project-card';
import { InventoryReportItem } from '../models/report-rows';
import { toList, toModel, toPage, toRows } from './answers';
import { caller } from './caller';

/** The reports on how contacts, products, projects and the holders of money stand. */
@Injectable({ providedIn: 'root' })
export class CardReportService {
  private readonly call = caller();

  /** Every contact, with what was booked on it in the period. */
  readonly getDebtorsCreditors = this.call('report/getDebtorsCreditors', map(unpackBalances));
  readonly getContactCard = this.call('report/getContactCard', toModel(ContactCard));
  readonly getContactBalance = this.call('report/getContactBalance');
  /**
   * The order of the operators matters: the rows are unpacked before `toModel`, so that
   * `ProductCard` is made of full transactions. The spread copies the card and replaces only
   * `transactions`.
   */
  readonly getProductCard = this.call(
    'report/getProductCard',
    map((card) => ({ ...card, transactions: unpackRows(card.transactions) })),
    toModel(ProductCard),
  );
  readonly getProjectCard = this.call('report/getProjectCard', toModel(ProjectCard));
  /**
   * `product` and `lastSeller` inside a row are given models of their own.
   */
  readonly getInventory = this.call(
    'report/getInventory',
    toRows(InventoryReportItem, { product: Product, lastSeller: Contact }),
  );
  // The transactions of the whole year.
  readonly bankTransactions = this.call('report/getBankTransactions', toList(LedgerTransaction));
  readonly cashTransactions = this.call('report/getCashTransactions', toList(LedgerTransaction));
  readonly pettyCashTransactions = this.call('report/getPettyCashTransactions', toList(LedgerTransaction));
  /** The actions of people, in all years. */
  readonly getUserLog = this.call('report/getUserLog', toPage(ActionLog));
}
