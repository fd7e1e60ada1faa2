import { createHmac, randomBytes, randomUUID, timingSafeEqual } from 'node:crypto';

export interface TokenPair {
  access_token: string;
  refresh_token: string;
}

interface Claims {
  sub: string;
  /** The sign-in that the token goes back to. */
  session: string;
  use: 'access' | 'refresh';
  id: string;
  round: number;
  iat: number;
  exp: number;
}

const defaultAccessSeconds = 12 * 60 * 60;
const refreshSeconds = 30 * 24 * 60 * 60;

/** Issues JSON Web Tokens, renews them and tells whose they are. A refresh token serves once. */
export class Tokens {
  accessSeconds = defaultAccessSeconds;
  private readonly key = randomBytes(32);
  private readonly spent = new Set<string>();
  private round = 0;

  issue(account: string, session: string = randomUUID()): TokenPair {
    const sign = (use: Claims['use'], seconds: number) => {
      const iat = Math.floor(Date.now() / 1000);
      const claims: Claims = {
        sub: account,
        session,
        use,
        id: randomUUID(),
        round: this.round,
        iat,
        exp: iat + seconds,
      };
      const content = `${encode({ alg: 'HS256', typ: 'JWT' })}.${encode(claims)}`;
      return `${content}.${this.signature(content)}`;
    };
    return {
      access_token: sign('access', this.accessSeconds),
      refresh_token: sign('refresh', refreshSeconds),
    };
  }

  /** A new pair for a refresh token that was not used yet, else null. */
  renew(refreshToken: string): TokenPair | null {
    const claims = this.read(refreshToken, 'refresh');
    if (!claims || claims.exp <= Date.now() / 1000 || this.spent.has(claims.id)) return null;
    this.spent.add(claims.id);
    return this.issue(claims.sub, claims.session);
  }

  /** The account that an access token stands for, or why it stands for none. */
  check(accessToken: string): { account: string } | { refused: string } {
    const claims = this.read(accessToken, 'access');
    if (!claims) return { refused: 'invalid token' };
    if (claims.round < this.round || claims.exp <= Date.now() / 1000) return { refused: 'token has expired' };
    return { account: claims.sub };
  }

  /**
   * Whose session the token belongs to, even if the token itself ran out: a till that wakes up in the morning
   * joins its rooms first and renews its token a moment later.
   */
  sessionOf(accessToken: string): string | null {
    return this.read(accessToken, 'access')?.sub ?? null;
  }

  /** Ends the sign-in that the token goes back to, with all its tokens. */
  endSession(token: string): void {
    const claims = this.read(token, 'refresh') ?? this.read(token, 'access');
    if (claims) this.spent.add(claims.session);
  }

  expireAll(): void {
    this.round++;
  }

  reset(): void {
    this.accessSeconds = defaultAccessSeconds;
  }

  private read(token: string, use: Claims['use']): Claims | null {
    const [head, body, signature] = token.split('.');
    if (!head || !body || !signature) return null;
    const expected = Buffer.from(this.signature(`${head}.${body}`));
    const given = Buffer.from(signature);
    if (given.length !== expected.length || !timingSafeEqual(given, expected)) return null;
    const claims = JSON.parse(Buffer.from(body, 'base64url').toString()) as Claims;
    return claims.use === use && !this.spent.has(claims.session) ? claims : null;
  }

  private signature(content: string): string {
    return createHmac('sha256', this.key).update(content).digest('base64url');
  }
}

function encode(value: unknown): string {
  return Buffer.from(JSON.stringify(value)).toString('base64url');
}
