import type { Business } from './business.ts';
import { Codes } from './codes.ts';
import { demoBusiness } from './demo/business.ts';
import { largeBusiness } from './demo/large-business.ts';
import { idOf } from './ids.ts';
import type { Job } from './jobs.ts';
import { LinkedScreens } from './linked-screens.ts';
import type { Fields } from './records.ts';
import type { ImportJob } from './routes/menu-import.ts';

export interface Account {
  _id: string;
  email: string;
  password: string;
  first_name: string;
  last_name: string;
  phone: string;
  /** By its two letters, such as "TR". */
  phone_country?: string;
  marketing_consent: boolean;
  /** The e-mail address is confirmed. */
  verified: boolean;
  deletion_requested_at?: string;
  /** The business's id; none until the owner has set one up. */
  rest_id?: string;
}

/** Everything the server knows, in memory. */
export class State {
  readonly accounts: Account[];
  readonly businesses: Business[];
  /** Whose guests, platforms and devices one plays: the business of the owner who signed in last. */
  played: Business;
  readonly codes = new Codes();
  readonly screens = new LinkedScreens();
  /** When each till last asked for anything. */
  readonly heardAt = new Map<string, number>();
  readonly importJobs = new Map<string, ImportJob>();
  /** What goes on between the business and outside services. */
  readonly jobs = new Map<string, Job>();
  /** The outside services that have let the business in. */
  readonly signedInAt = new Set<'qapera' | 'reztoran'>();
  /** Of the business at the marketplace. */
  sellerAccount: Fields = {};
  /** The money that left a guest's card or purse, as stand-in devices and tests tell it. */
  readonly charges: Fields[] = [];
  /** Those that terminals have printed for the orders of platforms. */
  readonly fiscalReceipts: Fields[] = [];
  /** What becomes of the gifts in the next order, when they cannot be given. */
  prizeTrouble?: 'PRIZE_SKIPPED' | 'PRIZE_NOT_AVAILABLE';
  /** Which approvals the deletion of a line needs ("notice", "sms"), and those that were asked for. */
  readonly deleteApprovals = { channels: [] as string[], given: new Map<string, boolean>() };
  /** What every manager answers, and after how long. */
  manager: { answer: 'yes' | 'no' | 'nothing'; delayMs: number; message: string } = {
    answer: 'yes',
    delayMs: 4000,
    message: '',
  };
  /** What pages have named that had it printed: it comes out once. */
  readonly printed = new Set<string>();
  /** Uploaded files by name. */
  readonly files = new Map<string, Blob>();

  /** `url` is the server's own, for the pictures of its menu. */
  constructor(size: 'demo' | 'large', url: string) {
    const business = size === 'large' ? largeBusiness(url) : demoBusiness(url);
    this.businesses = [business];
    this.played = business;
    this.accounts = [
      {
        _id: idOf('account', 'owner'),
        email: 'owner@demo.test',
        password: 'demo1234',
        first_name: 'Lale',
        last_name: 'Aksoy',
        phone: '5321234567',
        marketing_consent: false,
        verified: true,
        rest_id: business.rest._id,
      },
    ];
  }

  businessOf(account: Account): Business | undefined {
    return this.businesses.find((business) => business.rest._id === account.rest_id);
  }
}
