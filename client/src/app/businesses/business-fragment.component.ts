/*
 * Shows the fields of a business in three sections, with two-way bindings that write straight into
 * the object the host passes in, so there is nothing to collect at the end. One validation group
 * surrounds them all, and the host calls validate() before it moves on. The direction of the
 * interface, read once when the component is built, decides whether codes are limited to digits.
 */
import { Component, inject, Input, ViewChild } from '@angular/core';
import { BusinessType } from '@common/enums';
import { TranslatePipe } from '@core/localization/pipes';
import type { Business } from '@core/models/business';
import { UiHelperService } from '@core/ui-helper.service';
import { TextBoxComponent } from '@kit/editors/text-box.component';
import { LocalizeSelectBoxDirective } from '@kit/select/localize-select-box.directive';
import { SelectBoxComponent } from '@kit/select/select-box.component';
import { ValidationGroupDirective } from '@kit/validation/validation-group';

/** The fields for who a business is and how it is reached. They edit the host's business and save nothing. */
@Component({
  selector: 'app-business-fragment',
  imports: [LocalizeSelectBoxDirective, SelectBoxComponent, TextBoxComponent, TranslatePipe, ValidationGroupDirective],
  template: `
    <div lgValidationGroup>
      <h2>{{ 'Business-Information' | translate }}</h2>
      <div class="fields">
        <lg-text-box label="Business-Name" required [maxLength]="60" [(value)]="business.name" />
        <lg-text-box label="Legal-Name" required [maxLength]="60" [(value)]="business.legalName" />
        <lg-select-box
          label="Business-Type"
          required
          appLocalizeSelectBox
          valueExpr="id"
          displayExpr="name"
          [items]="types"
          [(value)]="business.businessType"
        />
        <lg-text-box label="Business-Line" [maxLength]="30" [(value)]="business.businessLine" />
      </div>
      <h2>{{ 'Economic-Information' | translate }}</h2>
      <div class="fields">
        <lg-text-box
          label="National-Code"
          ltr
          [numeric]="persian"
          [mode]="codes"
          [maxLength]="20"
          [(value)]="business.nationalCode"
        />
        <lg-text-box
          label="Economic-Code"
          ltr
          [numeric]="persian"
          [mode]="codes"
          [maxLength]="20"
          [(value)]="business.economicCode"
        />
        <lg-text-box
          label="Registration-Number"
          ltr
          [numeric]="persian"
          [mode]="codes"
          [maxLength]="20"
          [(value)]="business.registrationNumber"
        />
      </div>
      <h2>{{ 'Contact-Information' | translate }}</h2>
      <div class="fields">
        <lg-text-box label="Country" [maxLength]="50" [(value)]="business.country" />
        <lg-text-box label="State" [maxLength]="50" [(value)]="business.state" />
        <lg-text-box label="City" [maxLength]="50" [(value)]="business.city" />
        <lg-text-box
          label="Postal-Code"
          ltr
          [numeric]="persian"
          [mode]="codes"
          [maxLength]="10"
          [(value)]="business.postalCode"
        />
        <lg-text-box label="Phone" ltr [numeric]="persian" mode="tel" [maxLength]="20" [(value)]="business.phone" />
        <lg-text-box label="Fax" ltr [numeric]="persian" mode="tel" [maxLength]="20" [(value)]="business.fax" />
        <lg-text-box class="wide" label="Address" [maxLength]="150" [(value)]="business.address" />
        <lg-text-box label="Website" ltr mode="url" [maxLength]="200" [(value)]="business.website" />
        <lg-text-box label="Email" ltr mode="email" [maxLength]="100" [(value)]="business.email" />
      </div>
    </div>
  `,
  styleUrl: './business-forms.scss',
})
export class BusinessFragmentComponent {
  /**
   * The host's own object and not a copy: what is typed stays in it even when validate() returns
   * false or the host removes this fragment.
   */
  @Input({ required: true }) business!: Business;
  /**
   * Set only once the view has been built, so validate() must not be called before the first
   * rendering.
   */
  @ViewChild(ValidationGroupDirective) private readonly group!: ValidationGroupDirective;
  /**
   * The select box gets the types in this order, and a new member of the enum is not offered until
   * it is added here. BusinessType[id] reads the member's name back from its value, so Shop is
   * listed with the name 'Shop'.
   */
  protected readonly types = [
    BusinessType.Company,
    BusinessType.Shop,
    BusinessType.Store,
    BusinessType.Union,
    BusinessType.Club,
    BusinessType.Institute,
    BusinessType.Personal,
  ].map((id) => ({ id, name: BusinessType[id] }));
  /** Whether codes and numbers are digits alone, as Persian ones are; "BS1 4DJ" would be stored as 14. */
  protected readonly persian = inject(UiHelperService).isRtl();
  /**
   * Goes together with the numeric setting of the same boxes: 'text' leaves room for the letters
   * of a foreign postal code. It reads persian, so it has to stay below it, as fields are
   * initialized in order.
   */
  protected readonly codes = this.persian ? 'tel' : 'text';

  /**
   * Runs the rules of the boxes inside the group and only reports the result; whether to go on is
   * up to the host.
   */
  validate(): boolean {
    return this.group.validate().isValid;
  }
}
