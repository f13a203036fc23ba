import type { BankRequest, FaraboomService } from '@core/api/faraboom.service';
import { HttpService } from '@core/http.service';
import type { Bank } from '@core/models/bank';
import type { Business } from '@core/models/business';
import type { FinancialYear } from '@core/models/financial-year';
import type { BankConnection } from '@core/models/open-banking';
import { notifyError } from '@kit/layers/notify';
import { filter, finalize, interval, Subject, type Subscription, take } from 'rxjs';

/** The connection to one account at its bank: made in the bank's own window, and renewed before it runs out. */
export class BankLink {
  bank: Bank | null = null;
  loading = false;
  /** The address of the bank's login page, while the browser has not let it open. */
  blockedLogin = '';
  /** Tells the seconds that the access lasts from now; 0 when there is none. */
  readonly changed = new Subject<number>();
  private bankToConnect: Bank | null = null;
  /** Whether a renewal was asked for, which is done once in each countdown. */
  private refreshed = false;
  private lasts = 0;
  private call?: Subscription;
  private watch?: Subscription;

  constructor(
    private readonly api: FaraboomService,
    private readonly business: Business,
    private readonly year: FinancialYear,
  ) {}

  load(): void {
    this.follow(this.api.getConnectionList(this.business, this.year), () => this.drop());
  }

  connect(account: Bank): void {
    this.bankToConnect = account;
    this.blockedLogin = '';
    this.run(this.api.startLogin(this.business, this.year, { bankCode: account.code }), (answer) => {
      const address = URL.parse(answer, new URL(HttpService.apiUrl, location.href));
      if (address && /^https?:$/.test(address.protocol)) this.openLogin(address.href);
      else notifyError('Bank-Login-Address-Invalid');
    });
  }

  /** Opens the bank's login. The bank tells nothing of it: when its window is gone, a renewal shows what came of it. */
  openLogin(address: string): void {
    const login = window.open(address, '_blank', 'height=600, width=600');
    this.blockedLogin = login ? '' : address;
    this.watch?.unsubscribe();
    if (!login) return;
    this.watch = interval(200)
      .pipe(
        filter(() => login.closed),
        take(1),
      )
      .subscribe(() => this.refresh());
  }

  processCountdown(secondsLeft: number): void {
    // A page in the background gets a tick a minute, which may leap over the last half minute.
    const due = secondsLeft < 30 && (secondsLeft > 0 || this.lasts >= 30);
    if (this.refreshed || !due) return;
    this.refreshed = true;
    this.refresh();
  }

  /** Ends the connection, and shows so at once; if the call fails, the server says how things stand. */
  disconnect(): void {
    const bankCode = this.bank?.code;
    if (!bankCode) return;
    this.drop();
    this.run(
      this.api.disconnect(this.business, this.year, { bankCode }),
      () => {},
      () => this.load(),
    );
  }

  end(): void {
    this.call?.unsubscribe();
    this.watch?.unsubscribe();
  }

  private refresh(): void {
    const account = this.bankToConnect ?? this.bank;
    if (account) this.follow(this.api.refreshToken(this.business, this.year, { bankCode: account.code }));
  }

  private follow(request: BankRequest<BankConnection[]>, none = () => {}): void {
    const keep = ([connection]: BankConnection[]) => {
      if (!connection) return none();
      this.bank = connection.bank;
      this.refreshed = false;
      this.lasts = Math.floor(connection.expiresIn);
      this.changed.next(this.lasts);
    };
    this.run(request, keep, () => this.drop());
  }

  private drop(): void {
    this.bank = this.bankToConnect = null;
    this.changed.next(0);
  }

  /** Makes a call, which takes the place of the one before: a late renewal must not undo a disconnect. */
  private run<T>(request: BankRequest<T>, done: (data: T) => void, failed = () => {}): void {
    this.call?.unsubscribe();
    this.loading = true;
    this.call = request
      .asObservable()
      .pipe(finalize(() => (this.loading = false)))
      .subscribe({
        next: ({ success, data, errorMessage }) => {
          if (success) return done(data);
          if (errorMessage) notifyError(errorMessage);
          failed();
        },
        error: failed,
      });
  }
}
