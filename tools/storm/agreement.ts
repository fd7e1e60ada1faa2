import { isActive } from '../../local-server/checks.ts';
import { DeskStatus, type Desk, type Saloon } from '../../local-server/records.ts';
import type { Sight, Till } from './till.ts';

const looks = ['desk-empty', 'desk-locked', 'desk-open', 'desk-bill'];

/** Where the tills and the server disagree, in words. */
export function disagreements(
  rooms: readonly Saloon[],
  tills: readonly Till[],
  sights: readonly Sight[],
  isClosing: boolean,
): string[] {
  const found: string[] = [];
  const desks = rooms.flatMap((room) => room.desks);
  const openAt = (desk: Desk) => tills.filter((_, i) => sights[i].open === desk.name);
  for (const desk of desks) {
    const at = openAt(desk);
    const isHeld = desk.status === DeskStatus.held;
    // Who has begun to work there may end it.
    if (at.filter(({ isToldBusy }) => !isToldBusy).length > 1)
      found.push(`${desk.name} is open on ${at.map(({ name }) => name).join(' and ')}`);
    // Nobody else may take money for a table whose payment is in doubt.
    const isKept = sights.some(({ owed }) => owed.sales.some(({ deskName }) => deskName === desk.name));
    // What has no answer may still arrive: its table stays taken, and is looked at, for a minute.
    const isLookedAfter =
      !isClosing && sights.some(({ owed }) => owed.all.some((duty) => duty.includes(desk._id)));
    if (isHeld && !isKept && !isLookedAfter && !at.some(({ person }) => person.staff === desk.locked_by))
      found.push(`${desk.name} is held by ${desk.locked_by}, who does not have it`);
    if (!isHeld && at.length) found.push(`${desk.name} is open on ${at[0].name}, and held by nobody`);
    const hasLines = !!desk.adisyon?.items.some(isActive);
    if (!isHeld && !isLookedAfter && hasLines !== desk.status > DeskStatus.held)
      found.push(`${desk.name} has the status ${desk.status} ${hasLines ? 'with' : 'without'} lines`);
  }
  for (const [i, { screen, open, tiles, rooms: strip }] of sights.entries()) {
    // The browser's way back names the tables also while it is still asked about.
    if (open || screen !== '/orders/table') continue;
    const room = rooms.find(({ desks }) => desks.some(({ name }) => name === tiles[0]?.name));
    const shown = tiles.map(({ name, look, price }) => `${name} ${look} ${price}`);
    const real = room?.desks.map((desk) => `${desk.name} ${looks[desk.status]} ${priceOf(desk)}`) ?? [];
    for (const tile of difference(shown, real)) found.push(`${tills[i].name} shows ${tile}`);
    for (const tile of difference(real, shown)) found.push(`${tills[i].name} does not show ${tile}`);
    const counts = rooms.map(({ name, desks }) => {
      const busy = desks.filter(({ status }) => status !== DeskStatus.free).length;
      return `${name} ${busy}/${desks.length}`;
    });
    for (const count of difference(strip, counts)) found.push(`${tills[i].name} counts ${count}`);
  }
  return found;
}

function priceOf({ status, adisyon }: Desk): string {
  const total = adisyon?.total_price ?? 0;
  const isShown = status > DeskStatus.held || (status === DeskStatus.held && !!adisyon?.items.length);
  return isShown ? money(total) : '';
}

/** As the tills write it. */
export const money = (amount: number): string =>
  `₺${amount.toLocaleString('en-GB', { minimumFractionDigits: 2 })}`;

const difference = (some: readonly string[], others: readonly string[]): string[] =>
  some.filter((each) => !others.includes(each));
