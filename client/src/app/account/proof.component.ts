import { Component } from '@angular/core';
import type { HttpFailure } from '@core/http-request';
import { catchError, EMPTY, type Observable } from 'rxjs';
import { ChangeAddressComponent } from './change-address.component';
import { ShowPasswordComponent } from './show-password.component';

/** What the server may want first: a code that goes to the confirmed addresses, or the password. */
const proofs = ['Change-Email-Phone-Hint', 'Change-Needs-Password'] as const;
type Proof = (typeof proofs)[number];

/** The windows in which people prove that an account is their own, before they change what opens it. */
@Component({
  selector: 'app-proof',
  imports: [ChangeAddressComponent, ShowPasswordComponent],
  template: `
    @if (wanted?.proof === 'Change-Email-Phone-Hint') {
      <app-change-address (close)="wanted = null" (changeKey)="give($event)" />
    } @else if (wanted) {
      <app-show-password (close)="wanted = null" (shown)="give('')" />
    }
  `,
})
export class ProofComponent {
  protected wanted: { proof: Proof; given: (changeKey: string) => void } | null = null;

  /** Opens the window for a proof. `given` goes on once it was given, with the key that a code has brought. */
  ask(proof: Proof, given: (changeKey: string) => void): void {
    this.wanted = { proof, given };
  }

  /** Opens the window for what the server wants first, in place of telling the user so. */
  whenRefused<T>(given: (changeKey: string) => void) {
    return catchError<T, Observable<never>>((failure: HttpFailure) => {
      const proof = proofs.find((one) => one === failure.error);
      if (!proof) throw failure;
      this.ask(proof, given);
      return EMPTY;
    });
  }

  protected give(changeKey: string): void {
    const { given } = this.wanted!;
    this.wanted = null;
    given(changeKey);
  }
}
