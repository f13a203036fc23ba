import { TaxInvoiceStatus } from '@common/enums';
import {
  settlementMethodTexts,
  taxPatternTexts,
  taxStatusTexts,
  taxSubjectTexts,
  taxTypeTexts,
} from '@common/tax-invoice';
import type { TaxCollectService } from '@core/api/tax-collect.service';
import type { HttpRequest } from '@core/http-request';
import type { Business } from '@core/models/business';
import type { FinancialYear } from '@core/models/financial-year';
import type { ButtonTone } from '@kit/buttons/tones';
import type { IconName } from '@kit/icons/icon.component';

const { NotSend, Sent, Error } = TaxInvoiceStatus;
/** The tab of all records; those that have a status are numbered by it. */
const all = 0;
const unsent = [all, NotSend, Error];

/** A command for the chosen tax records. */
export interface TaxCommand {
  text: Message;
  icon?: IconName;
  tone?: ButtonTone;
  tabs: number[];
  /** The most rows that the command takes. */
  most: number;
  /** The question that is asked first, with the number of rows. */
  question?: MessageKey;
  /** The codes from which the user chooses, with their names. */
  choices?: Record<number, string>;
  call?(ids: number[], code: number): HttpRequest<unknown>;
  /** The popup that asks for a value, in place of a call. */
  popup?: 'reference' | 'serial';
}

export function taxCommands(service: TaxCollectService, ...books: [Business, FinancialYear]): TaxCommand[] {
  const change = (text: Message, choices: Record<number, string>, call: TaxCommand['call']) => ({
    text,
    choices,
    call,
    tabs: unsent,
    most: 100,
  });
  return [
    {
      text: 'Delete',
      icon: 'trash',
      tone: 'danger',
      tabs: unsent,
      most: 100,
      question: 'Delete-Are-You-Sure-Multiple',
      call: (ids) => service.delete(...books, ids),
    },
    {
      ...change('Change-Status', taxStatusTexts, (idList, status) =>
        service.changeInvoiceStatus(...books, { idList, status }),
      ),
      tabs: [...unsent, Sent],
      most: 50,
      question: 'Are-You-Sure',
    },
    change('Change-Invoice-Type', taxTypeTexts, (idList, code) =>
      service.changeInvoiceType(...books, { idList, type: String(code) }),
    ),
    change('Change-Invoice-Pattern', taxPatternTexts, (idList, pattern) =>
      service.changeInvoicePattern(...books, { idList, pattern }),
    ),
    change('Change-Invoice-Subject', taxSubjectTexts, (idList, subject) =>
      service.changeInvoiceSubject(...books, { idList, subject }),
    ),
    change('Change-Settlement-Method', settlementMethodTexts, (idList, method) =>
      service.changeSettlementMethod(...books, { idList, method }),
    ),
    { text: 'Change-Reference', tabs: unsent, most: 1, popup: 'reference' },
    { text: 'Change-Serial', tabs: unsent, most: 1, popup: 'serial' },
    {
      text: 'Send',
      icon: 'send',
      tone: 'success',
      tabs: unsent,
      most: 50,
      question: 'Send-To-Tax-Office-Are-You-Sure',
      call: (ids) => service.send(...books, ids),
    },
    {
      text: 'Tax-Inquiry',
      icon: 'refresh',
      tone: 'default',
      tabs: [all, Sent],
      most: 50,
      call: (ids) => service.inquiry(...books, ids),
    },
  ];
}
