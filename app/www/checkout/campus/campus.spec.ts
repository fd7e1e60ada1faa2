/*
 * Plays campus payments through the real checkout against a test server that can be told to fail.
 * Only the edges are replaced: the camera hands out `codes`, questions get a fixed answer, and
 * opening a window runs `act` or `actOlder` in the person's place. A test therefore sets its codes
 * and its act first and calls `pay` last. Afterwards it compares what the campus has taken with
 * what the till has booked, as these two must not drift apart.
 */
import { TestBed } from '@angular/core/testing';
import { beforeEach, expect, it, vi } from 'vitest';
import { isActive } from '../../checks/adisyon-item';
import { Desk } from '../../checks/desk';
import { Duties } from '../../core/duties/duties';
import { RestSettings } from '../../core/session/session-records';
import { whileTimeFlies } from '../../core/testing/fast-time';
import { ServerBed, heirs, serverBed } from '../../core/testing/server-bed';
import { CardReaderService, ScanFailure } from '../../shell/scanner/card-reader.service';
import { ConfirmService } from '../../shell/window/confirm.service';
import { Dialogs } from '../../shell/window/dialogs';
import { TableService } from '../../tables/desks/table.service';
import { Checkout } from '../checkout';
import { KampoDialog } from './kampo-dialog';
import { KampoLeftovers } from './kampo-leftovers';
import { KampoOperations, readEarlierOperations } from './kampo-operations';
import { KampoScan } from './kampo-scan';
import { KampoService } from './kampo.service';

let bed: ServerBed;
/**
 * The check that `pay` and `now` work on. A test that seats new guests has to assign it again, or
 * it goes on with the old desk.
 */
let desk: Desk;
/** What the person does in the window that the till opens. */
let act: (dialog: KampoDialog) => Promise<unknown>;
/**
 * The same for the window of an older campus, which hands over a scan instead of a dialog.
 */
let actOlder: (scan: KampoScan) => Promise<unknown>;
/**
 * Shown to the camera in this order, one for each scan. An empty list ends a scan as if it had
 * been cancelled.
 */
const codes: string[] = [];
/**
 * What went wrong inside `act`, kept until `pay` can throw it where the test sees it.
 */
let surprise: unknown;

beforeEach(async () => {
  for (const level of ['info', 'warn', 'error'] as const) vi.spyOn(console, level).mockReturnValue();
  bed = await serverBed();
  codes.length = 0;
  surprise = undefined;
  // The campus is switched on at the server first, and the settings it answers with are then given
  // to the till.
  const { settings } = await bed.control<{ settings: RestSettings }>('devices/campus', { on: true });
  bed.set(settings);
  vi.spyOn(TestBed.inject(CardReaderService), 'scanQr').mockImplementation(async () => {
    const code = codes.shift();
    if (!code) throw new Error('QR tarama iptal edildi.');
    return code;
  });
  // No window is drawn. `open` resolves only when the acting is over, so the code that waits for
  // it finds the dialog or scan finished. With neither at hand, nothing is done.
  vi.spyOn(TestBed.inject(Dialogs), 'open').mockImplementation(async (_: unknown, inputs: object) => {
    const { dialog, scan } = inputs as { dialog?: KampoDialog; scan?: KampoScan };
    // The till would only write a failed expectation into its log.
    await (dialog ? act(dialog) : Promise.resolve(scan && actOlder(scan))).catch(
      (error: unknown) => (surprise = error),
    );
    return null as never;
  });
  // Questions are answered with yes unless a test says otherwise.
  vi.spyOn(TestBed.inject(ConfirmService), 'ask').mockResolvedValue(true);
  desk = await sitDown([{ price: 100 }]);
});

/**
 * Seats guests at the first free desk of the first room. Fields of a line replace the defaults,
 * and the desk is read back from the server, so its totals are the server's and not the test's.
 */
async function sitDown(lines: object[]): Promise<Desk> {
  const rooms = await bed.ask<{ _id: string }[]>('/saloon/get_saloons');
  const { desks } = await bed.ask<{ desks: Desk[] }>(`/saloon/get?saloon_id=${rooms[0]._id}`);
  const { _id } = desks.find(({ status }) => status === 0)!;
  const items = lines.map((line, i) => ({ name: 'Pilav', kdv: 10, count: 1, unique_id: `l${i}`, ...line }));
  await bed.ask('/order/create', { desk_id: _id, items, kuver: 1 });
  return (await TestBed.inject(TableService).setSelectedTable(_id))!;
}

/** `told` is what the till says only afterwards. */
async function pay(method = 58, told: string[] = []): Promise<void> {
  // Taken from `desk` as it was last assigned, so a second payment in a test still asks for the
  // sum from when the guests sat down.
  const { remaining_total: sum } = desk.adisyon;
  const payment = { from: 'quick', pays: { [method]: sum }, sum, part: null, accountId: '' } as const;
  // The late toasts are awaited inside as well, so that whatever leads to them still runs on the
  // same fast time.
  await whileTimeFlies(async () => {
    await TestBed.inject(Checkout).pay(desk, payment);
    if (told.length) await vi.waitFor(() => expect(bed.lastingToasts()).toEqual(told));
  }, 120);
  // Thrown only now, after the checkout has ended; otherwise a failed expectation in `act` would
  // go unnoticed and the test would pass.
  if (surprise) throw surprise;
}

const now = async () => (await TestBed.inject(TableService).getTable(desk._id))!;
/**
 * A closed table has no active lines left, so the lines tell more directly than a status.
 */
const isOpen = async () => (await now()).adisyon.items.some(isActive);
/**
 * In the order of the charges, with refunds as negative amounts: [35, -35] is a right that was
 * taken and given back.
 */
const taken = async () => {
  const { charges } = await bed.control<{ charges: { amount: number }[] }>('devices/campus', {});
  return charges.map(({ amount }) => amount);
};
/**
 * What the till has written, by payment method: 0 is the cash of these tests, 58 the campus meal
 * and 16 a campus balance.
 */
const bookings = async () =>
  (await bed.control<{ bookings: { pays: object }[] }>('ledger')).bookings.map(({ pays }) => pays);
/**
 * A refusal that did arrive, in contrast to a fault of kind 'refuse', after which the till has no
 * answer at all.
 */
const saysNo = { status: 200, body: { status: false, message: 'no' } };
const key = (name: string) => `ORDERS_PAVO.KAMPO_YENI.${name}`;

it('closes a table whose check the rights of several people cover', async () => {
  codes.push('KAMPO-1', 'KAMPO-2');
  act = async (dialog) => {
    await dialog.open();
    // `open` has scanned the first code by itself, which is why only the second one needs a call
    // to `scan`.
    expect([dialog.candidateAmounts(), dialog.expectedRest()]).toEqual([[35], 65]);
    await dialog.scan();
    // The second right is worth more than 65 but is cut to what is left: 35 + 65 = 100, so there
    // is no room for a third.
    expect([dialog.candidateAmounts(), dialog.canScan()]).toEqual([[35, 65], false]);
    await dialog.takeAll();
  };
  await pay();
  // The rights came off the check as discounts, so the table closes with a booking of 0.
  expect([await taken(), await bookings(), await isOpen()]).toEqual([[35, 65], [{ 58: 0 }], false]);
});

it('pays the whole check from a balance', async () => {
  codes.push('KAMPO-4');
  // A balance pays as soon as its code is read, without takeAll.
  act = (dialog) => dialog.open();
  await pay();
  expect([await taken(), await bookings(), await isOpen()]).toEqual([[100], [{ 16: 100 }], false]);
  // Once booked, the operation must be gone, or the next payment at this desk would be led back to
  // the campus window.
  expect(TestBed.inject(KampoOperations).all()).toEqual([]);
});

it('gives a balance back for which another till has closed the table without it', async () => {
  // The person declines, so the 60 that the balance does not cover stay open.
  const confirm = vi.spyOn(TestBed.inject(ConfirmService), 'ask').mockResolvedValue(false);
  codes.push('KAMPO-3');
  act = (dialog) => dialog.open();
  await pay();
  expect([await taken(), bed.toasts.at(-1)]).toEqual([[40], key('BAKIYE_DEVAM')]);
  // Sent straight to the server, past the till under test, which therefore learns of it only
  // later.
  await bed.ask('/table/pay_all', { desk_id: desk._id, pays: { 0: 100 } });
  desk = await sitDown([{ price: 20 }]);
  // The new guests pay cash without hindrance, and the 40 of the earlier check are named beside
  // that. Only a tap and a yes send them back.
  await pay(0, [key('BAKIYE_ACIK')]);
  confirm.mockResolvedValue(true);
  bed.tapToast();
  await vi.waitFor(async () => expect(await taken()).toEqual([40, -40]));
});

it('books no balance that another window is giving back', async () => {
  codes.push('KAMPO-4');
  act = async (dialog) => {
    await dialog.open();
    const operations = TestBed.inject(KampoOperations);
    // Set after the money is taken and before it is booked, the moment at which another window
    // could step in. The full 100 goes back and the books stay empty.
    for (const { request_id } of operations.all()) operations.change(request_id, { iade_bekliyor: true });
  };
  await pay();
  expect([await taken(), await bookings()]).toEqual([[100, -100], []]);
});

it('pays one meal in portions for each code, and no other line', async () => {
  bed.set({ kampo_direct_payment: true });
  // Only the first line has portions. The code pays its 60, and the 40 of the other line stay open
  // although a second code is shown.
  desk = await sitDown([{ price: 60, kampo_kap: 3 }, { price: 40 }]);
  codes.push('KAMPO-5', 'KAMPO-1');
  act = async (dialog) => {
    await dialog.open();
    // The first code has used up the portions, so from here on the banner explains why there is
    // nothing left for such a code.
    expect(dialog.banner()?.message).toBe(key('KAPLI_KALMADI'));
    await dialog.scan();
    expect(dialog.banner()?.message).toBe(key('KAP_URUNU_YOK'));
    await dialog.close();
  };
  await pay();
  expect([await taken(), await bookings()]).toEqual([[60], [{ 58: 60 }]]);
  expect((await now()).adisyon.remaining_total).toBe(40);
});

it.each<[string, string[], string]>([
  ['a code of somebody else', ['x'], 'Bu karekod Kampo’ya ait değil.'],
  ['a guest who may only pay meals', ['KAMPO-5'], key('YETKISIZ')],
  ['more rights than somebody has left', ['KAMPO-2', 'KAMPO-2'], key('HAK_YOK')],
  ['a student while others wait to be confirmed', ['KAMPO-1', 'KAMPO-3'], key('ONCE_ONAYLA')],
  ['nobody in time', [], 'ORDERS_PAVO.KAMPO.READ_FAILED'],
])('takes nothing for %s', async (_, shown, message) => {
  codes.push(...shown);
  act = async (dialog) => {
    await dialog.open();
    // The first code was read on opening. The cases with two codes fail only at the second, while
    // a candidate is already waiting.
    if (shown.length > 1) await dialog.scan();
    expect(dialog.banner()).toMatchObject({ message, isWarning: true });
    await dialog.close();
  };
  await pay();
  // Candidates alone cost nobody anything: without takeAll, closing the window leaves the campus
  // and the check untouched.
  expect([await taken(), (await now()).adisyon.remaining_total]).toEqual([[], 100]);
});

it('says that a till has no camera, and not that somebody has forbidden it', async () => {
  const failure = (name: string) => new ScanFailure(`QR_SCANNER_OVERLAY.${name}`, 'The camera …');
  const scan = vi.spyOn(TestBed.inject(CardReaderService), 'scanQr');
  // The first scan meets a missing camera, each later one a refused permission, so one window
  // shows both messages in turn.
  scan.mockRejectedValueOnce(failure('CAMERA_FAILED')).mockRejectedValue(failure('PERMISSION_DENIED'));
  act = async (dialog) => {
    await dialog.open();
    expect(dialog.banner()?.message).toBe('ORDERS_PAVO.KAMPO.NO_CAMERA');
    await dialog.scan();
    expect(dialog.banner()?.message).toBe('ORDERS_PAVO.KAMPO.CAMERA_DENIED');
    await dialog.close();
  };
  await pay();
});

it('asks before the same person lends another right', async () => {
  // Three times the same person: the first is accepted, the second declined, the third asked about
  // again and accepted, which makes two candidates. A decline must not settle the question for
  // good.
  codes.push('KAMPO-1', 'KAMPO-1', 'KAMPO-1');
  act = async (dialog) => {
    await dialog.open();
    await dialog.scan();
    expect(dialog.samePerson()).toEqual({ ad: 'Deniz Arslan', adet: 1 });
    dialog.declineSamePerson();
    await dialog.scan();
    await dialog.acceptSamePerson();
    expect(dialog.candidates()).toHaveLength(2);
    await dialog.close();
  };
  await pay();
  expect(await taken()).toEqual([]);
});

it('leaves a check alone that has another discount', async () => {
  const discount = { discount_type: 'percent', discount: 10, neden: 'Esnaf' };
  await bed.ask('/order/iskonto_yap', { desk_id: desk._id, ...discount });
  act = async (dialog) => {
    await dialog.open();
    // No code is waiting, so a window that scanned all the same would show READ_FAILED here.
    expect([dialog.banner()?.message, dialog.canScan()]).toEqual([key('DIGER_ISKONTO'), false]);
  };
  await pay();
});

it('writes a right that did not reach the check, and takes it only once', async () => {
  vi.spyOn(TestBed.inject(ConfirmService), 'ask').mockResolvedValue(false);
  // Enough refusals to use up the tries of the first window; by the second one the server writes
  // again.
  await bed.control('faults', { method: 'POST', path: '/order/iskonto_yap', kind: 'refuse', times: 3 });
  codes.push('KAMPO-1', 'KAMPO-2');
  act = async (dialog) => {
    await dialog.open();
    await dialog.scan();
    await dialog.takeAll();
    // Taking stops at the right that could not be written. The second person's stays a candidate
    // and costs nothing.
    expect([dialog.hasUnwritten(), dialog.candidates().length]).toEqual([true, 1]);
    await dialog.close();
  };
  await pay();
  // Cash cannot pay for what the right has paid already.
  act = async (dialog) => {
    await dialog.open();
    // Cash was chosen, yet the campus window opens, because the right is still unbooked. It writes
    // the 35 on opening, and 65 remain; `taken` below shows that the campus was not charged again.
    expect(dialog.summary()?.remaining).toBe(65);
  };
  await pay(0);
  expect([await taken(), await bookings()]).toEqual([[35], []]);
});

/** A right is taken, and the check does not get it. */
async function loseRight(fault: object): Promise<void> {
  // `times` stands last, so the fault outlasts whatever number of tries the till makes.
  await bed.control('faults', { method: 'POST', path: '/order/iskonto_yap', ...fault, times: 99 });
  codes.push('KAMPO-1');
  act = async (dialog) => {
    await dialog.open();
    await dialog.takeAll();
    await dialog.close();
  };
  await pay();
}

it('gives a right back that the check does not take, so that guests can pay otherwise', async () => {
  await loseRight(saysNo);
  await pay(0);
  // With the right returned, nothing is unbooked any more, and cash pays the full 100 instead of
  // 65.
  expect([await taken(), await bookings()]).toEqual([[35, -35], [{ 0: 100 }]]);
});

it('takes one right where nobody has answered for the first try', async () => {
  // The campus does act on these requests, but the till never hears of it: neither that the right
  // was taken nor that it was given back.
  for (const path of ['pay', 'abandon'])
    await bed.control('faults', {
      method: 'POST',
      path: `/campus/api/kampo_meal_${path}/`,
      kind: 'lose-answer',
      times: 99,
    });
  codes.push('KAMPO-1');
  act = async (dialog) => {
    await dialog.open();
    await dialog.takeAll();
    expect([dialog.banner()?.message, dialog.candidates().length]).toEqual([key('ULASILAMADI'), 1]);
    await bed.control('faults', undefined, 'DELETE');
    await dialog.takeAll();
  };
  await pay();
  // The unanswered first take is undone before the second, so one right remains in the end, and 35
  // are off the check.
  expect([await taken(), (await now()).adisyon.remaining_total]).toEqual([[35, -35, 35], 65]);
});

it.each([
  ['the server has refused', saysNo],
  ['nobody has answered for', { kind: 'refuse' }],
])('names a right that %s, once the table is closed without it, and gives it back', async (_, fault) => {
  const confirm = vi.spyOn(TestBed.inject(ConfirmService), 'ask').mockResolvedValue(false);
  await loseRight(fault);
  await bed.ask('/table/pay_all', { desk_id: desk._id, pays: { 0: 100 } });
  desk = await sitDown([{ price: 20 }]);
  await pay(0, [key('HAK_ACIK')]);
  // Forgets the questions asked so far, because the last expectation is only about the tap: a
  // right goes back without asking, unlike a balance.
  confirm.mockClear();
  bed.tapToast();
  await vi.waitFor(async () => expect(await taken()).toEqual([35, -35]));
  await vi.waitFor(() => expect(bed.lastingToasts()).toEqual([]));
  expect(confirm).not.toHaveBeenCalled();
});

it.each([
  ['tells why the service refuses, though its server is in trouble', [], 'Bugün kapalı'],
  ['books what such a server has taken all the same', [100], undefined],
])('%s', async (_, charged, said) => {
  const body = { status: false, message: 'Bugün kapalı', data: { reason: 'closed', title: 'Kampo' } };
  const pays = { method: 'POST', path: '/campus/api/kampo_meal_pay/' };
  // Queued before the refusals, so the first request charges 100 and loses its answer, and the
  // repeats meet the 409. The till must still find out that the money was taken, and show no
  // refusal.
  if (charged.length) await bed.control('faults', { ...pays, kind: 'lose-answer' });
  await bed.control('faults', { ...pays, status: 409, body, times: 99 });
  codes.push('KAMPO-4');
  const start = Date.now();
  act = async (dialog) => {
    await dialog.open();
    expect(dialog.banner()?.message).toBe(said);
    // A clear refusal must not be tried again for as long as silence would be.
    expect(Date.now() - start).toBeLessThan(30_000);
    await dialog.close();
  };
  await pay();
  expect([await taken(), TestBed.inject(KampoOperations).all()]).toEqual([charged, []]);
});

it('takes cash while money is still on its way back to a balance', async () => {
  await bed.control('devices/campus', { trouble: 'no refunds' });
  // Refuses the booking of the balance, so that the till wants to return the 100, which the campus
  // does not accept just now.
  await bed.control('faults', { method: 'POST', path: '/table/pay_all', ...saysNo });
  codes.push('KAMPO-4');
  act = (dialog) => dialog.open();
  await pay();
  expect(bed.toasts).toContain(key('BAKIYE_IADE_OLMADI'));
  await pay(0);
  // The 100 are still with the campus, but an operation whose money is going back no longer claims
  // the desk, so the cash is booked as usual.
  expect([await taken(), await bookings()]).toEqual([[100], [{ 0: 100 }]]);
});

/** The page has a session, and with it what was left undone. */
function startSession(): void {
  // Registers the leftovers as a duty of the session, along with the storage key and the reader
  // for operations kept in the earlier form.
  heirs['campus'] = {
    load: async (injector) => injector.get(KampoLeftovers),
    earlier: { prefix: 'kampo_indirim_bekleyen', read: readEarlierOperations },
  };
  TestBed.inject(Duties).sessionStarted();
}

it('gives up what nobody waits for any more at another table', async () => {
  // Ten minutes old, which is old enough to be given up. 'MV-2' below differs in being new.
  const operation = {
    mod: 'bakiye',
    desk_id: 'other',
    desk_name: '',
    request_id: 'MV-1',
    olusturma: Date.now() - 600_000,
    kisi_ad: '',
    kisi_turu: '',
    govde: {},
  };
  // As the version before has kept them, of which another window is at work on the last.
  const stored = {
    other: operation,
    theirs: { ...operation, rest: 'another', desk_id: 'theirs', request_id: 'MV-3' },
    third: { ...operation, desk_id: 'third', request_id: 'MV-2', olusturma: Date.now() },
    fourth: { ...operation, desk_id: 'fourth', request_id: 'MV-4' },
  };
  localStorage.setItem('kampo_indirim_bekleyen', JSON.stringify(stored));
  // Window w2 holds the sale at the fourth desk and has just shown that it is alive, so the first
  // takeOver must leave the whole store alone.
  localStorage.setItem('kavro_sale_fourth', 'w2');
  localStorage.setItem('kavro-window-w2', String(Date.now()));
  const left = () =>
    TestBed.inject(KampoOperations)
      .all()
      .map(({ request_id }) => request_id);
  startSession();
  await TestBed.inject(Duties).takeOver();
  expect(left()).toEqual([]);
  // Without its sign of life w2 counts as gone, and its operation can be taken over with the
  // others.
  localStorage.removeItem('kavro-window-w2');
  await TestBed.inject(Duties).takeOver();
  await vi.waitFor(() => expect(left()).toEqual(['MV-2']));
  const requests = await bed.control<{ path: string; body: object }[]>('requests');
  const abandoned = requests.filter(({ path }) => path.endsWith('abandon/')).map(({ body }) => body);
  // The new one is kept, and for 'MV-3', which belongs to another restaurant, no request may go
  // out at all.
  expect(abandoned).toMatchObject([
    { request_id: 'MV-1', sebep: 'kasa_kuyruk', kart_alindi: true },
    { request_id: 'MV-4' },
  ]);
});

/** A student's balance has paid 40 of 100, and nobody has paid the rest. */
async function payPart(): Promise<void> {
  vi.spyOn(TestBed.inject(ConfirmService), 'ask').mockResolvedValue(false);
  codes.push('KAMPO-3');
  act = (dialog) => dialog.open();
  await pay();
}

it('names a balance at once that another till has closed the table without, also after a reload', async () => {
  await payPart();
  // What the till held in memory is gone, so the balance has to be found again in what was stored.
  bed.reload();
  await bed.ask('/table/pay_all', { desk_id: desk._id, pays: { 0: 100 } });
  startSession();
  // Nobody pays here: the start of the session alone must bring the message up.
  await vi.waitFor(() => expect(bed.lastingToasts()).toEqual([key('BAKIYE_ACIK')]), 5_000);
  bed.tapToast();
  await vi.waitFor(async () => expect(await taken()).toEqual([40, -40]));
});

it.each([
  ['', false],
  [', also when whoever has moved them writes that down late', true],
])('keeps a balance for guests who have changed tables%s', async (_, isLate) => {
  await payPart();
  const free = (await bed.control<Desk[]>('desks')).findLast(({ status }) => status === 0)!;
  const settle = () => TestBed.inject(KampoLeftovers).settle();
  // Answers with empty data, as if nobody had written down yet where the check has gone.
  const late = { method: 'GET', path: '/events/adisyons/*', status: 200, body: { status: true, data: {} } };
  if (isLate) await bed.control('faults', { ...late, times: 9 });
  await bed.moveGuests(desk, free._id);
  await settle();
  // While the move is unknown, the old desk looks closed without its balance, so the money is
  // named as open. Settling again after the move is known takes the message back.
  expect(bed.lastingToasts()).toEqual(isLate ? [key('BAKIYE_ACIK')] : []);
  await bed.control('faults', undefined, 'DELETE');
  await settle();
  expect(bed.lastingToasts()).toEqual([]);
  // The operation has followed the guests, so their next payment finds it at the new desk.
  expect(TestBed.inject(KampoOperations).all()).toMatchObject([{ desk_id: free._id }]);
});

it.each([
  ['takes its worth off the check', false, 'KAMPO-1', [], 65],
  ['pays for the table where it covers all', true, 'KAMPO-2', [{ 58: 70 }], 0],
])('a code of an older campus %s', async (_, kampo_direct_payment, code, booked, rest) => {
  // With the newer system off and no operation at the desk, `CampusMeals` takes the path of the
  // single scan.
  bed.set({ kampo_yeni_sistem: false, kampo_direct_payment });
  if (kampo_direct_payment) desk = await sitDown([{ price: 70 }]);
  codes.push('x', code);
  actOlder = async (scan) => {
    // A foreign code is only a warning, and the window stays usable: the second scan in it
    // succeeds.
    await scan.kampoScanAndVerify();
    expect([scan.kampoError()?.reason, scan.kampoErrorIsWarning()]).toEqual(['qr_invalid', true]);
    await scan.kampoScanAndVerify();
  };
  await pay();
  // Worth 35, the code leaves 65 of 100 and no booking; where it covers the 70, the table is
  // closed with a booking instead.
  expect([await bookings(), (await now()).adisyon.remaining_total]).toEqual([booked, rest]);
});

it.each([
  ['before', false],
  ['while the guest looks for the phone', true],
])('takes no right of an older campus for a check that got a discount %s', async (_, isLate) => {
  bed.set({ kampo_yeni_sistem: false });
  const discount = { desk_id: desk._id, discount_type: 'percent', discount: 10, neden: 'Esnaf' };
  const give = () => bed.ask('/order/iskonto_yap', discount);
  codes.push('KAMPO-1');
  actOlder = async (scan) => {
    await give();
    await scan.kampoScanAndVerify();
    // The late refusal shows in the window and the early one as a toast. Put together here, both
    // cases can share one expectation.
    bed.toasts.push(scan.kampoError()!.message);
  };
  // In the early case the window does not open, so `actOlder` does not run and the discount is not
  // given twice.
  if (!isLate) await give();
  await pay();
  expect([bed.toasts, (await now()).adisyon.remaining_total]).toEqual([[key('DIGER_ISKONTO')], 90]);
  const asked = await bed.control<{ path: string }[]>('requests');
  // The campus must not even be asked, since its older form uses the right up as soon as it sees
  // the code.
  expect(asked.filter(({ path }) => path.endsWith('kampo_verify/'))).toEqual([]);
});

it.each([
  ['never answers', { kind: 'delay' }],
  ['is in trouble, and may have taken the right', { status: 500, body: { status: false, message: 'error' } }],
])('lets people leave an older campus that %s', async (_, fault) => {
  bed.set({ kampo_yeni_sistem: false });
  await bed.control('faults', { method: 'POST', path: '/campus/api/kampo_verify/', ...fault });
  codes.push('KAMPO-1');
  actOlder = async (scan) => {
    await scan.kampoScanAndVerify();
    // An error of the server is treated like silence, because in both cases nobody knows whether
    // the right was used.
    expect(scan.kampoError()?.reason).toBe('network');
    scan.close();
    expect(scan.isOpen()).toBe(false);
  };
  await pay();
  expect(await bookings()).toEqual([]);
});

it('lets a code of an older campus pay no more than it is worth when an answer gets lost', async () => {
  bed.set({ kampo_yeni_sistem: false, kampo_direct_payment: true });
  await bed.control('faults', { method: 'POST', path: '/order/iskonto_yap', kind: 'lose-answer' });
  codes.push('KAMPO-2');
  // Nor can the table be read right after.
  await bed.control('faults', { path: '/table/get', kind: 'refuse', after: 2 });
  actOlder = (scan) => scan.kampoScanAndVerify();
  await pay();
  // The code is worth 80 and the discount had arrived. A repeat that trusted only the sum owed
  // would have closed the table over the remaining 20.
  expect([await bookings(), (await now()).adisyon.remaining_total]).toEqual([[], 20]);
});

// The status alone decides nothing. A 500 with a title in its data is a refusal, while one with a
// bare message, or a 200 without a readable body, counts as no connection, after which the right
// may or may not be taken. A `sonuc` in the data outranks the yes around it.
it.each([
  [
    'a refusal with the status of an error',
    400,
    { status: false, data: { sonuc: 'red', reason: 'r' } },
    'red',
  ],
  ['a server in trouble', 500, { status: false, message: 'unexpected server error' }, 'baglanti'],
  ['one that says why it refuses', 500, { status: false, data: { title: 'Kapalı' } }, 'red'],
  ['a page of a proxy', 200, 'please sign in', 'baglanti'],
  ['its own outcome beside a yes', 200, { status: true, data: { sonuc: 'isleniyor' } }, 'isleniyor'],
])('understands %s', async (_, status, body, sonuc) => {
  const path = '/campus/api/kampo_meal_pay/';
  await bed.control('faults', { method: 'POST', path, kind: 'answer', status, body });
  // Called directly, without a window, since only the reading of the answer matters here.
  const result = await TestBed.inject(KampoService).mealPay({}, { id: '', name: '' });
  expect(result.sonuc).toBe(sonuc);
});
