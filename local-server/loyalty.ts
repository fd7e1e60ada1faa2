import type { Business } from './business.ts';
import { sum } from './checks.ts';
import { newId } from './ids.ts';
import type { Desk, Fields, Line } from './records.ts';

/** The stamp card, the gift to new guests, and everybody who has a card. */
export interface Loyalty {
  welcome: { active: boolean; saved: boolean; amount: number; discount_type: 'percent' | 'price' };
  punch: { active: boolean; count: number; items: { _id: string; name: string }[]; campaigns: Campaign[] };
  members: Member[];
}

interface Campaign {
  _id: string;
  /** The stamp that earns one of the gifts. */
  count: number;
  gifts: { _id: string; item_id: string; item_name: string }[];
}

export interface Member {
  _id: string;
  tel: string;
  tel_hidden: boolean;
  first_name: string;
  last_name: string;
  stamp: number;
  /** Earned and not taken yet. */
  prizes: { _id: string; campaign: string }[];
}

/** Whose card lies on the table. Before the first order the desk itself knows it. */
export function memberAt({ loyalty }: Business, desk: Desk): Member | undefined {
  const id = desk.adisyon?.['luser_id'] ?? desk['luser_id'];
  return loyalty.members.find(({ _id }) => _id === id);
}

export function putMember(desk: Desk, member: Member | null): void {
  const holder: Fields = desk.adisyon ?? desk;
  holder['luser_id'] = member?._id ?? null;
  holder['luser_tel'] = member && !member.tel_hidden ? member.tel : null;
}

/** What was paid brings stamps, and a full card begins anew. */
export function stampCard(business: Business, desk: Desk, paid: Line[]): void {
  const member = memberAt(business, desk);
  const { active, count, items, campaigns } = business.loyalty.punch;
  if (!member || !active) return;
  const earning = paid.filter((line) => !line['prize_id'] && items.some(({ _id }) => _id === line._id));
  for (let stamps = Math.floor(sum(earning.map((line) => line.count))); stamps > 0; stamps--) {
    member.stamp++;
    const earned = campaigns.find((campaign) => campaign.count === member.stamp);
    if (earned?.gifts.length) member.prizes.push({ _id: newId(), campaign: earned._id });
    if (member.stamp >= count) member.stamp = 0;
  }
}

/** A gift that is on its way to the table can't be taken twice. */
export function takePrizes(business: Business, desk: Desk, lines: Line[]): void {
  const member = memberAt(business, desk);
  if (member)
    member.prizes = member.prizes.filter(({ _id }) => !lines.some((line) => line['prize_id'] === _id));
}
