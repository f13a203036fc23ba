import { Component, Directive, inject } from '@angular/core';
import { RouterLink } from '@angular/router';
import { createNavigationLinks } from '@app/frame/navigation';
import type { WidgetSettings } from '@common/dashboard';
import { ReportService } from '@core/api/report.service';
import { TranslatePipe } from '@core/localization/pipes';
import { UiHelperService } from '@core/ui-helper.service';
import { ButtonComponent } from '@kit/buttons/button.component';
import { TreeComponent } from '@kit/tree/tree.component';
import { type TickNode, ticked } from '../frame/ticks';
import { Widget } from '../frame/widget';
import { WidgetFrameComponent } from '../frame/widget-frame.component';

interface Settings extends WidgetSettings {
  /** The ids of the ticked entries, groups too. */
  items: TickNode['id'][];
}

/** An entry of the tree; a group has no page. */
type LinkNode = TickNode & { link?: string };

/** A widget with buttons for the pages that were ticked in a tree. */
@Directive()
abstract class LinkWidget extends Widget<Settings> {
  protected readonly defaults = { items: [] };
  protected readonly tones = ['lg-tone-blue', 'lg-tone-green', 'lg-tone-purple'];
  protected selectedLinks: LinkNode[] = [];

  protected abstract readonly heading: Message;
  /** The entries that this member may open. */
  protected abstract readonly links: LinkNode[];

  override refresh(): void {
    for (const node of this.links) node.selected = this.setting.items.includes(node.id);
    this.selectedLinks = this.links.filter(({ selected, link }) => selected && link);
  }

  /** The choice to save. Entries that aren't offered to this member, or in this year, stay as the others chose them. */
  protected override chosen() {
    const hidden = this.setting.items.filter((item) => !this.links.some(({ id }) => id === item));
    return { items: [...ticked(this.links).map(({ id }) => id), ...hidden] };
  }
}

@Component({
  selector: 'app-quick-access-widget',
  imports: [ButtonComponent, RouterLink, TranslatePipe, TreeComponent, WidgetFrameComponent],
  templateUrl: './link-widgets.html',
  styleUrl: './link-widgets.scss',
})
export class QuickAccessWidgetComponent extends LinkWidget {
  protected readonly heading = 'Quick-Access';
  protected readonly links = this.navigation();

  /** The entries of the navigation. Each is known by its page: its number there differs from member to member. */
  private navigation(): LinkNode[] {
    const isIran = inject(UiHelperService).isIran();
    const entries = createNavigationLinks(this.businessUser, this.financialYear, false, false, [], isIran);
    const keys = new Map(entries.map(({ id, link, title }) => [id, link ?? title]));
    return entries.map(({ id, pid, title, link }) => ({ id: keys.get(id)!, pid: keys.get(pid) ?? 0, title, link }));
  }
}

@Component({
  selector: 'app-report-widget',
  imports: [ButtonComponent, RouterLink, TranslatePipe, TreeComponent, WidgetFrameComponent],
  templateUrl: './link-widgets.html',
  styleUrl: './link-widgets.scss',
})
export class ReportWidgetComponent extends LinkWidget {
  protected readonly heading = 'Reports';
  /** The ids of groups count from 1; a report is known by its right, whose numbers lie far above. */
  protected readonly links = ReportService.getReports(this.businessUser).flatMap(
    ({ name, items }, place): LinkNode[] => {
      const reports = items
        .filter(({ id }) => this.businessUser.hasPermission(id))
        .map(({ id, name: title, link }) => ({ id, pid: place + 1, title, link }));
      return reports.length > 0 ? [{ id: place + 1, pid: 0, title: name }, ...reports] : [];
    },
  );
}
