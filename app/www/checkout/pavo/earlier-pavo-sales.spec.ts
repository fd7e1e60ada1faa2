/*
 * Plays an update of the till in the middle of service: entries in the form of the earlier version
 * are put into local storage, a session starts, and the books, the lasting toasts and the stored
 * lists are compared afterwards. The sales come either from a real payment whose stored record is
 * rewritten into the old form, or are written by hand. The tests share the bed's server, its
 * terminal and local storage, so an entry has to be stored before the session starts.
 */
import { TestBed } from '@angular/core/testing';
import { beforeEach, expect, it, vi } from 'vitest';
import { RestSettingsService } from '../../core/settings/rest-settings.service';
import { whileTimeFlies } from '../../core/testing/fast-time';
import {
  all,
  bed,
  booked,
  desk,
  DeviceState,
  line,
  openPayingTable,
  pay,
  startSession,
  tables,
} from '../testing/paying-table';
import { AutoReceipts } from './auto-receipts';

const HOUR_MS = 3_600_000;
const SALES = 'pavo_gmp_pending_sales';
const RECEIPTS = 'pavo_auto_receipt_pending';

/**
 * An empty change alters nothing and just reads the terminal's state.
 */
const terminal = (change: object) => bed.control<DeviceState>('devices/pavo-terminal', change);
const stored = (key: string) => JSON.parse(localStorage.getItem(key) ?? '[]') as object[];

beforeEach(async () => {
  await openPayingTable();
  bed.set((await terminal({ on: true, guest: 'thinks' })).settings);
});

/** The till is brought up to date while a guest holds the card; this is what the version before has written down. */
async function chargeBeforeUpdate(change: object): Promise<void> {
  void pay({ ...all, pays: { 1: 100.1 }, sum: 100.1 });
  // The stored record is taken only once the terminal is asking, while the guest still thinks and
  // the sale is therefore undecided.
  await vi.waitUntil(async () => (await terminal({})).asks, { interval: 1 });
  const [key] = Object.keys(localStorage).filter((one) => one.startsWith('kavro_duty_payment_'));
  const { orderNo, deskId, deskName, payAmount, originalPays, partial, adisyon, createdAt, ...sale } =
    JSON.parse(localStorage.getItem(key)!);
  const [{ gmp_id, sicil_no }, cariUserId] = [sale.terminal, null];
  const about = { orderNo, deskId, deskName, payAmount, originalPays, partial, adisyon, createdAt };
  bed.reload();
  // With the new record left in place, the sale could be booked from that one, and the test would
  // prove nothing about the old entry.
  localStorage.removeItem(key);
  // `change` is spread last, so a case can replace the age, the table or the terminal of the real
  // sale.
  localStorage.setItem(
    SALES,
    JSON.stringify([{ ...about, terminal: { gmp_id, sicil_no }, cariUserId, ...change }]),
  );
  await terminal({ guest: 'pays' });
}

async function afterUpdate(): Promise<void> {
  await whileTimeFlies(() => {
    startSession();
    TestBed.inject(AutoReceipts).sessionStarted();
    return new Promise((done) => setTimeout(done, 120_000));
  }, 121);
}

// Seven hours exceed the limit of six, so that sale is only named. The stranger needs both an
// unknown table and an unknown terminal: either one known would make the sale ours, and its entry
// would go.
it.each<[string, object, number[], string[], number]>([
  ['books what was charged', {}, [100.1], [], 0],
  ['names what is older than a shift', { createdAt: Date.now() - 7 * HOUR_MS }, [], ['NOT_VERIFIED'], 0],
  ['leaves alone what is another business’s', { deskId: 'x', terminal: { sicil_no: 'x' } }, [], [], 1],
])('a sale of an earlier version: %s', async (_, change, inBooks, said, left) => {
  await chargeBeforeUpdate(change);
  await afterUpdate();
  const told = said.map((key) => `ORDERS_PAVO.PENDING_SALE_SERVICE.${key}`);
  expect([await booked(), bed.lastingToasts(), stored(SALES)]).toEqual([
    inBooks,
    told,
    left ? [expect.objectContaining(change)] : [],
  ]);
});

it('asks until somebody answers, and pays for nothing that was ordered after the payment', async () => {
  await chargeBeforeUpdate({});
  // Only the clock is faked, so requests still run. Ten seconds put the new line beyond the three
  // seconds by which clocks may differ; it is left out of the sale.
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 10_000 });
  await bed.ask('/order/items', { desk_id: desk._id, items: [{ ...line, unique_id: 'later' }] });
  vi.useRealTimers();
  await bed.control('faults', { path: '/table/get', kind: 'refuse', times: 6 });
  await afterUpdate();
  // The 100.1 is booked once, and the later line's 33.35 stays owed.
  expect([await booked(), (await tables().getTable(desk._id))?.adisyon.remaining_total]).toEqual([
    [100.1],
    33.35,
  ]);
});

it('finds a part in the books that the server was told of before, and leaves nothing to tap', async () => {
  const part = { pays: { 1: 33.35 }, selected_unique_ids: ['a'] };
  const [{ gmp_id, sicil_no }] = TestBed.inject(RestSettingsService).getPavoTerminals();
  const sale = {
    orderNo: 'p1',
    deskId: desk._id,
    deskName: desk.name,
    terminal: { gmp_id, sicil_no },
    payAmount: 33.35,
    originalPays: part.pays,
    partial: true,
    adisyon: { number: desk.adisyon['number'] },
    createdAt: Date.now(),
    confirmPayload: part,
  };
  // The server books the part first. Its payment is not older than `createdAt` less three seconds,
  // so it isn't set aside as paid before, and the sale finds itself there instead of booking 33.35
  // twice.
  await bed.ask('/pavo/gmp_confirm', { desk_id: desk._id, order_no: 'p1', ...part });
  localStorage.setItem(SALES, JSON.stringify([sale]));
  await afterUpdate();
  expect([await booked(), bed.lastingToasts()]).toEqual([[33.35], []]);
});

it('saves a platform’s receipt that an earlier version has left, and names an old one', async () => {
  const receipt = { desk_id: desk._id, order_no: 'r1', sicil_no: 's', gmp_ip: 'ip', pays: { 11: 100.1 } };
  const entries = [
    { payload: receipt, label: 'Order 1', createdAt: Date.now() },
    { payload: { ...receipt, order_no: 'r2' }, label: 'Order 2', createdAt: Date.now() - 7 * HOUR_MS },
  ];
  localStorage.setItem(RECEIPTS, JSON.stringify(entries));
  await afterUpdate();
  const requests = await bed.control<{ path: string; body: object }[]>('requests');
  const saved = requests.filter(({ path }) => path === '/pavo/gmp_save_receipt').map(({ body }) => body);
  // The lengths have to match too, so this also proves that the seven-hour-old `r2` was never
  // sent.
  expect(saved).toMatchObject([receipt]);
  expect([bed.lastingToasts(), stored(RECEIPTS)]).toEqual([['ORDERS_PAVO.AUTO_RECEIPT.SAVE_FAILED'], []]);
});
