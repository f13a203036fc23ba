/*
 * Leads through three steps that edit one Business and one FinancialYear, and sends both in a
 * single call at the end. The template holds one step at a time, so values survive going back and
 * forth because they live in these two objects and not in the boxes. When the language changes,
 * the objects and the step go into the session's cache, from which the next instance of the page
 * takes them up. A snapshot of an empty form tells whether leaving would lose anything.
 */
import { afterNextRender, Component, ElementRef, inject, Injector, ViewChild } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { Router } from '@angular/router';
import type { Language } from '@common/localization/texts';
import { BusinessService } from '@core/api/business.service';
import { environment } from '@core/environment';
import { TranslatePipe } from '@core/localization/pipes';
import { Business } from '@core/models/business';
import { FinancialYear } from '@core/models/financial-year';
import { PageUrl } from '@core/page-url';
import { SessionService } from '@core/session.service';
import { UiHelperService } from '@core/ui-helper.service';
import { ButtonComponent } from '@kit/buttons/button.component';
import { TextBoxComponent } from '@kit/editors/text-box.component';
import { ValidationGroupDirective } from '@kit/validation/validation-group';
import { TutorialVideoComponent } from '@shared/tutorial-video/tutorial-video.component';
import { UnsavedChangesTracker } from '@shared/unsaved-changes/unsaved-changes-tracker';
import { GoogleTagManagerService } from '@app/signin/google-tag-manager.service';
import { IntroService } from '@shared/tours/intro.service';
import { BusinessFragmentComponent } from './business-fragment.component';
import { FinancialFragmentComponent } from './financial-fragment.component';

/** The work that waits in the session while another language builds the page again. */
interface Begun {
  business: Business;
  financialYear: FinancialYear;
  step: number;
  /**
   * The language in which the work was begun, not the one the page is now shown in.
   */
  language: Language;
}
const begunKey = 'new-business';
/**
 * A function, because each caller needs an object of its own: one is edited while another serves
 * as the empty form for comparison.
 */
const newYear = () => new FinancialYear({ startDate: null, endDate: null });

/** Creates a business with its first year, in three steps and one call. */
@Component({
  selector: 'app-new-business',
  imports: [
    BusinessFragmentComponent,
    ButtonComponent,
    FinancialFragmentComponent,
    TextBoxComponent,
    TranslatePipe,
    TutorialVideoComponent,
    ValidationGroupDirective,
  ],
  template: `
    <section class="panel" [class.narrow]="step === 1">
      <h1>
        {{ 'Setup-New-Business' | translate }} <small>{{ 'Step-X-Of-Y' | translate: step : 3 }}</small>
      </h1>
      @switch (step) {
        @case (1) {
          @if (showTutorial) {
            <h2>{{ 'Watch-Business-Tutorial' | translate }}</h2>
            <app-tutorial-video title="How-To-Create-Business" length="4:56" [videoUrl]="film" />
          }
          <form lgValidationGroup (submit)="step1Complete()">
            <lg-text-box label="Business-Name" required [maxLength]="60" [(value)]="business.name" />
            <div class="buttons">
              <lg-button text="Cancel" look="outlined" (click)="cancel()" />
              <lg-button text="Next" tone="success" look="filled" submit />
            </div>
          </form>
        }
        @case (2) {
          <form (submit)="step2Complete()">
            <app-business-fragment [business]="business" />
            <div class="buttons">
              <lg-button text="Previous" look="outlined" (click)="goTo(1)" />
              <lg-button text="Next" tone="success" look="filled" submit />
            </div>
          </form>
        }
        @case (3) {
          <form (submit)="finish()">
            <app-financial-fragment
              [business]="business"
              [financialYear]="financialYear"
              [inventoryMethodReadonly]="true"
            />
            <div class="buttons">
              <lg-button text="Previous" look="outlined" [disabled]="loading" (click)="goTo(2)" />
              <lg-button text="Setup-Business" tone="success" look="filled" submit [disabled]="loading" />
            </div>
          </form>
        }
      }
    </section>
  `,
  styleUrl: './panel.scss',
})
export class NewBusinessComponent extends UnsavedChangesTracker {
  private readonly sessionService = inject(SessionService);
  /**
   * Undefined on an ordinary visit. The fields below read it and it reads the session service, so
   * this order of initialization has to stay.
   */
  private readonly begun: Begun | undefined = this.sessionService.getCache()[begunKey];
  protected readonly business = this.begun?.business ?? new Business();
  protected readonly financialYear = this.begun?.financialYear ?? newYear();
  protected readonly film = environment.films.newBusiness ?? '';
  protected readonly showTutorial = !!this.film;
  protected step = this.begun?.step ?? 1;
  protected loading = false;
  /**
   * There only while step 2 is shown, as the next one is only in step 3; the assertions in
   * step2Complete() and finish() hold because the forms that call them belong to those steps.
   */
  @ViewChild(BusinessFragmentComponent) private readonly businessComponent?: BusinessFragmentComponent;
  @ViewChild(FinancialFragmentComponent) private readonly financialComponent?: FinancialFragmentComponent;

  private readonly businessService = inject(BusinessService);
  private readonly googleTagManager = inject(GoogleTagManagerService);
  private readonly host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly injector = inject(Injector);
  private readonly router = inject(Router);
  private readonly uiHelperService = inject(UiHelperService);
  /**
   * Sent as the default language of the business. Work begun in English and continued after a
   * switch to Persian still sends English.
   */
  private readonly language = this.begun?.language ?? this.uiHelperService.getLanguage();

  constructor() {
    super();
    // The form is compared with an empty one: what was begun in another language counts as typed too.
    let shown = { business: new Business(), year: newYear() };
    // The object given to the tracker reads shown whenever it is serialized. The snapshot is
    // therefore taken while shown holds empty objects, and the next line puts the real ones in
    // their place for later comparisons. If they were swapped earlier, work taken over from the
    // cache would count as unchanged.
    this.resetSnapshot({ toJSON: () => [{ ...shown.business }, shown.year] });
    shown = { business: this.business, year: this.financialYear };
    this.sessionService.setCurrentBusinessUser(null);
    const cache = this.sessionService.getCache();
    // Taken out once the fields hold it, so that a later visit starts with an empty form.
    delete cache[begunKey];
    this.uiHelperService.languageChanged.pipe(takeUntilDestroyed()).subscribe(() => {
      const { business, financialYear, step, language } = this;
      cache[begunKey] = { business, financialYear, step, language } satisfies Begun;
    });
    // Needed for the first step too, since goTo() also sets the scroll position and the focus.
    this.goTo(this.step);
  }

  /** Nothing is lost while another language builds the page: the new one has it all. */
  override hasChangedDiscardTime(): boolean {
    // Outside a navigation there is no target, and the empty text leaves the decision to the
    // tracker.
    const target = this.router.currentNavigation()?.extractedUrl.toString() ?? '';
    return !target.startsWith(PageUrl.Refresh) && super.hasChangedDiscardTime();
  }

  protected goTo(step: number): void {
    this.step = step;
    // The form of the new step is not in the page yet when step is set, so scrolling and focusing
    // wait for the next rendering. The focus goes to the first input that is not inside a
    // read-only box.
    const begin = () => {
      this.host.scrollTop = 0;
      this.host.querySelector<HTMLElement>('form input:not(.read-only *)')?.focus();
    };
    // Clicks and submits call goTo() outside an injection context, so the injector has to be
    // handed over.
    afterNextRender(begin, { injector: this.injector });
  }

  /**
   * Returning false, as the other submit handlers do, keeps the browser from submitting the form
   * itself and loading the page anew.
   */
  protected step1Complete(): false {
    // Fills the legal name only while it is empty: "Acme" gives "Acme", but a legal name already
    // typed in step 2 survives a step back.
    this.business.legalName ||= this.business.name;
    this.goTo(2);
    return false;
  }

  protected step2Complete(): false {
    if (this.businessComponent!.validate()) this.goTo(3);
    return false;
  }

  protected finish(): false {
    // The check of loading stops a second submit, for instance with the Enter key, from creating
    // the business twice.
    if (!this.financialComponent!.validate() || this.loading) return false;
    this.loading = true;
    const { business, financialYear, language: defaultLanguage } = this;
    this.follow(this.businessService.createBusiness({ business, financialYear, defaultLanguage })).subscribe({
      next: (business) => {
        this.loading = false;
        // What was typed is now stored, so the present state becomes the new basis and the
        // navigation below finds nothing unsaved.
        this.resetSnapshot();
        this.googleTagManager.submit_business();
        this.sessionService.loadBusinessList();
        this.uiHelperService.showWizard(business);
        IntroService.init(business);
        this.messageBox.show({
          title: 'Information',
          text: 'Business-Setup-Successful',
          // A step back leads to no empty form, as if the business were lost.
          onClose: () =>
            void this.router.navigateByUrl(`${PageUrl.StartBusiness}/${business.key}`, { replaceUrl: true }),
        });
      },
      // The page stays on step 3 with all its values, and the button can be used again.
      error: () => (this.loading = false),
    });
    return false;
  }

  protected cancel(): void {
    void this.router.navigateByUrl(PageUrl.Home);
  }
}
