/*
 * Offers the paid inquiries, asks the chosen one and shows its answer. load() joins what the
 * server says of each inquiry, its text and its price in tokens, with the client's own tables of
 * names, icons, fields and rights. inquiry() then sends the typed values, lowers the token credit
 * on the business object and keeps the answer if that inquiry is still open. One loading flag
 * covers both calls.
 */
import { Component, inject } from '@angular/core';
import { Router } from '@angular/router';
import { toLatinDigits } from '@common/localization/digits';
import { type InquiryField, inquiryFields, type InquiryName, inquiryNames, inquiryRight } from '@common/open-banking';
import { type InquiryInfo, type InquiryResult, InquiryService, type InquiryValues } from '@core/api/inquiry.service';
import { LocalDigitsPipe, TranslatePipe } from '@core/localization/pipes';
import { PageUrl } from '@core/page-url';
import { runRequest } from '@core/run-request';
import { SessionService } from '@core/session.service';
import { ButtonComponent } from '@kit/buttons/button.component';
import { BeginTypingDirective } from '@kit/editors/begin-typing.directive';
import { DateBoxComponent } from '@kit/editors/date-box.component';
import { SelectDatePickerTypeDirective } from '@kit/editors/select-date-picker-type.directive';
import { TextBoxComponent } from '@kit/editors/text-box.component';
import { IconComponent, type IconName } from '@kit/icons/icon.component';
import { notifyError } from '@kit/layers/notify';
import { SelectBoxComponent } from '@kit/select/select-box.component';
import type { ValidationRule } from '@kit/types';
import { ValidationGroupDirective } from '@kit/validation/validation-group';
import { AppHeaderComponent } from '@shared/app-header/app-header.component';
import { FirstLoadComponent } from '@shared/first-load.component';
import { FactComponent } from '@shared/records/fact.component';
import { TileComponent } from '../tile.component';

const icons: Record<InquiryName, IconName> = {
  nationalIdentity: 'identity',
  legalIdentity: 'company',
  postalCode: 'place',
  checkMobileAndNationalCode: 'mobile',
  checkCardAndNationalCode: 'card',
  checkIbanAndNationalCode: 'bank',
  iban: 'bank',
  card: 'card',
  cardToIban: 'switch',
  cardToAccount: 'switch',
  accountToIBAN: 'switch',
};

/**
 * Leaving out max asks for an exact length: a postal code gets min and max 10, while a legal id
 * may have 10 to 14 characters.
 */
const sized = (label: Message, min: number, max = min) => {
  const rules: ValidationRule[] = [{ type: 'stringLength', min, max }];
  return { label, maxLength: max, rules, mask: '' };
};
/**
 * Needs no length rule of its own. The length counts the mask's dashes too: the card mask has 16
 * digits and 3 dashes, so maxLength is 19.
 */
const masked = (label: Message, mask: string) => ({ label, maxLength: mask.length, rules: [], mask });

/**
 * The IBAN mask is IR00, five groups of -0000 and a final -00. That makes 32 characters, of which
 * 2 + 20 + 2 = 24 are digits, the same count that copy() looks for.
 */
const boxes = {
  nationalCode: sized('National-Code2', 10),
  nationalId: sized('Legal-Id', 10, 14),
  postalCode: sized('Postal-Code', 10),
  mobile: sized('Mobile', 11),
  cardNumber: masked('Card-Number', '0000-0000-0000-0000'),
  iban: masked('IBAN', `IR00${'-0000'.repeat(5)}-00`),
  account: sized('Account-Number', 1, 20),
};

/**
 * One inquiry as it is offered: text and token come from the server, the rest is looked up by name
 * in the client.
 */
interface Mode {
  name: InquiryName;
  text: string;
  token: number;
  icon: IconName;
  fields: readonly InquiryField[];
  allowed: boolean;
}

/** Inquiries about people, addresses and bank accounts, each paid from the business's tokens. */
@Component({
  selector: 'app-inquiry',
  imports: [
    AppHeaderComponent,
    BeginTypingDirective,
    ButtonComponent,
    DateBoxComponent,
    FactComponent,
    FirstLoadComponent,
    IconComponent,
    LocalDigitsPipe,
    SelectBoxComponent,
    SelectDatePickerTypeDirective,
    TextBoxComponent,
    TileComponent,
    TranslatePipe,
    ValidationGroupDirective,
  ],
  templateUrl: './inquiry.component.html',
  styleUrl: '../banking.scss',
  styles: `
    .credit {
      padding-inline: var(--lg-gap);
      font-weight: 600;
    }
    // The conversions have a row of their own.
    :host-context(body:not(.app-mobile)) .tiles > :nth-child(9) {
      grid-column-start: 1;
    }
  `,
})
export class InquiryComponent {
  private readonly session = inject(SessionService);
  private readonly router = inject(Router);
  private readonly api = inject(InquiryService);
  /**
   * Read once, when the component is made. A business user and a financial year must have been
   * chosen before that.
   */
  private readonly businessUser = this.session.getCurrentBusinessUser().value!;
  private readonly financialYear = this.session.getCurrentFinancialYear().value!;
  protected readonly business = this.businessUser.business;
  protected readonly boxes = boxes;
  protected modes: Mode[] = [];
  protected banks: InquiryInfo['banks'] = [];
  /** The inquiry that is open; null while they are all offered. */
  protected mode: Mode | null = null;
  protected result: InquiryResult | null = null;
  protected loading = false;
  /** The typed values, which stay for the next inquiry that asks for them. */
  protected readonly values: InquiryValues = {
    nationalCode: '',
    birthDate: null,
    nationalId: '',
    postalCode: '',
    mobile: '',
    cardNumber: '',
    iban: '',
    account: '',
    bank: '',
  };

  constructor() {
    this.load();
  }

  protected load(): void {
    runRequest(
      this.api.info(this.business, this.financialYear),
      (on) => (this.loading = on),
      ({ info, banks }) => {
        this.banks = banks;
        this.modes = info.map(({ id, text, token }) => {
          // The server's ids start at 1 and the array at 0, so id 1 is inquiryNames[0]. The order
          // of that array must thus follow the ids; moving a name would give an inquiry another's
          // icon, fields and right.
          const name = inquiryNames[id - 1];
          const allowed = this.businessUser.hasPermission(inquiryRight(name));
          return { name, text, token, icon: icons[name], fields: inquiryFields[name], allowed };
        });
      },
    );
  }

  protected inquiry({ name, token }: Mode): void {
    // Each inquiry may cost tokens, so a second submit during a call is dropped.
    if (this.loading) return;
    runRequest(
      this.api.ask(this.business, this.financialYear, name, this.values),
      (on) => (this.loading = on),
      (answer) => {
        // Only an answer with result 1 is charged: a credit of 50 and a price of 3 leave 47. This
        // happens even if the inquiry has been closed meanwhile, because the call was made all the
        // same.
        if (answer.result === 1) this.business.tokenCredit -= token;
        // Compared by name, as load() makes new Mode objects. An answer for an inquiry that was
        // left is not shown under the next one.
        if (this.mode?.name === name) this.result = answer;
      },
    );
  }

  /** Copies an answer. The forms of banks take an IBAN without its letters. */
  protected async copy(value: string): Promise<void> {
    try {
      // Digits are made Latin first, because \d matches only 0 to 9. The letters go only when
      // exactly 24 digits follow them to the end, so any other text is copied with its letters.
      await navigator.clipboard.writeText(toLatinDigits(value).replace(/^IR(?=\d{24}$)/, ''));
    } catch {
      // The page isn't allowed to copy, or has no clipboard on an address without https.
      notifyError('Copy-Failed');
    }
  }

  /**
   * Works in two steps: an open inquiry is closed, and only from the list does it lead to the
   * dashboard. The check must come before mode is cleared, or every step back would leave the
   * page.
   */
  protected back(): void {
    if (!this.mode) void this.router.navigateByUrl(PageUrl.getAppUrl(this.financialYear, PageUrl.Dashboard));
    this.mode = this.result = null;
  }
}
