/*
 * Answers sign-in, token renewal, sign-out and the account's own data for the local server. Routes
 * in `signIn` work from the body or the bare token, while those in `account` are handed an account
 * already found. Tokens come from `server.tokens`, and a `Refusal` ends a call early.
 */
import { Refusal } from './refusal.ts';
import type { AccountCall, Call, Routes } from './routes.ts';
import type { LocalServer } from './server.ts';
import type { Account } from './state.ts';
import type { TokenPair } from './tokens.ts';

export const signIn: Routes<Call> = {
  'POST /auth/login': ({ server, body }) => {
    if (!body['email'] || !body['password']) throw new Refusal('email and password are required');
    const account = accountWith(server, body['email']);
    if (!account || account.password !== body['password']) throw new Refusal('invalid email or password');
    return session(server, account, server.tokens.issue(account._id));
  },

  'POST /auth/refresh': ({ server, token }) => {
    const pair = server.tokens.renew(token);
    if (!pair) throw new Refusal('invalid refresh token');
    return pair;
  },

  'POST /auth/logout': ({ server, token }) => {
    server.tokens.endSession(token);
    return {};
  },
};

export const account: Routes<AccountCall> = {
  'GET /auth/me': ({ server, account }) => session(server, account),

  'POST /auth/marketing_consent': ({ account, body }) => {
    // Only a real `true` gives consent; "true", 1 or a missing field withdraws it.
    account.marketing_consent = body['enabled'] === true;
    return { marketing_consent: account.marketing_consent };
  },
};

/** The account as every sign-in returns it: with its business and, when they are new, its tokens. */
function session(server: LocalServer, account: Account, tokens?: TokenPair) {
  // Order matters: `password` must follow the spread to blank it, and JSON then drops the
  // undefined field.
  return {
    ...account,
    password: undefined,
    rest: server.state.businessOf(account)?.rest,
    token_refreshed: false,
    ...tokens,
  };
}

function accountWith(server: LocalServer, email: unknown): Account | undefined {
  // Only the typed address is normalised, so stored ones must already be trimmed and in lower
  // case.
  const wanted = String(email).trim().toLowerCase();
  return server.state.accounts.find((account) => account.email === wanted);
}
