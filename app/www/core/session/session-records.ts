/** The business's settings, a flat map read and written through `RestSettingsService`. */
export type RestSettings = Record<string, unknown>;

/** A staff member. `email` is the name that identifies the member and is written into records as the actor. */
export interface Personnel {
  email: string;
  name?: string;
  full_name?: string;
  /** The PIN as the server sends it; copies stored on the device hold the three `pin_` fields instead. */
  pass?: string | number | null;
  pin_salt?: string;
  pin_digest?: string;
  pin_length?: number;
  /** Another member's longer PIN begins with this one. */
  pin_begins_longer?: boolean;
  permissions?: Record<string, unknown>;
  [permission: string]: unknown;
}

/** The business. */
export interface Rest {
  _id: string;
  name?: string;
  settings?: RestSettings;
  personels?: Personnel[];
  logo?: string[];
  [field: string]: unknown;
}

/** The owner account as sign-in, session check and business creation return it. */
export interface SessionUser {
  email: string;
  full_name?: string;
  rest_id?: string;
  rest?: Rest;
  access_token?: string;
  refresh_token?: string;
  token_refreshed?: boolean;
  marketing_consent?: boolean;
  [field: string]: unknown;
}

/** Asks `AuthService` to end the session; nobody else ends one. */
export interface SessionTerminationRequest {
  source: 'http' | 'socket' | 'auth' | 'manual';
  reason: string;
}
