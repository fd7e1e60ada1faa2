import type { WorkingDay } from './platforms/platforms.ts';
import type { BusinessDay, Expense } from './business-days.ts';
import type { Claim } from './claims.ts';
import type { Loyalty } from './loyalty.ts';
import type { PlatformOrder } from './platforms/platform-order.ts';
import type { PrepOrder } from './prep-queue.ts';
import {
  DeskStatus,
  type Customer,
  type Desk,
  type Fields,
  type Line,
  type Menu,
  type Receipt,
  type Rest,
  type Saloon,
} from './records.ts';
import { Refusal } from './refusal.ts';
import type { ImportJob } from './routes/menu-import.ts';

export interface Business {
  rest: Rest;
  menus: Menu[];
  menuVersion: number;
  saloons: Saloon[];
  /** What happened at the desks, oldest first. */
  events: Fields[];
  /** What guests asked from their tables, oldest first. */
  guestRequests: Fields[];
  /** What guests and waiters ordered by phone, oldest first. */
  guestOrders: GuestOrder[];
  /** What one till said it would do for all. */
  claims: Map<string, Claim>;
  /** The money taken, oldest first. */
  receipts: Receipt[];
  /** Oldest first; only the last one may be open. */
  days: BusinessDay[];
  /** Oldest first. */
  expenses: Expense[];
  /** What the kitchen makes for direct sales, oldest first. */
  prepOrders: PrepOrder[];
  /** What delivery platforms have sold, oldest first. */
  platformOrders: PlatformOrder[];
  /** The branches that take no orders there now. */
  closedBranches: Set<string>;
  /** What the business has sent to Trendyol Go, by branch. */
  branchHours: Map<string, WorkingDay[]>;
  /** The drawings of the rooms, by room. */
  floorPlans: Map<string, Fields>;
  customers: Customer[];
  loyalty: Loyalty;
  /** The lists of reasons and quick notes. */
  presets: Record<string, Fields[]>;
  /** The rooms whose tables come with the totals of their checks, and without the lines. */
  totalsOnly: Set<string>;
  /** The last one given to a check; with each business day they begin anew. */
  checkNumber: number;
  importJob?: ImportJob;
}

/** `isSeen` once somebody has looked at it. */
export interface GuestOrder {
  id: string;
  /** By a waiter with the waiter app; else by a guest. */
  isWaiters: boolean;
  deskId: string;
  desk: string;
  room: string;
  by: string;
  code: string;
  items: Line[];
  total: number;
  createdAt: string;
  isSeen: boolean;
  isRead: boolean;
}

export function businessWith(
  known: Pick<Business, 'rest' | 'menus' | 'saloons'> & Partial<Business>,
): Business {
  return {
    menuVersion: 1,
    events: [],
    guestRequests: [],
    guestOrders: [],
    claims: new Map(),
    receipts: [],
    days: [],
    expenses: [],
    prepOrders: [],
    platformOrders: [],
    closedBranches: new Set(),
    branchHours: new Map(),
    floorPlans: new Map(),
    customers: [],
    loyalty: {
      welcome: { active: false, saved: false, amount: 0, discount_type: 'percent' },
      punch: { active: false, count: 0, items: [], campaigns: [] },
      members: [],
    },
    presets: {},
    totalsOnly: new Set(),
    checkNumber: 0,
    ...known,
  };
}

export function freeDesk(_id: string, name: string, restId: string, saloonId: string): Desk {
  return {
    _id,
    name,
    status: DeskStatus.free,
    room_id: saloonId,
    rest: restId,
    rest_id: restId,
    temp: false,
    locked_by: null,
  };
}

const ofGuests = [
  ...['adisyon', 'user', 'opened_at', 'utc_opened_at', 'siparis_ekrani', 'online_pending'],
  ...['pos_paying_until', 'discount', 'luser_id', 'luser_tel', 'fiscal_receipt'],
];

/** The guests are gone: their check and what they had asked for go too. */
export function freeTable(business: Business, desk: Desk): void {
  for (const field of ofGuests) delete desk[field];
  desk.status = DeskStatus.free;
  desk.locked_by = null;
  for (const request of business.guestRequests) if (request['desk_id'] === desk._id) request['read'] = true;
  for (const order of business.guestOrders) if (order.deskId === desk._id) order.isSeen = true;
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
