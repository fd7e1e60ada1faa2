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
const defaultReuseMs = 60_000;
const refreshSeconds = 30 * 24 * 60 * 60;

/** Issues JSON Web Tokens, renews them and tells whose they are. */
export class Tokens {
  accessSeconds = defaultAccessSeconds;
  reuseMs = defaultReuseMs;
  private readonly key = process.env['KAVRO_TOKEN_KEY'] ?? randomBytes(32);
  /** Refresh tokens and when they were used first. */
  private readonly used = new Map<string, number>();
  private readonly endedSessions = new Set<string>();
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

  /** A used refresh token serves for another minute: the answer that brought the next one may have got lost. */
  renew(refreshToken: string): TokenPair | null {
    const claims = this.read(refreshToken, 'refresh');
    if (!claims || claims.exp <= Date.now() / 1000) return null;
    const firstUse = this.used.get(claims.id) ?? Date.now();
    this.used.set(claims.id, firstUse);
    if (Date.now() - firstUse > this.reuseMs) return null;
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

  /** The sign-in that the token goes back to: each till has its own. */
  signInOf(accessToken: string): string {
    return this.read(accessToken, 'access')?.session ?? '';
  }

  /** Ends the sign-in that the token goes back to, with all its tokens. */
  endSession(token: string): void {
    const claims = this.read(token, 'refresh') ?? this.read(token, 'access');
    if (claims) this.endedSessions.add(claims.session);
  }

  expireAll(): void {
    this.round++;
  }

  reset(): void {
    this.accessSeconds = defaultAccessSeconds;
    this.reuseMs = defaultReuseMs;
  }

  private read(token: string, use: Claims['use']): Claims | null {
    const [head, body, signature] = token.split('.');
    if (!head || !body || !signature) return null;
    const expected = Buffer.from(this.signature(`${head}.${body}`));
    const given = Buffer.from(signature);
    if (given.length !== expected.length || !timingSafeEqual(given, expected)) return null;
    const claims = JSON.parse(Buffer.from(body, 'base64url').toString()) as Claims;
    return claims.use === use && !this.endedSessions.has(claims.session) ? claims : null;
  }

  private signature(content: string): string {
    return createHmac('sha256', this.key).update(content).digest('base64url');
  }
}

function encode(value: unknown): string {
  return Buffer.from(JSON.stringify(value)).toString('base64url');
}
