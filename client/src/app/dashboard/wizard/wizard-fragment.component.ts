/*
 * Walks a new business through the guide's steps, one tab per step. On start the first tab is
 * shown at once, and the progress from the server then fills done and moves on to the step that is
 * due. Both steps and done go by place: the welcome, the five tasks and the end. Messages to the
 * surrounding page go out through the session's broadcast, and closing is told by an event.
 */
import { Component, DestroyRef, EventEmitter, inject, Input, type OnInit, Output } from '@angular/core';
import { Router } from '@angular/router';
import { environment } from '@core/environment';
import { TranslatePipe } from '@core/localization/pipes';
import type { BusinessUser } from '@core/models/business-user';
import type { FinancialYear } from '@core/models/financial-year';
import { PageUrl } from '@core/page-url';
import { SessionService } from '@core/session.service';
import { UiHelperService } from '@core/ui-helper.service';
import { ButtonComponent } from '@kit/buttons/button.component';
import { IconComponent } from '@kit/icons/icon.component';
import { type Tab, TabsComponent } from '@kit/layers/tabs.component';
import { IntroService } from '@shared/tours/intro.service';
import { buildCloseWizard } from '@shared/tours/tours';
import { TutorialVideoComponent } from '@shared/tutorial-video/tutorial-video.component';
import { DashboardService } from '../dashboard.service';
import { SetupVideoComponent } from './setup-video.component';
import { wizardSteps } from './wizard-steps';

/** The guide that leads a new business to its first records. The server knows what is done. */
@Component({
  selector: 'app-wizard-fragment',
  imports: [ButtonComponent, IconComponent, SetupVideoComponent, TabsComponent, TranslatePipe, TutorialVideoComponent],
  templateUrl: './wizard-fragment.component.html',
  styleUrl: './wizard-fragment.component.scss',
})
export class WizardFragmentComponent implements OnInit {
  @Input({ required: true }) businessUser!: BusinessUser;
  @Input({ required: true }) financialYear!: FinancialYear;
  @Input() mobile = false;
  @Output() readonly closeClick = new EventEmitter<void>();

  protected readonly films = environment.films;
  /** The steps, with the tutorials that this installation has. */
  protected readonly steps = wizardSteps.map((step) => ({
    ...step,
    tutorials: step.tutorials.filter(([film]) => this.films[film]),
  }));
  protected tabs: Tab[] = [];
  protected tab = 0;

  /**
   * Runs parallel to steps. With contact and product done it is true at places 0, 1 and 3, and
   * false at 2, 4, 5 and 6.
   */
  private done: boolean[] = [];
  private readonly router = inject(Router);
  private readonly dashboardService = inject(DashboardService);
  private readonly sessionService = inject(SessionService);
  /**
   * Made by hand from the services it needs. It stands below sessionService, which has to be set
   * by then.
   */
  private readonly intro = new IntroService(this.sessionService, inject(UiHelperService), inject(DestroyRef));

  ngOnInit(): void {
    // Gives the tabs something to show until the progress has come.
    this.gotoTab(0);
    this.dashboardService.wizardData(this.businessUser.business).subscribe((progress) => {
      this.done = [progress.anyCompleted, ...progress.tasks, progress.allCompleted];
      this.gotoTab(progress.currentStep);
    });
  }

  protected start(): void {
    // Marks the welcome as done on this page alone; nothing is sent to the server.
    this.done[0] = true;
    this.gotoTab(1);
    this.tell('Scroll-To-Start');
  }

  protected open(page: string): void {
    void this.router.navigateByUrl(PageUrl.getAppUrl(this.financialYear, page));
  }

  /** Closes the guide. The first time, a tour shows where it is found again. */
  protected close(): void {
    const leave = () => (this.tell('Scroll-To-Start'), this.closeClick.emit());
    // On a mobile the guide closes without the tour, and the question whether it is the first time
    // is not even asked.
    if (this.mobile || !this.intro.isFirstTime('close-wizard')) return leave();
    // Subscribed before the tour starts, so that no exit is missed. The help menu is closed before
    // the guide is left.
    this.intro.onExit.subscribe(() => (this.tell('Close-Help-Menu'), leave()));
    this.intro.start(buildCloseWizard(() => this.tell('Open-Help-Menu')));
  }

  /** Goes to a step. Those up to the present one can be chosen, and beyond it those that are done. */
  private gotoTab(tab: number): void {
    this.tab = tab;
    // With step 2 open and places 0, 1 and 3 done, place 3 can be chosen though it lies ahead,
    // while 4 to 6 are disabled.
    this.tabs = this.steps.map(({ title }, place) => ({
      text: title,
      icon: this.done[place] ? 'success' : 'draft',
      disabled: place > tab && !this.done[place],
    }));
  }

  private tell(message: string): void {
    this.sessionService.getMessageBroadCast().next(message);
  }
}
