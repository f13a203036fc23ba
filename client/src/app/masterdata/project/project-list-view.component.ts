/*
 * Shows a project as a row, with a link to its card where that can be offered. The link needs the
 * permission, the member and the year together, so a place that passes only the project, such as
 * the select, gets a row without it.
 */
import { booleanAttribute, Component, Input } from '@angular/core';
import { RouterLink } from '@angular/router';
import { Permission } from '@common/permission';
import { HttpService } from '@core/http.service';
import { TranslatePipe } from '@core/localization/pipes';
import type { Business } from '@core/models/business';
import type { BusinessUser } from '@core/models/business-user';
import type { FinancialYear } from '@core/models/financial-year';
import { Project } from '@core/models/project';
import { PageUrl } from '@core/page-url';
import { RecordRowComponent } from '@shared/record-row.component';

/** One project in a list. */
@Component({
  selector: 'app-project-list-view',
  imports: [RecordRowComponent, RouterLink, TranslatePipe],
  template: `
    <app-record-row
      class="project-list-view-panel"
      [picture]="picture"
      [name]="project.title"
      [isDefault]="project.isDefault"
      [compact]="compact"
    >
      @if (cardAddress; as address) {
        <a lgEnd [routerLink]="address">{{ 'Project-Card' | translate }}</a>
      }
    </app-record-row>
  `,
  styles: `
    a {
      font-size: var(--lg-small);
    }
  `,
})
export class ProjectListViewComponent {
  /**
   * An empty project lets the template read title and id before the input is set.
   */
  @Input() project = new Project();
  @Input() business: Business | null = null;
  /** The member; with the year it serves the link to the project's card. */
  @Input() businessUser: BusinessUser | null = null;
  @Input() financialYear: FinancialYear | null = null;
  @Input({ transform: booleanAttribute }) compact = false;

  protected readonly picture = `${HttpService.apiUrl}bdata/other/project.jpg`;

  protected get cardAddress(): string | null {
    // Without a member this is undefined, which counts as not allowed.
    const allowed = this.businessUser?.hasPermission(Permission.Reports_ProjectCard);
    if (!allowed || !this.financialYear) return null;
    return `${PageUrl.getAppUrl(this.financialYear, PageUrl.RptProjectCard)}/${this.project.id}`;
  }
}
