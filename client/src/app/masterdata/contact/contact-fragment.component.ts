/*
 * Adds to the general editor of categorized records what is special to a contact: how a new one
 * begins, suggested names, bank accounts and the selects for province and city. The record, the
 * business and the typed name come from the base class. Provinces and cities share places(), which
 * turns a text unknown to the tax office into an entry of its own. The cities are loaded for the
 * state that the record has at that moment, so a change of state has to empty the city.
 */
import { afterNextRender, Component, inject, Input, type OnInit, type QueryList, ViewChildren } from '@angular/core';
import { iranianBanks } from '@common/banks';
import type { TaxPlace } from '@common/calls/tax-office';
import { CategoryType } from '@common/enums';
import type { NumberFormat } from '@common/localization/translator';
import { Permission } from '@common/permission';
import { addressOf } from '@common/phone';
import { accountFields, contactRecord } from '@common/records/contact';
import { ContactService } from '@core/api/contact.service';
import { SettingService } from '@core/api/setting.service';
import { DateHelper } from '@core/date-helper';
import { LocalDigitsPipe, TranslatePipe } from '@core/localization/pipes';
import { BankAccountInfo } from '@core/models/bank-account-info';
import { Contact } from '@core/models/contact';
import { PageUrl } from '@core/page-url';
import { SelectDataSourceBuilder } from '@core/select-data-source-builder';
import type { SourceOptions } from '@core/source-options';
import { UiHelperService } from '@core/ui-helper.service';
import { Utils } from '@core/utils';
import { ButtonComponent } from '@kit/buttons/button.component';
import { CheckBoxComponent } from '@kit/editors/check-box.component';
import { DateBoxComponent } from '@kit/editors/date-box.component';
import { FieldComponent } from '@kit/editors/field.component';
import { NumberBoxComponent } from '@kit/editors/number-box.component';
import { TextAreaComponent } from '@kit/editors/text-area.component';
import { TextBoxComponent } from '@kit/editors/text-box.component';
import { TabDirective, TabPanelComponent } from '@kit/layers/tab-panel.component';
import { AutocompleteComponent } from '@kit/select/autocomplete.component';
import { LocalizeSelectBoxDirective } from '@kit/select/localize-select-box.directive';
import { SelectBoxComponent } from '@kit/select/select-box.component';
import { DuplicateValueWarningComponent } from '@shared/duplicate-value-warning.component';
import type { EntityConfig } from '@shared/records/entity-editor';
import { FieldsComponent } from '@shared/records/fields.component';
import { RecordFrameComponent } from '@shared/records/record-frame.component';
import { EntityHeadComponent } from '@shared/records/entity-head.component';
import { TextBoxesComponent } from '@shared/records/text-boxes.component';
import { buildContact } from '@shared/tours/tours';
import { CategorizedEditor } from '../category/categorized-editor';
import { CategorySelectComponent } from '../category/category-select.component';
import { contactPicture } from './contact-picture';
import { displayNames } from './display-names';

export type ContactRole = 'isCustomer' | 'isVendor';

/** The editor of a contact. */
@Component({
  selector: 'app-contact-fragment',
  imports: [
    AutocompleteComponent,
    ButtonComponent,
    CategorySelectComponent,
    CheckBoxComponent,
    DateBoxComponent,
    DuplicateValueWarningComponent,
    EntityHeadComponent,
    FieldComponent,
    FieldsComponent,
    LocalDigitsPipe,
    LocalizeSelectBoxDirective,
    NumberBoxComponent,
    RecordFrameComponent,
    SelectBoxComponent,
    TabDirective,
    TabPanelComponent,
    TextAreaComponent,
    TextBoxComponent,
    TextBoxesComponent,
    TranslatePipe,
  ],
  templateUrl: './contact-fragment.component.html',
  styleUrl: '../../shared/records/entity-form.scss',
  styles: `
    .account {
      display: grid;
      grid-template-columns: minmax(0, 1fr) auto;
      gap: 4px;
      align-items: start;
    }
    // The last of the four boxes holds an IBAN, which is longer than what stands in the others.
    @container (width >= 480px) {
      .account > app-fields:not([hidden]) {
        grid-template-columns: 1fr 0.9fr 1fr 1.2fr;
      }
    }
    .account > lg-button {
      margin-top: 28px;
    }
    .add {
      margin-top: var(--lg-gap);
    }
  `,
})
export class ContactFragmentComponent extends CategorizedEditor<Contact> implements OnInit {
  /** What a new contact is to the business, where the page that asks for one knows it. */
  @Input() role: ContactRole | null = null;
  /** The boxes with suggestions; those for the names of banks stand last. */
  @ViewChildren(AutocompleteComponent) private readonly suggested!: QueryList<AutocompleteComponent>;

  protected readonly entity: EntityConfig<Contact> = {
    title: 'Contact-Info',
    api: inject(ContactService),
    type: 'Contact',
    listUrl: PageUrl.Contacts,
    notePrefix: 'contact-',
    savePermission: Permission.Contact_Save,
    saved: 'Contact-Saved',
    // Decides by the text that was typed where the contact was sought. If addressOf() makes of it
    // 09 and nine more digits, 11 in all, it fills mobile; a number of ten digits or a word fills
    // displayName. The field gets the text as typed, for addressOf() serves the test alone. A role
    // such as isVendor is set to true, and without a role nothing is added.
    create: () =>
      new Contact({
        active: true,
        // Customers are sought by their mobile numbers, too. Any other number stays where one sees it.
        [/^09\d{9}$/.test(addressOf(this.name)) ? 'mobile' : 'displayName']: this.name,
        ...(this.role && { [this.role]: true }),
        membershipDate: DateHelper.today(),
        bankAccounts: [],
      }),
    tour: buildContact(),
    another: 'Contact',
  };
  protected readonly categoryType = CategoryType.Contact;
  protected readonly fields = contactRecord;
  protected readonly accountFields = accountFields;
  /**
   * The limit comes from the record's description, so that the form and addBankInfo() keep to the
   * same number.
   */
  protected readonly mostAccounts = contactRecord.bankAccounts.max;
  /**
   * Each text is a message key made from the id, so 5 reads Contact-Tax-Type-5.
   */
  protected readonly taxTypes = [5, 6, 7, 8].map((id) => ({ id, text: `Contact-Tax-Type-${id}` }));
  protected readonly banks = iranianBanks;
  /** While the name is typed, it isn't sought among those of others. */
  protected isNaming = false;
  protected priceLists: string[] = [];
  protected money!: NumberFormat;
  /**
   * The list handed out last, kept so that suggestions can return the same array again.
   */
  private names: string[] = [];
  private readonly rtl = inject(UiHelperService).isRtl();
  private readonly settingService = inject(SettingService);

  /**
   * Gives the value that stands for a place in the record: id 8 becomes '8', while a place abroad
   * with id 0 is known by its name, such as 'Ohio'.
   */
  protected readonly provinceId = ({ id, name }: TaxPlace) => (id ? String(id) : name);
  /**
   * Finds the entry for a stored state. '8' is a number and is looked up at the tax office; 'Ohio'
   * gives NaN and becomes an entry with id 0 without a request.
   */
  protected readonly provinces = places(
    'id',
    (options) => this.settingService.getTaxProvinces(this.business, options),
    // A province abroad stands by its name.
    async (state) =>
      Number(state) ? this.settingService.getTaxProvince(this.business, Number(state)) : { id: 0, name: state },
  );
  /**
   * The state is read at each loading, not when the field is made. A state abroad such as 'Ohio'
   * is no number and is asked for as 0. A city's name is its own key, so showing a stored city
   * needs no request.
   */
  protected readonly cities = places(
    'name',
    (options) => this.settingService.getTaxCities2(this.business, Number(this.record.state) || 0, options),
    async (name) => ({ id: 0, name }),
  );

  override ngOnInit(): void {
    super.ngOnInit();
    const { business } = this;
    this.money = Utils.getGridCurrencyFormat(business);
    // The titles arrive later than the form; until then the list of price lists is empty.
    this.settingService
      .getProductSetting(business)
      .subscribe(({ priceList }) => (this.priceLists = priceList.map(({ title }) => title)));
  }

  /** The suggested names. The list is the same as long as the names give the same. */
  protected get suggestions(): string[] {
    const names = displayNames(this.record, this.rtl);
    // A getter in a template runs at every change detection. A fresh array each time would count
    // as a changed input, so the old one is returned while the joined names are equal.
    return names.join('\n') === this.names.join('\n') ? this.names : (this.names = names);
  }

  protected imageUrl(): string {
    return contactPicture(this.record, this.business);
  }

  /** Follows a change of the province, for a city lies in one. */
  protected stateChanged(state: string): void {
    // Writes both fields only for a real change. From '8' to '1' the city is emptied; '8' reported
    // again keeps it.
    if (state !== this.record.state) Object.assign(this.record, { state, city: '' });
  }

  protected addBankInfo(): void {
    // At the limit nothing is added, whatever the form offers.
    if (this.record.bankAccounts.length >= this.mostAccounts) return;
    this.record.bankAccounts.push(new BankAccountInfo());
    // The box of the new account exists only after the next render. A click runs outside an
    // injection context, so the injector is passed along. The last suggestion box is the new
    // account's, as long as the boxes for banks stay at the end of the template.
    afterNextRender(() => this.suggested.last.focus(), { injector: this.injector });
  }
}

/** The tax office's provinces or cities. It knows none abroad: a text that finds none is a name of its own. */
function places(
  keyColumn: string,
  load: SourceOptions<TaxPlace>['loadFunction'],
  byKeyFunction: (key: string) => Promise<TaxPlace>,
) {
  const loadFunction: typeof load = async (options) => {
    const page = await load(options);
    // The filter is a nested condition whose last part is the typed text: [['name', 'contains',
    // 'Ohio']] is flattened and yields 'Ohio'.
    const typed = options.filter?.flat(2).at(-1);
    // The page stands if it has rows, if nothing was typed, or if it is a later one, where no rows
    // just mean the end. Otherwise the text itself is offered as the single row: 'Ohio' without a
    // hit gives id 0 and name 'Ohio', which provinceId() turns into the value 'Ohio'.
    return page.data.length || !typed || options.skip
      ? page
      : { data: [{ id: 0, name: String(typed) }], totalCount: 1 };
  };
  // Entries come in pages of 50, so a skip above 0 marks a later page in loadFunction.
  const paging = { enablePaging: true, pageSize: 50, searchColumns: ['name'] };
  return SelectDataSourceBuilder.createCustomDataSource({ keyColumn, loadFunction, byKeyFunction, ...paging });
}
