/** What Google says about the person to whom a token was given. */
export interface GoogleUser {
  email: string;
  name: string;
}

export interface GoogleSignIn {
  /** Asks Google whose token it is; null for one that isn't Google's, isn't for us or is no longer valid. */
  byIdToken(token: string): Promise<GoogleUser | null>;
  byAccessToken(token: string): Promise<GoogleUser | null>;
}

/** Stands in for Google. It knows only tokens such as "test:sara@example.com:Sara", and those only in tests. */
export class GoogleStandIn implements GoogleSignIn {
  constructor(private readonly forTests: boolean) {}

  async byIdToken(token: string): Promise<GoogleUser | null> {
    const [kind, email, name] = token.split(':');
    return this.forTests && kind === 'test' && email ? { email, name: name || email } : null;
  }

  byAccessToken = this.byIdToken;
}
