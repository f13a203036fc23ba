/** What Google says about the person to whom a token was given. */
export interface GoogleUser {
  email: string;
  name: string;
}

export interface GoogleSignIn {
  /** Asks the issuer; null for a token that is not his, not for us or no longer valid. */
  byIdToken(token: string): Promise<GoogleUser | null>;
  byAccessToken(token: string): Promise<GoogleUser | null>;
}

/** Stands in for the issuer. It knows only tokens such as "test:sara@example.com:Sara", and those only in tests. */
export class GoogleStandIn implements GoogleSignIn {
  constructor(private readonly forTests: boolean) {}

  async byIdToken(token: string): Promise<GoogleUser | null> {
    const [kind, email, name] = token.split(':');
    return this.forTests && kind === 'test' && email ? { email, name: name || email } : null;
  }

  byAccessToken = this.byIdToken;
}
