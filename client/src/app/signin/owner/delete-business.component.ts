/*
 * Hands app-owner-action the texts, the escaped business name and the function that deletes the
 * session's current business once given a password.
 */
import { Component, inject } from '@angular/core';
import { BusinessService } from '@core/api/business.service';
import { SessionService } from '@core/session.service';
import { HtmlEscapePipe } from '@kit/localization/html-escape.pipe';
import { OwnerActionComponent } from './owner-action.component';

@Component({
  selector: 'app-delete-business',
  imports: [HtmlEscapePipe, OwnerActionComponent],
  template: `
    <app-owner-action
      title="Delete"
      info="Delete-Confirm"
      button="Delete-OK"
      icon="trash"
      tone="danger"
      success="Business-Deleted-Successfully"
      [infoArgument]="business.name | htmlEscape"
      [action]="deleteBusiness"
    />
  `,
  host: { style: 'display: flex' },
})
export class DeleteBusinessComponent {
  private readonly businessService = inject(BusinessService);
  /**
   * Read once, when the page is built; a current business must be in the session by then, or
   * building fails.
   */
  protected readonly business = inject(SessionService).getCurrentBusinessUser().value!.business;

  /**
   * An arrow function, so `this` still holds when the other component calls it.
   */
  protected readonly deleteBusiness = (password: string) =>
    this.businessService.deleteBusiness(this.business, password);
}
