/*
 * Follows the end of a business day from the question to the paper, with a server whose faults the
 * tests choose. The first tests build receipts from fixed records and read the bytes back as
 * lines. The others start `DayEnd`, answer its question, and compare the toasts and the printed
 * papers. `bed` and `days` are shared and set anew before every test, and the tables are closed
 * there too. Long waits run inside `whileTimeFlies`.
 */
import { TestBed } from '@angular/core/testing';
import { beforeEach, expect, it, vi } from 'vitest';
import { idOf } from '../../../local-server/ids';
import { ServerBed, serverBed } from '../core/testing/server-bed';
import { whileTimeFlies } from '../core/testing/fast-time';
import { TokenStorageService } from '../core/session/token-storage.service';
import { SETTINGS } from '../core/settings/settings';
import { RestSettingsService } from '../core/settings/rest-settings.service';
import { Toasts } from '../core/toasts/toasts';
import { ConfirmService } from '../shell/window/confirm.service';
import { DayEnd } from './day-end';
import { buildDailyReportBytes, buildProductSalesBytes } from './day-receipts';

const linesOf = (bytes: Uint8Array): string[] => new TextDecoder('latin1').decode(bytes).split('\n');

// The turnover of 160.50 is 40.5 + 100 + 15 from the payments and 5 from `ex_pays`: the 9 under
// `nobody`, the -2 and the summary's total of 0 have no part in it. The -20.00 is 100 less the
// expenses of 120.
it('prints the figures of a day as the server gives them', () => {
  const day = {
    date: '2026-03-31',
    end_of_day: { closed_at: '2026-03-31T21:05:00Z', closed_by: { name: 'Işıl' } },
    summary: { total: 0, adisyon_count: 3, discount_total: 30, iptal_total: 45, gider_total: 120 },
    payments: { 1: 40.5, 0: 100, 70: 15, nobody: 9, 4: -2 },
    ex_pays: { yemek_karti: 5 },
    channels: { paket_servis: { count: 12, total: 480 }, salon: { count: 0, total: 0 } },
    customer_accounts: { cari_total: 70, cari_tahsilat_total: 25, cari_count: 2 },
  };
  const text = linesOf(buildDailyReportBytes({ daily: day }, 'Köşe Büfe')).join('\n');
  for (const line of [
    'Kose Bufe',
    'PERSONEL: Isil',
    'TOPLAM CIRO                               160.50',
    'ISKONTO TOPLAMI                            30.00',
    'IPTAL TOPLAMI                              45.00',
    'GIDER TOPLAMI                             120.00',
    'KALAN NAKIT                               -20.00',
    'ODEME 70                                   15.00',
    'YEMEK KARTI                                 5.00',
    'TOPLAM TAHSILAT                           160.50',
    'PAKET SERVIS (12)                         480.00',
    'CARI TOPLAM                                70.00',
    'CARI TAHSILAT                              25.00',
    'CARI ISLEM SAYISI                              2',
  ])
    expect(text).toContain(line);
  // `salon` has a count and a total of 0, and so gets no line.
  expect(text).not.toMatch(/SALON|KADIN/);
});

// 21:30 UTC is 23:30 in Paris, in summer time by then, and 00:30 of the next day at three hours
// ahead, which is used without a zone or with an unknown one. The date of the day stays the 31st,
// though it closed after midnight.
it.each([
  ['in Paris', { gunsonu_timezone: 'Europe/Paris' }, '31.03.2026 23:30'],
  ['where nobody chose a zone', {}, '01.04.2026 00:30'],
  ['in a zone that this till does not know', { gunsonu_timezone: 'Mars/Olympus' }, '01.04.2026 00:30'],
])('says when a day has ended as the clock said it %s', (_, settings, time) => {
  const day = { date: '2026-03-31', end_of_day: { closed_at: '2026-03-31T21:30:00Z' } };
  const lines = linesOf(buildDailyReportBytes(day, '', SETTINGS.getDayEndZone.of(settings)));
  expect(lines).toContain(`KAPANIS: ${time}`);
  expect(lines).toContain('TARIH: 31.03.2026');
});

it('prints what was sold, each product on one line', () => {
  const products = [
    { name: 'Çok Uzun Adı Olan Bir Yemek Tabağı', qty: 2.5, amount: 1234.5 },
    { name: '★', qty: 1, amount: 1 },
  ];
  const lines = linesOf(
    buildProductSalesBytes({ products, total_qty: 3.5, total_amount: 9 }, '', {
      from: '2026-03-31',
      to: '2026-03-31',
    }),
  );
  expect(lines).toContain('Cok Uzun Adi Olan Bir Yemek      2.5     1234.50');
  expect(lines).toContain('TARIH: 2026-03-31');
  expect(lines).toContain('TOPLAM ADET                                  3.5');
  // A line for `★` would end in its amount, 1.00. There is none, while the total quantity of 3.5
  // still holds its 1.
  expect(lines.filter((line) => / 1\.00$/.test(line))).toEqual([]);
});

let bed: ServerBed;
let days: DayEnd;

/** Everybody goes home: no day ends over an open table. */
async function closeTables(): Promise<void> {
  for (const { _id } of await bed.control<{ _id: string }[]>('desks'))
    await bed.ask('/table/pay_cari', { desk_id: _id, cari_user_id: idOf('customer', 10) });
}

/**
 * Counts the day's receipt alone; the paper with the product sales has another heading.
 */
const receipts = async () =>
  (await bed.papers()).filter(({ text }) => text.includes('GUNSONU RAPORU')).length;

const seconds = (count: number) => new Promise((done) => setTimeout(done, count * 1000));

/**
 * `end` resolves only after the question is answered, so it must not be awaited before the answer
 * is given. `readsFor` leaves the question open for some seconds, in which the first look at the
 * books can come in; without it that look may still be under way.
 */
async function endTheDay(isSure = true, readsFor = 0): Promise<void> {
  const ended = days.end();
  if (readsFor) await seconds(readsFor);
  TestBed.inject(ConfirmService).answer(isSure);
  await ended;
}

/** Another till has ended the day, and this one hears of it. */
async function hearOfEnd(): Promise<string> {
  // Goes past `DayEnd`, straight to the settings service: `lastHeard` stays as it was until a test
  // hands the id to `dayEnded`.
  const report = await TestBed.inject(RestSettingsService).endDay();
  return (report as { gunluk_id: string }).gunluk_id;
}

beforeEach(async () => {
  bed = await serverBed();
  days = TestBed.inject(DayEnd);
  // `DayEnd` warns here when a receipt fails, which some tests bring about on purpose.
  vi.spyOn(console, 'warn').mockReturnValue();
  await closeTables();
});

it('ends the day and prints its receipt once, though this till hears of it too', async () => {
  bed.set({ gunsonu_urun_satis_raporu: true });
  await endTheDay(false);
  expect(bed.toasts).toEqual([]);
  await endTheDay();
  // The job of this id is kept once its receipt is out, so the news finds it and prints nothing.
  await days.dayEnded({ gunluk_id: await lastDay() });
  expect(await receipts()).toBe(1);
  expect((await bed.papers()).filter(({ text }) => text.includes('URUN SATIS RAPORU'))).toHaveLength(1);
  expect(bed.toasts).toEqual(['SETTINGS.END_DAY.TOAST.SUCCESS', 'SETTINGS.END_DAY.PRINTED']);
});

it.each([
  [
    'has ended, as the books say',
    'lose-answer',
    ['SETTINGS.END_DAY.TOAST.SUCCESS', 'SETTINGS.END_DAY.PRINTED'],
    1,
  ],
  ['has not', 'refuse', ['SETTINGS.END_DAY.SAVE_FAILED'], 0],
])('without an answer, and without the news, the day %s', async (_, kind, toasts, printed) => {
  await bed.control('faults', { method: 'POST', path: '/rest/end_day', kind });
  // The first look at the books passes and the second, just before sending, is refused. The
  // attempt then keeps what the first one read, and a day with another id counts as the one ended
  // now.
  await bed.control('faults', { path: '/reports/summary', after: 1, kind: 'refuse' });
  await whileTimeFlies(() => endTheDay(true, 2));
  await vi.waitFor(async () => expect([bed.toasts, await receipts()]).toEqual([toasts, printed]));
});

it('ends the day at once, however long the books take', async () => {
  await bed.control('faults', { path: '/reports/summary', kind: 'late-answer' });
  const start = performance.now();
  await endTheDay();
  expect(bed.toasts).toEqual(['SETTINGS.END_DAY.TOAST.SUCCESS', 'SETTINGS.END_DAY.PRINTED']);
  // `end` does not await its first look at the books, and gives the second 3 seconds at most. A
  // shorter time shows that this limit was not waited out.
  expect(performance.now() - start).toBeLessThan(3_000);
});

it('ends a day that has been open for ten days, though the answer comes after 50 seconds', async () => {
  vi.setSystemTime(Date.now() + 10 * 86_400_000);
  const credentials = { email: 'owner@demo.test', password: 'demo1234' };
  // By the new clock the session is ten days old, so a fresh token is fetched before the day ends.
  const { access_token } = await bed.ask<{ access_token: string }>('/auth/login', credentials);
  TestBed.inject(TokenStorageService).setAccessToken(access_token);
  const fault = { method: 'POST', path: '/rest/end_day', kind: 'delay', delayMs: 50_000 };
  await bed.control('faults', fault);
  await whileTimeFlies(async () => {
    const ended = endTheDay();
    // The answer is still 5 seconds away: giving up sooner would have left a toast by now.
    await seconds(45);
    expect([bed.toasts, days.isEnding()]).toEqual([[], true]);
    await ended;
  });
  expect(bed.toasts).toEqual(['SETTINGS.END_DAY.TOAST.SUCCESS', 'SETTINGS.END_DAY.PRINTED']);
});

it('ends no second day after one of which nobody knew whether it had ended', async () => {
  // An expense of 10 is booked after the first end. As long as the open day shows it, no second
  // end has gone through.
  const isOpen = async () => ((await bed.ask('/rest/kasa_durumu'))['gider_total'] as number) === 10;
  const unknown = 'SETTINGS.END_DAY.STILL_UNKNOWN';
  await bed.control('faults', { method: 'POST', path: '/rest/end_day', kind: 'lose-answer' });
  const ended = days.end();
  await seconds(1);
  await bed.control('faults', { path: '/reports/summary', kind: 'refuse', times: 99 });
  TestBed.inject(ConfirmService).answer(true);
  await whileTimeFlies(() => ended, 90);
  expect([bed.toasts, bed.lastingToasts()]).toEqual([[unknown], [unknown]]);

  await bed.ask('/reports/giders', { aciklama: 'Buz', fiyat: 10 });
  // The books are still refused, so the doubt stays: `beforeSending` repeats the message and sends
  // nothing.
  await endTheDay();
  expect([bed.toasts, await isOpen()]).toEqual([[unknown, unknown], true]);

  await bed.control('faults', undefined, 'DELETE');
  // Now the books answer and show a day ended since the doubtful attempt. That one is printed, the
  // lasting message goes, and the open day is left alone; with the doubt settled, the next call
  // really ends it.
  await endTheDay();
  expect(bed.toasts.slice(2)).toEqual(['SETTINGS.END_DAY.TOAST.ENDED_BEFORE', 'SETTINGS.END_DAY.PRINTED']);
  expect([bed.lastingToasts(), await isOpen()]).toEqual([[], true]);
  await endTheDay();
  expect(await isOpen()).toBe(false);
});

it.each([
  ['', true],
  [', of which this one hears nothing', false],
])(
  'leaves the next day open when another till ends this one while somebody is asked%s',
  async (_, isTold) => {
    const ended = days.end();
    await seconds(1);
    const gunluk_id = await hearOfEnd();
    // Told, `DayEnd` sees that `lastHeard` has changed since the question; untold, it sees another
    // id in the books than the one read during the second before.
    if (isTold) await days.dayEnded({ gunluk_id });
    await bed.ask('/reports/giders', { aciklama: 'Buz', fiyat: 10 });
    TestBed.inject(ConfirmService).answer(true);
    await ended;
    expect(bed.toasts.at(-1)).toBe('SETTINGS.END_DAY.TOAST.ENDED_MEANWHILE');
    expect(await bed.ask('/rest/kasa_durumu')).toMatchObject({ gider_total: 10 });
  },
);

it('tells whoever ended the day that the printer failed, though the news of the end came first', async () => {
  vi.spyOn(window.desktopApi!.printer!, 'print').mockResolvedValue({ ok: false, message: 'no paper' });
  // Bound before the spy takes its place; looked up inside the mock, it would call the mock again.
  const endDay = TestBed.inject(RestSettingsService).endDay.bind(TestBed.inject(RestSettingsService));
  vi.spyOn(TestBed.inject(RestSettingsService), 'endDay').mockImplementation(async () => {
    const report = (await endDay()) as { gunluk_id: string };
    // Not awaited, so that the answer arrives while the job of the news is running: `printHere`
    // joins that job and hears of its failure.
    void days.dayEnded(report);
    return report;
  });
  const said = vi.spyOn(TestBed.inject(Toasts), 'warning');
  await endTheDay();
  // The message covers the one before, and begins with what that said.
  const [ended, reason] = ['SETTINGS.END_DAY.TOAST.SUCCESS', 'SETTINGS.END_DAY.PRINT_FAILED'];
  expect([bed.toasts, said.mock.lastCall]).toEqual([
    [ended, ended],
    [ended, { description: reason }],
  ]);
});

it.each([
  ['has failed', true],
  ['has printed, and is switched off by now', false],
])(
  'says that the report is printed only when it is, where another till took it and %s',
  async (_, hasFailed) => {
    const claimElsewhere = (gunluk_id: string) => bed.ask('/reports/gunsonu_mark_printed', { gunluk_id });
    const release = (gunluk_id: string) => bed.ask('/reports/gunsonu_release_printed', { gunluk_id });
    const settings = TestBed.inject(RestSettingsService);
    const endDay = settings.endDay.bind(settings);
    vi.spyOn(settings, 'endDay').mockImplementation(async () => {
      const report = (await endDay()) as { gunluk_id: string };
      await claimElsewhere(report.gunluk_id);
      return report;
    });
    await whileTimeFlies(async () => {
      const ended = endTheDay();
      // The claim is taken, so this till asks again only after 15 seconds. At 10 it has said
      // nothing of the paper. A receipt given back now is claimed and printed here at 15;
      // otherwise the other till's counts as printed.
      await seconds(10);
      expect(bed.toasts).toEqual(['SETTINGS.END_DAY.TOAST.SUCCESS']);
      if (hasFailed) await release(await lastDay());
      await ended;
      // The claim is free again, yet the kept outcome stops the news from asking for it. The 30
      // seconds would be enough for a second receipt to show.
      await release(await lastDay());
      void days.dayEnded({ gunluk_id: await lastDay() });
      await seconds(30);
    });
    expect([bed.toasts.at(-1), await receipts()]).toEqual(['SETTINGS.END_DAY.PRINTED', hasFailed ? 1 : 0]);
  },
);

it.each([
  ['another business', { rest_id: 'somebody' }, {}, 0],
  ['a business that prints nothing', {}, { noprint: true }, 0],
  ['this one', {}, {}, 1],
])('hears of the end of a day at %s', async (_, notice, settings, printed) => {
  const gunluk_id = await hearOfEnd();
  bed.set(settings);
  // Both notices share one job by the id, so even at once they make 1 receipt.
  await Promise.all([days.dayEnded({ gunluk_id, ...notice }), days.dayEnded({ gunluk_id, ...notice })]);
  expect(await receipts()).toBe(printed);
});

// With three wordless refusals, the first claim and two repeats fail and the third repeat gets the
// receipt. With nine, the first claim and four repeats are refused, and the till leaves it at
// that. No answer, or a 404, holds nothing up: it prints at once.
it.each([
  ['once more rather than never when nobody answers', { kind: 'refuse' }, 1],
  ['also where the server can’t say who does', { status: 404 }, 1],
  [
    'after a restarting server has refused it without a word',
    { status: 200, times: 3, body: { status: false } },
    1,
  ],
  ['nothing that the server never leaves to it', { status: 200, times: 9, body: { status: false } }, 0],
])('prints %s', async (_, fault, printed) => {
  const gunluk_id = await hearOfEnd();
  await bed.control('faults', { method: 'POST', path: '/reports/gunsonu_mark_printed', ...fault });
  await whileTimeFlies(() => days.dayEnded({ gunluk_id }));
  expect(await receipts()).toBe(printed);
});

it('gives the claim back when the printer does not print, also to a server that refuses at first', async () => {
  await bed.control('faults', { method: 'POST', path: '/reports/gunsonu_release_printed' });
  const gunluk_id = await hearOfEnd();
  const print = vi
    .spyOn(window.desktopApi!.printer!, 'print')
    .mockResolvedValueOnce({ ok: false, message: 'no paper' });
  await days.dayEnded({ gunluk_id });
  print.mockRestore();
  // The first release has failed and is tried again in the background. Should this claim come
  // before it, the till waits 15 seconds and asks once more.
  await whileTimeFlies(() => days.dayEnded({ gunluk_id }));
  expect(await receipts()).toBe(1);
});

// `reprint` asks for no claim. An empty id stands for a day ended just before, of which `DayEnd`
// was not told, so the only receipt counted is the reprinted one.
it.each([
  ['that the server does not know', 'nobody', undefined, 'REPORTS.PAGE.DAY_END_NOT_FOUND', 0],
  ['while nobody answers', '', { kind: 'refuse' }, 'SETTINGS.END_DAY.PRINT_FAILED', 0],
  ['of last night', '', undefined, 'REPORTS.PAGE.DAY_END_PRINTED', 1],
])('prints the receipt of a day %s again', async (_, id, fault, toast, printed) => {
  const gunluk_id = id || (await hearOfEnd());
  if (fault) await bed.control('faults', { path: '/reports/daily_report/*', ...fault });
  await days.reprint(gunluk_id);
  expect([bed.toasts.at(-1), await receipts()]).toEqual([toast, printed]);
});

/**
 * Throws when the first day of the summary has no closing, so it is for use after a day has ended.
 */
async function lastDay(): Promise<string> {
  const summary = await bed.ask<{ daily_breakdown: { closings: { gunluk_id: string }[] }[] }>(
    '/reports/summary',
  );
  return summary.daily_breakdown[0]!.closings[0]!.gunluk_id;
}
