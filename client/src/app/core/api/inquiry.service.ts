import { Injectable, inject } from '@angular/core';
import { type InquiryField, inquiryFields, type InquiryName } from '@common/open-banking';
import type { HttpRequest } from '../http-request';
import { HttpService } from '../http.service';
import type { Business } from '../models/business';
import type { FinancialYear } from '../models/financial-year';
import { BusinessService } from './business.service';

export interface InquiryInfo {
  /** The price list, in the order of the ids. */
  info: { id: number; text: string; token: number }[];
  banks: { key: string; text: string }[];
}

export interface InquiryResult {
  /** The result is 1 when the inquiry was carried out, and so paid for; else `message` says why not. */
  result: number;
  message?: string;
  matched?: boolean;
  matchError?: string;
  data?: { key: string; value: string; copy: boolean }[];
}

export type InquiryValues = Record<Exclude<InquiryField, 'birthDate'>, string> & { birthDate: Date | null };

/** Inquiries about people and bank accounts, paid in tokens. */
@Injectable({ providedIn: 'root' })
export class InquiryService {
  private readonly http = inject(HttpService);

  info(business: Business, year: FinancialYear): HttpRequest<InquiryInfo> {
    return this.http.get('inquiry/info', BusinessService.getHeader(business, year));
  }

  /** Sends only those values that the inquiry asks for. */
  ask(business: Business, year: FinancialYear, name: InquiryName, values: InquiryValues): HttpRequest<InquiryResult> {
    const body = Object.fromEntries(inquiryFields[name].map((field) => [field, values[field]]));
    return this.http.post(`inquiry/${name}`, body, BusinessService.getHeader(business, year));
  }
}
