/*
 * Fetches the items of a currency exchange as they come and has the server create the exchange
 * document from them.
 */
import { Injectable } from '@angular/core';
import { Document } from '../models/document';
import { toModel } from './answers';
import { caller } from './caller';

@Injectable({ providedIn: 'root' })
export class ExchangeService {
  private readonly call = caller();

  readonly getExchangeItems = this.call.get('exchange/getExchangeItems');
  readonly createExchangeDocument = this.call('exchange/createExchangeDocument', toModel(Document));
}
