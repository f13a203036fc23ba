/*
 * Loads, saves and deletes categories and links them into trees. The type and the id are part of
 * the path, while the year is named in the header. The server's list is flat, so a caller that
 * needs the tree passes the result of `list` to `assignParents`.
 */
import { inject, Injectable } from '@angular/core';
import type { CategoryType } from '@common/enums';
import type { HttpRequest } from '../http-request';
import { HttpService } from '../http.service';
import { ActionLog } from '../models/action-log';
import type { Business } from '../models/business';
import { Category } from '../models/category';
import type { FinancialYear } from '../models/financial-year';
import { toList, toModel, toSaved } from './answers';
import { BusinessService } from './business.service';

/** The trees into which contacts, products and services are sorted. */
@Injectable({ providedIn: 'root' })
export class CategoryService {
  private readonly http = inject(HttpService);

  get(business: Business, year: FinancialYear, type: CategoryType, id: number): HttpRequest<Category> {
    return this.http
      .get(`category/get/${type}/${id}`, BusinessService.getHeader(business, year))
      .pipe(toModel(Category));
  }

  /** A flat list; `assignParents` makes the tree. */
  list(business: Business, year: FinancialYear, type: CategoryType): HttpRequest<Category[]> {
    return this.http.get(`category/list/${type}`, BusinessService.getHeader(business, year)).pipe(toList(Category));
  }

  save(business: Business, year: FinancialYear, type: CategoryType, category: Category): HttpRequest<Category> {
    // `toSaved` refuses an answer without an id, so a caller never takes a failed save for a
    // record.
    return this.http
      .post2(`category/save/${type}`, category, BusinessService.getHeader(business, year))
      .pipe(toSaved(Category));
  }

  delete(business: Business, year: FinancialYear, type: CategoryType, id: number): HttpRequest<unknown> {
    return this.http.delete(`category/delete/${type}/${id}`, BusinessService.getHeader(business, year));
  }

  history(business: Business, year: FinancialYear, id: number): HttpRequest<ActionLog[]> {
    return this.http.get(`category/history/${id}`, BusinessService.getHeader(business, year)).pipe(toList(ActionLog));
  }

  /**
   * Changes the given categories in place. All of them are indexed first, so a parent may stand
   * after its child: of ids 2 and 1, where 2 has `parentId` 1, the first gets the second as its
   * parent. A `parentId` that is not in the list gives null, which makes that category a root.
   */
  assignParents(categories: Category[]): void {
    const byId = new Map(categories.map((category) => [category.id, category]));
    for (const category of categories) category.parent = byId.get(category.parentId) ?? null;
  }
}
