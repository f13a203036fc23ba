/*
 * Looks up the component for a tile's type, creates it in the directive's view container and links
 * it with the layout in both directions. What the user changes in the widget goes to the layout;
 * settings that were replaced in the tile are noticed in `ngDoCheck` and given to the widget.
 * `shown` joins the two ways: it is the settings object that the widget last had, and serves as
 * the base for both.
 */
import { Directive, type DoCheck, inject, Input, type OnInit, type Type, ViewContainerRef } from '@angular/core';
import { type DashboardItem, DashboardWidgetType, type WidgetSettings } from '@common/dashboard';
import type { Widget } from '../frame/widget';
import { AccountWidgetComponent } from '../widgets/account-widget.component';
import { BalanceChartWidgetComponent } from '../widgets/balance-chart-widget.component';
import { BankingWidgetComponent } from '../widgets/banking-widget.component';
import { ChecksWidgetComponent } from '../widgets/checks-widget.component';
import { DashNoteWidgetComponent } from '../widgets/dash-note-widget.component';
import { DebtorsCreditorsWidgetComponent } from '../widgets/debtors-creditors-widget.component';
import { ExchangeRateWidgetComponent } from '../widgets/exchange-rate-widget.component';
import { InstallmentWidgetComponent } from '../widgets/installment-widget.component';
import { InvoiceStatsWidgetComponent } from '../widgets/invoice-stats-widget.component';
import { LastDocumentsWidgetComponent } from '../widgets/last-documents-widget.component';
import { QuickAccessWidgetComponent, ReportWidgetComponent } from '../widgets/link-widgets';
import { ProfitLossWidgetComponent } from '../widgets/profit-loss-widget.component';
import { SalesmanWidgetComponent } from '../widgets/salesman-widget.component';
import { TopAccountItemsWidgetComponent } from '../widgets/top-account-items-widget.component';
import { TopSalesWidgetComponent } from '../widgets/top-sales-widget.component';
import type { DashboardLayout } from './dashboard-layout';

/**
 * A new widget type needs its entry here, or its tiles stay empty. The settings differ from widget
 * to widget, hence `any`.
 */
const widgets = new Map<DashboardWidgetType, Type<Widget<any>>>([
  [DashboardWidgetType.QuickAccess, QuickAccessWidgetComponent],
  [DashboardWidgetType.Reports, ReportWidgetComponent],
  [DashboardWidgetType.ProfitAndLoss, ProfitLossWidgetComponent],
  [DashboardWidgetType.TopAccountItems, TopAccountItemsWidgetComponent],
  [DashboardWidgetType.Invoice, InvoiceStatsWidgetComponent],
  [DashboardWidgetType.Banking, BankingWidgetComponent],
  [DashboardWidgetType.BalanceChart, BalanceChartWidgetComponent],
  [DashboardWidgetType.Checks, ChecksWidgetComponent],
  [DashboardWidgetType.TopSales, TopSalesWidgetComponent],
  [DashboardWidgetType.ExchangeRate, ExchangeRateWidgetComponent],
  [DashboardWidgetType.LastDocuments, LastDocumentsWidgetComponent],
  [DashboardWidgetType.DebtorsCreditors, DebtorsCreditorsWidgetComponent],
  [DashboardWidgetType.Note, DashNoteWidgetComponent],
  [DashboardWidgetType.SalesBySalesman, SalesmanWidgetComponent],
  [DashboardWidgetType.Account, AccountWidgetComponent],
  [DashboardWidgetType.Installment, InstallmentWidgetComponent],
]);

/**
 * Builds a tile's widget in its place, and tells the layout what is done with it. A tile of an unknown type stays
 * empty.
 */
@Directive({ selector: '[appWidgetHost]' })
export class WidgetHostDirective implements OnInit, DoCheck {
  /**
   * The tile's type is read once, at the start; afterwards only its settings are watched.
   */
  @Input({ required: true }) appWidgetHost!: DashboardItem;
  @Input({ required: true }) layout!: DashboardLayout;

  private readonly container = inject(ViewContainerRef);
  /**
   * Stays null for a tile without data or of an unknown type, and `ngDoCheck` then has nothing to
   * do.
   */
  private widget: Widget<any> | null = null;
  private shown?: WidgetSettings;

  ngOnInit(): void {
    const { appWidgetHost: tile, layout } = this;
    const component = tile.data && widgets.get(tile.data.type);
    if (!component) return;
    // Creating the component does not yet run its `ngOnInit`, so the inputs set below are there in
    // time for it.
    const widget = this.container.createComponent(component);
    this.widget = widget.instance;
    // Set before the first `ngDoCheck`, which would otherwise take the first settings for a change
    // from outside.
    this.shown = tile.data!.settings;
    widget.setInput('type', tile.data!.type);
    widget.setInput('setting', this.shown);
    this.widget.settingChanged.subscribe((settings) => {
      // The layout gets the new settings together with those they replace, so `shown` may move on
      // only after this call.
      layout.setSettings(tile, settings, this.shown);
      this.shown = settings;
    });
    // `shown` is read at the moment of removal, so the layout learns which settings the user had
    // in view.
    this.widget.remove.subscribe(() => layout.remove(tile, this.shown));
  }

  /** Shows what others have changed, once the user has ended what he or she is changing. */
  ngDoCheck(): void {
    // This runs at each change detection, so it compares references only: settings altered within
    // the same object go unnoticed. While the widget is being edited `shown` stays as it was, so
    // the difference remains and is taken up at the first check afterwards.
    const settings = this.appWidgetHost.data?.settings;
    if (!this.widget || this.widget.isEdited || settings === this.shown) return;
    this.shown = settings;
    this.widget.take(settings);
  }
}
