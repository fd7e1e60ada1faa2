/*
 * Checks that `CheckWhereabouts` finds a check again after its guests have joined other guests. In
 * every case the guests of table 0 first join those of table 1, then the case's own moves,
 * payments and events follow, and only then is `find` asked about table 0's first check. The
 * answer is boiled down to one text, such as 'joined 2', and compared.
 */
import { TestBed } from '@angular/core/testing';
import { beforeEach, expect, it } from 'vitest';
import { checkIdentity } from '../../checks/check-identity';
import { Desk } from '../../checks/desk';
import { whileTimeFlies } from '../../core/testing/fast-time';
import { bed, desk, line, openPayingTable, tables } from '../testing/paying-table';
import { paidDesk } from './booking-witness';
import { CheckWhereabouts } from './check-whereabouts';

/** Guests sit at the first two and the last; the others are free. */
let ids: string[];

const read = async (at: number) => (await tables().getTable(ids[at]))!;
const sitDown = (at: number) =>
  bed.ask('/order/create', { desk_id: ids[at], items: [{ ...line, unique_id: `of-${at}` }] });
const pay = (at: number) => bed.ask('/table/pay_all', { desk_id: ids[at], pays: { 0: 1 } });
const tell = ({ _id, adisyon }: Desk, action: string, data = {}) =>
  bed.ask('/events', {
    ...{ action: `desk.${action}`, user: 'Deniz', data },
    ...{ desk_id: _id, adisyon_number: adisyon['number'] },
  });
/** Of guests who join others, both checks tell. */
const move = async (from: number, to: number) => {
  const guests = await read(from);
  await bed.moveGuests(guests, ids[to]);
  const now = await read(to);
  const data = { all: true, source: { _id: ids[from] }, target: { _id: ids[to] } };
  // At a free table the guests keep their number, and no second event is written. Another number
  // means that they have joined a check, which must tell of it too.
  if (now.adisyon['number'] !== guests.adisyon['number']) await tell(now, 'move', data);
};

beforeEach(async () => {
  await openPayingTable();
  const { desks } = await bed.ask<{ desks: Desk[] }>(`/saloon/get?saloon_id=${desk.room_id}`);
  const free = desks.filter(({ status }) => status === 0).map(({ _id }) => _id);
  ids = [desk._id, ...free.slice(0, 4)];
  // Table 4 comes first, so its check is older than table 1's, and both are older than the first
  // move.
  for (const at of [4, 1]) await sitDown(at);
});

it.each<[string, string, () => Promise<unknown>]>([
  ['gone on with them', 'joined 2', () => move(1, 2)],
  [
    'gone on with them, while others have taken both tables',
    'joined 2',
    async () => {
      await move(1, 2);
      // The new check at table 0 must not pass for the one that left it.
      await sitDown(0);
      // They have been here for longer.
      await move(4, 1);
    },
  ],
  [
    'joined others again with them, after a card had paid for some dishes and left the rest open',
    'joined 4',
    async () => {
      // Only the event is written and nothing is paid, so the lines stay open for the move that
      // follows.
      await tell(await read(1), 'pay_all');
      await move(1, 4);
    },
  ],
  ['come back with them', 'joined 0', () => move(1, 2).then(() => move(2, 0))],
  [
    'gone on and paid with them, and others sit there',
    'closed by Deniz',
    async () => {
      await move(1, 2);
      // Read before paying, because the event below needs this check's number.
      const joint = await read(2);
      await pay(2);
      await tell(joint, 'pay_all');
      await sitDown(2);
    },
  ],
  [
    'seen one dish of theirs go elsewhere, and paid unheard',
    'closed by ',
    async () => {
      const items = ['of-1'];
      const joint = await read(1);
      await bed.ask('/table/move', { source_desk: ids[1], target_desk: ids[4], items });
      await tell(joint, 'move', { all: false, source: { _id: ids[1] }, target: { _id: ids[4] } });
      // No event tells of this payment, so the expected text names nobody after 'by'.
      await pay(1);
    },
  ],
])('finds guests who have joined others and %s', async (_, found, happen) => {
  await move(0, 1);
  await happen();
  const about = { ...paidDesk(desk), check: checkIdentity(desk)! };
  // Nobody concludes anything from a question that was not answered.
  await bed.control('faults', { path: '/table/get', having: { desk_id: ids[2] }, kind: 'refuse' });
  // A refused read makes `find` try again, with the waits sped up.
  const now = await whileTimeFlies(() => TestBed.inject(CheckWhereabouts).find(about, () => true));
  // Tables are named by their place in `ids`; one outside it would give -1.
  const end = now?.is === 'closed' ? `by ${now.by}` : ids.indexOf(now!.desk._id);
  expect(`${now?.is} ${end}`).toBe(found);
});
