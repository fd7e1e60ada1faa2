import { demoBusiness } from './demo/business.ts';
import { idOf } from './ids.ts';
import { largeBusiness } from './large.ts';
import type { Desk, Fields, Menu, Rest, Saloon } from './records.ts';
import { Refusal } from './refusal.ts';

export interface Account {
  _id: string;
  email: string;
  password: string;
  full_name: string;
  marketing_consent: boolean;
  /** The business's id; none until the owner has set one up. */
  rest_id?: string;
}

export interface Business {
  rest: Rest;
  menus: Menu[];
  menuVersion: number;
  saloons: Saloon[];
  /** What happened at the desks, oldest first. */
  events: Fields[];
  /** The last check number given out. */
  checkNumber: number;
}

export type Size = 'demo' | 'large';

/** Everything the server knows, in memory. */
export class State {
  readonly accounts: Account[];
  readonly businesses: Business[];

  constructor(size: Size) {
    const business = size === 'large' ? largeBusiness() : demoBusiness();
    this.businesses = [business];
    this.accounts = [
      {
        _id: idOf('account', 'owner'),
        email: 'owner@demo.test',
        password: 'demo1234',
        full_name: 'Lale Aksoy',
        marketing_consent: false,
        rest_id: business.rest._id,
      },
    ];
  }

  businessOf(account: Account): Business | undefined {
    return this.businesses.find((business) => business.rest._id === account.rest_id);
  }
}

export function saloonOf(business: Business, id: unknown): Saloon {
  const saloon = business.saloons.find((one) => one._id === id);
  if (!saloon) throw new Refusal('invalid saloon_id');
  return saloon;
}

export function deskOf(business: Business, id: unknown): Desk {
  for (const saloon of business.saloons) for (const desk of saloon.desks) if (desk._id === id) return desk;
  throw new Refusal('desk not found');
}
