/*
 * Registers owners, signs them in and keeps their accounts. Registration leaves an account
 * unverified until its emailed address is confirmed with a code. Login, confirmation and password
 * reset all end in `startSession`, which issues the tokens; refresh only renews a pair. Accounts
 * and codes live in the server's state, and addresses are compared trimmed and in lower case.
 */
import type { AccountCall, Call, Routes } from '../calls.ts';
import { newId } from '../ids.ts';
import { Refusal } from '../refusal.ts';
import type { LocalServer } from '../server.ts';
import type { Account } from '../state.ts';
import type { TokenPair } from '../tokens.ts';

/** How long the pages let people wait before they may ask for another code; nobody is refused for asking earlier. */
const wait = { wait_seconds: 45 };

export const signIn: Routes<Call> = {
  'POST /auth/login': ({ server, body }) => {
    if (!body['email'] || !body['password']) throw new Refusal('email and password are required');
    const account = accountWith(server, body['email']);
    // An unknown address yields undefined, which never equals the non-empty password, so both
    // mistakes get the same message.
    if (account?.password !== body['password']) throw new Refusal('invalid email or password');
    if (!account.verified) {
      // Reached only with the right password; the new code is on its way before the refusal tells
      // the page to ask for it.
      sendCode(server, account.email, 'verify');
      throw new Refusal('EMAIL_NOT_VERIFIED', { email_verification_required: true, email: account.email });
    }
    return startSession(server, account);
  },

  'POST /auth/register': ({ server, body }) => {
    const email = addressIn(body['email']);
    if (!email || !body['password'] || !body['kvkk_accepted']) throw new Refusal('invalid user data');
    const known = accountWith(server, email);
    if (known?.verified) throw new Refusal('this email is already registered');
    // Registering an unverified address again keeps its `_id` but takes the new password and
    // names.
    const account: Account = {
      _id: known?._id ?? newId(),
      email,
      password: String(body['password']),
      first_name: String(body['first_name'] ?? '').trim(),
      last_name: String(body['last_name'] ?? '').trim(),
      phone: String(body['phone'] ?? ''),
      phone_country: (body['phone_details'] as { code?: string } | undefined)?.code,
      marketing_consent: body['marketing_consent'] === true,
      verified: false,
    };
    // Changed in place, so the list keeps one entry per address.
    if (known) Object.assign(known, account);
    else server.state.accounts.push(account);
    sendCode(server, email, 'verify');
    return { email, ...wait };
  },

  'POST /auth/verify-email': ({ server, body }) => {
    const account = accountWith(server, body['email']);
    if (!account) throw new Refusal('user not found');
    if (account.verified) throw new Refusal('ALREADY_VERIFIED');
    // The result is ignored: only a throw from `use` keeps the account from being verified.
    server.state.codes.use(account.email, 'verify', body['code']);
    account.verified = true;
    return startSession(server, account);
  },

  'POST /auth/resend-code': ({ server, body }) => {
    const account = accountWith(server, body['email']);
    // Unknown and already verified addresses get no code, yet the same answer.
    if (account && !account.verified) sendCode(server, account.email, 'verify');
    return wait;
  },

  /** Answers alike for every address, so that nobody learns who has an account. */
  'POST /auth/forgot-password': ({ server, body }) => {
    const account = accountWith(server, body['email']);
    if (account && !account.verified) {
      sendCode(server, account.email, 'verify');
      throw new Refusal('EMAIL_NOT_VERIFIED');
    }
    if (account) sendCode(server, account.email, 'reset');
    return wait;
  },

  'POST /auth/reset-password': ({ server, body }) => {
    const password = String(body['password'] ?? '');
    // Checked before the code is used: "12345" is refused without touching the code, "123456" goes
    // on.
    if (password.length < 6) throw new Refusal('PASSWORD_TOO_SHORT');
    const email = addressIn(body['email']);
    server.state.codes.use(email, 'reset', body['code']);
    const account = accountWith(server, email);
    if (!account) throw new Refusal('user not found');
    account.password = password;
    return startSession(server, account);
  },

  'POST /auth/refresh': ({ server, token }) => {
    // Here the request's bearer token has to be the refresh token.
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
  'GET /auth/me': ({ server, account }) => record(server, account),

  'POST /auth/marketing_consent': ({ account, body }) => {
    // Only a literal true counts; the string "true" switches consent off.
    account.marketing_consent = body['enabled'] === true;
    return { marketing_consent: account.marketing_consent };
  },

  /** The account goes after 30 days, unless its owner signs in again. */
  'POST /auth/request_delete': ({ account }) => {
    account.deletion_requested_at = new Date().toISOString();
    return {};
  },
};

/** Signs the owner in: the account with its business and new tokens. */
export function startSession(server: LocalServer, account: Account) {
  // Any new session withdraws a pending deletion request.
  delete account.deletion_requested_at;
  // An owner without a business leaves the previously played one in place.
  server.state.played = server.state.businessOf(account) ?? server.state.played;
  return record(server, account, server.tokens.issue(account._id));
}

/**
 * The undefined `password` overrides the spread one and vanishes when the answer becomes JSON.
 * Without `tokens` nothing is added, as for `/auth/me`. An empty last name leaves "Ada", not "Ada
 * ".
 */
function record(server: LocalServer, account: Account, tokens?: TokenPair) {
  return {
    ...account,
    password: undefined,
    full_name: `${account.first_name} ${account.last_name}`.trim(),
    rest: server.state.businessOf(account)?.rest,
    token_refreshed: false,
    ...tokens,
  };
}

function accountWith(server: LocalServer, email: unknown): Account | undefined {
  // Only the argument is normalised, so stored addresses must already be: " ABC " finds "abc".
  return server.state.accounts.find((account) => account.email === addressIn(email));
}

/**
 * A missing address becomes an empty string, which registration refuses.
 */
function addressIn(email: unknown): string {
  return String(email ?? '')
    .trim()
    .toLowerCase();
}

function sendCode(server: LocalServer, email: string, purpose: 'verify' | 'reset'): void {
  // The purpose must be the one later given to `codes.use`.
  const { code } = server.state.codes.send(email, purpose);
  server.say(`The code for ${email} is ${code}`);
}
