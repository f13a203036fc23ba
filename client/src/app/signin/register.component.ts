/*
 * Registers a new user from a list of described fields, an optional agent code, a captcha and a
 * ticked agreement. The typed values live in an object that outlasts the page, so leaving and
 * coming back loses only the passwords, the tick and the captcha. On submit, valid() checks
 * everything, the request goes out, and a success stores the credential and shows a message that
 * leads on into the app. A failure unlocks the form and renews the captcha.
 */
import { Component, inject, Injectable, QueryList, ViewChild, ViewChildren } from '@angular/core';
import { ActivatedRoute, Router, RouterLink } from '@angular/router';
import { CloudUserService } from '@core/api/cloud-user.service';
import { environment } from '@core/environment';
import { PageUrl } from '@core/page-url';
import { SessionService } from '@core/session.service';
import { UiHelperService } from '@core/ui-helper.service';
import { agent, email, key, phone, user } from '@kit/icons/start-drawings';
import { MessageBoxService } from '@kit/layers/message-box.service';
import type { ValidationRule } from '@kit/types';
import { CenterPagePanelComponent } from '@shared/center-page-panel.component';
import { CampaignParams } from './campaign-params';
import { CaptchaComponent } from './captcha.component';
import { GoogleButtonComponent } from './google-button.component';
import { GoogleTagManagerService } from './google-tag-manager.service';
import { leavesApp } from './leaves-app';
import { LiveTranslatePipe } from './live-translate.pipe';
import { LogoComponent } from './logo.component';
import { allValid, StartFieldComponent } from './start-field.component';

/**
 * Limits both the box and the code from a link.
 */
const agentCodeLength = 6;
const required: ValidationRule = { type: 'required' };

interface Field {
  name: string;
  title: Message;
  kind?: StartFieldComponent['kind'];
  icon: string;
  maxLength?: number;
  autocomplete: string;
  rules: ValidationRule[];
}

/**
 * A function rather than a constant, because the form writes into the object it gets; a shared one
 * would never be blank again.
 */
const blank = (): Record<string, string> => ({
  name: '',
  lastName: '',
  phone: '',
  email: '',
  password: '',
  confirmPassword: '',
  agentCode: '',
});

/** Keeps what somebody has typed who looks at the page for signing in, and comes back. */
@Injectable({ providedIn: 'root' })
class TypedRegistration {
  /**
   * The form writes straight into this object, so nothing has to be saved when the page is left.
   */
  values = blank();
}

@Component({
  selector: 'app-register',
  imports: [
    CaptchaComponent,
    CenterPagePanelComponent,
    GoogleButtonComponent,
    LiveTranslatePipe,
    LogoComponent,
    RouterLink,
    StartFieldComponent,
  ],
  template: `
    <app-center-page-panel>
      <app-logo />
      <form class="start-form" novalidate (submit)="register()">
        <h1>{{ 'Register' | translate }}</h1>
        @for (field of fields; track field.name) {
          <app-start-field
            [title]="field.title"
            [name]="field.name"
            [kind]="field.kind ?? 'text'"
            [icon]="field.icon"
            [maxLength]="field.maxLength ?? null"
            [autocomplete]="field.autocomplete"
            [clearButton]="field.kind === 'password'"
            [rules]="field.rules"
            [value]="values[field.name]"
            (valueChange)="values[field.name] = $event"
          />
        }
        @if (behalfAgent) {
          <app-start-field
            title="Agent-Code"
            name="agentCode"
            kind="email"
            autocomplete="off"
            [icon]="icons.agent"
            [maxLength]="agentCodeLength"
            [rules]="[]"
            [value]="values['agentCode']"
            (valueChange)="values['agentCode'] = $event"
          />
        } @else {
          <button type="button" class="link" (click)="behalfAgent = true">
            {{ 'Register-Behalf-Of-Agent' | translate }}
          </button>
        }
        <app-captcha (valueChange)="captcha = $event" (keyChange)="captchaKey = $event" />
        <label class="accept">
          <input
            #accept
            type="checkbox"
            name="accept"
            [checked]="accepted"
            [attr.aria-invalid]="acceptFault"
            (change)="accepted = accept.checked; acceptFault = false"
          />
          @if (terms) {
            <a target="_blank" [href]="terms">{{ 'Agree-Terms-And-Condition' | translate }}</a>
          } @else {
            {{ 'Agree-Terms-And-Condition' | translate }}
          }
        </label>
        @if (acceptFault) {
          <p class="fault" role="alert">{{ 'Must-Agree-Terms' | translate }}</p>
        }
        <button type="submit" class="start-button main" [disabled]="loading">{{ 'Register' | translate }}</button>
        <app-google-button />
        <a [routerLink]="pageUrl.Login">{{ 'Register-Already-Registered' | translate }}</a>
      </form>
    </app-center-page-panel>
  `,
  styles: `
    .accept {
      display: flex;
      align-items: center;
      gap: 8px;
      margin-top: 12px;
      min-height: var(--lg-check);
    }
    input {
      width: 16px;
      height: 16px;
      accent-color: var(--lg-accent);
    }
    .fault {
      margin: 4px 0 0;
      color: var(--lg-red);
      font-size: var(--lg-small);
    }
  `,
})
export class RegisterComponent {
  private readonly typed = inject(TypedRegistration);
  /**
   * Object.assign returns its first argument, so this is the kept object itself and not a copy.
   * The two passwords are emptied whenever the page is built.
   */
  protected readonly values = Object.assign(this.typed.values, { password: '', confirmPassword: '' });
  /**
   * The template draws the boxes in this order. The email is the one field without the required
   * rule, and the phone must have exactly 11 digits. The comparison target is a function, so the
   * confirmation is held against the password as it stands at the time of the check.
   */
  protected readonly fields: Field[] = [
    {
      name: 'name',
      title: 'Name',
      icon: user,
      maxLength: 30,
      autocomplete: 'given-name',
      rules: [required, { type: 'stringLength', min: 3, max: 30 }],
    },
    {
      name: 'lastName',
      title: 'LastName',
      icon: user,
      maxLength: 50,
      autocomplete: 'family-name',
      rules: [required, { type: 'stringLength', min: 3, max: 50 }],
    },
    {
      name: 'phone',
      title: 'Mobile',
      kind: 'tel',
      icon: phone,
      maxLength: 11,
      autocomplete: 'tel-national',
      rules: [required, { type: 'stringLength', min: 11, max: 11 }, { type: 'numeric' }],
    },
    {
      name: 'email',
      title: 'Email',
      kind: 'email',
      icon: email,
      autocomplete: 'email',
      rules: [{ type: 'email' }],
    },
    {
      name: 'password',
      title: 'Password',
      kind: 'password',
      icon: key,
      autocomplete: 'new-password',
      rules: [required, { type: 'password' }],
    },
    {
      name: 'confirmPassword',
      title: 'Confirm-Password',
      kind: 'password',
      icon: key,
      autocomplete: 'new-password',
      rules: [required, { type: 'compare', comparisonTarget: () => this.values['password'] }],
    },
  ];
  /**
   * Opens the box at once for a code kept from an earlier visit. A code that a link brings is set
   * later, in the constructor, and so doesn't open it on the first visit.
   */
  protected behalfAgent = !!this.values['agentCode'];
  /**
   * Kept in the component and not with the typed values, so the terms must be agreed to on each
   * visit.
   */
  protected accepted = false;
  protected acceptFault = false;
  protected captcha = '';
  protected captchaKey = '';
  protected loading = false;
  protected readonly agentCodeLength = agentCodeLength;
  protected readonly icons = { agent };
  protected readonly pageUrl = PageUrl;
  protected readonly terms = environment.terms;
  @ViewChild(CaptchaComponent) private readonly captchaComponent!: CaptchaComponent;
  /**
   * Includes the agent code's box once that is drawn, but not the captcha's field, which valid()
   * adds.
   */
  @ViewChildren(StartFieldComponent) private readonly boxes!: QueryList<StartFieldComponent>;
  private readonly cloudUserService = inject(CloudUserService);
  private readonly events = inject(GoogleTagManagerService);
  private readonly messageBox = inject(MessageBoxService);
  private readonly router = inject(Router);
  private readonly uiHelperService = inject(UiHelperService);

  constructor() {
    inject(SessionService).registerWindow(leavesApp);
    // An agent's link brings the code along; it counts even while its box is not shown.
    inject(ActivatedRoute).queryParamMap.subscribe((query) => {
      // A link with agent=ABCDEFGH gives ABCDEF. Without the parameter, a code typed before stays
      // as it is.
      const code = query.get('agent');
      if (code) this.values['agentCode'] = code.slice(0, agentCodeLength);
    });
  }

  /**
   * False keeps the browser from sending the form itself and reloading the page.
   */
  protected register(): false {
    if (this.loading || !this.valid()) return false;
    this.loading = true;
    // The confirmation is left out: it is only compared here and never sent.
    const { name, lastName, email, phone, password, agentCode } = this.values;
    const { captcha, captchaKey } = this;
    const queryString = CampaignParams.getCampaignParams();
    this.cloudUserService
      .register({ name, lastName, email, phone, password, agentCode, captcha, captchaKey, queryString })
      .subscribe({
        next: (answer) => {
          this.loading = false;
          // Replaces the kept object, so the next visit starts blank. The form on screen still
          // holds the old one, and its boxes don't empty behind the message.
          this.typed.values = blank();
          // Stored before the message appears, so the credential is in place when either way out
          // of it opens the next page.
          this.uiHelperService.storeCredential(answer);
          this.events.sign_up();
          const enter = () => void this.router.navigateByUrl(PageUrl.Authorized);
          // Both ways of ending the message lead on, so closing it doesn't leave the user on a
          // form already sent.
          this.messageBox.show({ text: 'Registration-Successful', onOK: enter, onClose: enter });
        },
        error: () => {
          this.loading = false;
          // The typed values stay, so only the captcha has to be solved again.
          this.captchaComponent.refresh();
        },
      });
    return false;
  }

  private valid(): boolean {
    const fieldsValid = allValid([...this.boxes, this.captchaComponent.field]);
    // Set whatever the fields gave, so one submit can point out a wrong field and a missing tick
    // together.
    this.acceptFault = !this.accepted;
    return fieldsValid && this.accepted;
  }
}
