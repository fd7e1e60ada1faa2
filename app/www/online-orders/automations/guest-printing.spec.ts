import { TestBed } from '@angular/core/testing';
import english from '../../assets/i18n/en.json';
import { firstValueFrom } from 'rxjs';
import { beforeEach, describe, expect, it, onTestFinished, vi } from 'vitest';
import { Desk } from '../../checks/desk';
import { PrimarySocketService } from '../../core/channels/primary-socket.service';
import { RestSettings } from '../../core/session/session-records';
import { whileTimeFlies } from '../../core/testing/fast-time';
import { ServerBed, serverBed } from '../../core/testing/server-bed';
import { Toasts } from '../../core/toasts/toasts';
import { setReceiptLanguage } from '../../devices/printing';
import { kitchenLine } from '../../sending/printable-item';
import { TicketPrinting } from '../../sending/ticket-printing';
import { TableService } from '../../tables/desks/table.service';
import { GuestPrinting } from './guest-printing';

let bed: ServerBed;
let printing: GuestPrinting;

beforeEach(async () => {
  for (const level of ['warn', 'error'] as const) vi.spyOn(console, level).mockReturnValue();
  bed = await serverBed();
  printing = TestBed.inject(GuestPrinting);
});

const line = (fields: object) => ({ _id: 'p1', unique_id: 'l1', name: 'Pide', count: 1, ...fields });
const job = (fields: object = {}) => ({
  notification_id: 'n1',
  desk_name: 'Masa 2',
  order_no: 'A-7',
  items: [line({})],
  ...fields,
});
const printers = async () => (await bed.papers()).map(({ printer }) => printer).sort();
const claimElsewhere = () =>
  bed.ask<{ claimed: boolean }>('/qr_menu/mark_printed', { notification_id: 'n1' });

it('prints an order once, on each printer of its lines', async () => {
  bed.set({ receipt_cek_no_size: 'cok_buyuk' });
  const choices = 'Porsiyon: Büyük Eklenecekler: Kaşar | az pişmiş | lütfen';
  const items = [
    line({ printer: 'Mutfak, Bar', note: choices }),
    line({ printer: 'Mutfak' }),
    line({ unique_id: 'l2', name: 'Ayran', printer: 'Yok' }),
  ];
  await Promise.all([printing.orderArrived(job({ items })), printing.orderArrived(job({ items }))]);
  await printing.orderArrived(job({ items }));
  expect(await printers()).toEqual(['Adisyon', 'Bar', 'Mutfak']);
  const { text } = (await bed.papers()).find(({ printer }) => printer === 'Bar')!;
  expect(text).toMatch(/A-7[^]*QR SIPARISI[^]*Masa 2[^]*Pide[^]*Porsiyon: Buyuk[^]*Eklenecekler: Kasar/i);
  expect(text).toMatch(/az pismis \| lutfen/i);
  expect(text).not.toContain('No:-');
  expect(await claimElsewhere()).toEqual({ claimed: false });
});

it('keeps what a guest may not eat apart from their own words, in the language of the kitchen', async () => {
  setReceiptLanguage(english.RECEIPT, 'en-US');
  onTestFinished(() => setReceiptLanguage());
  const notes = ['Porsiyon: Duble Cikarilacaklar: Onion | Porsiyon: x', 'no Porsiyon: x'];
  const items = notes.map((note, i) => line({ unique_id: `${i}`, note }));
  await printing.orderArrived(job({ items }));
  expect((await bed.papers())[0].text.replace(/ +│.*/g, '')).toMatch(
    /WITHOUT: Onion\n│ {3}PORTION: Duble\n│ {3}NOTE: Porsiyon: x\n[^]*\n│ {3}no Porsiyon: x\n/,
  );
});

it.each<[string, RestSettings, object, number]>([
  ['an order that another till prints', {}, { isTaken: true }, 0],
  ['an order while nothing is printed here', { noprint: true }, {}, 0],
  ['an order that no printer can take', { order_receipt_printers: [] }, {}, 0],
  ['an order whose claim gets no answer', {}, { fault: 'lost' }, 1],
])(
  'prints %s or leaves it',
  async (_, settings, { isTaken, fault }: { isTaken?: true; fault?: string }, count) => {
    bed.set(settings);
    if (isTaken) await claimElsewhere();
    if (fault)
      await bed.control('faults', { method: 'POST', path: '/qr_menu/mark_printed', kind: 'lose-answer' });
    await whileTimeFlies(() => printing.orderArrived(job()));
    expect(await printers()).toHaveLength(count);
  },
);

it('prints what another till has given back, or nobody was awake for', async () => {
  await bed.control('guests/order', { desk: 'Masa 2', order: [[1, 'Ayran']], waiter: 'Can' });
  printing.connected();
  await vi.waitFor(async () => expect((await bed.papers())[0]?.text).toMatch(/GARSON SIPARISI/));
  expect(await bed.ask('/qr_menu/pending_prints')).toEqual({ orders: [] });
});

it('gives an order back that no kitchen got, says so until somebody has seen it, and prints it on demand', async () => {
  const said = vi.spyOn(TestBed.inject(Toasts), 'error');
  vi.spyOn(window.desktopApi!.printer, 'print').mockResolvedValueOnce({ ok: false, message: 'paper' });
  expect(await printing.orderArrived(job())).toBe(false);
  expect(bed.toasts).toEqual(['ORDERS_V2.ALERTS.TICKETS_FAILED']);
  expect(said.mock.calls[0][1]).toMatchObject({ description: 'A-7 · Masa 2', duration: Infinity });
  bed.tapToast();
  await vi.waitFor(async () => expect(await printers()).toHaveLength(1));
});

describe('an order that waited for its printer', () => {
  interface Line {
    unique_id: string;
    name: string;
  }
  const [nuts, tea] = ['NO NUTS', 'Ayran'];
  let desk: { _id: string; adisyon: { items: Line[]; [field: string]: unknown } };
  const lineOf = (dish: string) => {
    const item = desk.adisyon.items.find(({ name }) => name === dish)!;
    return { item, path: `/order/desks/${desk._id}/items/${item.unique_id}` };
  };

  beforeEach(async () => {
    const paper = vi.spyOn(window.desktopApi!.printer, 'print');
    paper.mockResolvedValue({ ok: false, message: 'paper' });
    const order = [
      [1, 'Künefe'],
      [1, tea],
    ];
    desk = await bed.control('guests/order', { desk: 'Masa 2', order, guest: 'Ece' });
    printing.connected();
    await vi.waitFor(() => expect(bed.lastingToasts()).toHaveLength(1));
    paper.mockRestore();
    await bed.ask(`${lineOf('Künefe').path}/note`, { note: nuts }, 'PATCH');
    await bed.ask(lineOf(tea).path, { reason: 'Yanlış' }, 'DELETE');
  });

  it('prints as its table says by now, and before what was changed about it', async () => {
    const { item } = lineOf('Künefe');
    const change = kitchenLine({ ...item, _id: 'k', count: 1, printer: 'Mutfak', note: nuts });
    const head = { desk: null, deskName: 'Masa 2', user: 'Can' };
    await TestBed.inject(TicketPrinting).print('change', [change], head);
    const texts = (await bed.papers()).map(({ text }) => text);
    expect(texts).toHaveLength(2);
    expect(texts[0]).toMatch(/QR SIPARISI[^]*Siparis saati[^]*Kunefe[^]*NO NUTS/);
    expect(texts[0]).not.toContain(tea);
    expect(texts[1]).toMatch(/DEGISIKLIK/);
    expect(bed.lastingToasts()).toEqual([]);
  });

  it('names the table where its guests sit by now', async () => {
    const all = await TestBed.inject(TableService).everyDesk();
    await bed.moveGuests(desk, all.find(({ name }) => name === 'Masa 5')!._id);
    bed.tapToast();
    await vi.waitFor(async () => expect(await bed.papers()).toHaveLength(1), 8_000);
    expect((await bed.papers())[0].text).toMatch(/Masa 5[^]*NO NUTS/);
  });

  it('is not cooked when all of it was voided and its table is free', async () => {
    await bed.ask(lineOf('Künefe').path, { reason: 'Yanlış' }, 'DELETE');
    const { _id, name, room_id: saloon_id } = (await TestBed.inject(TableService).getTable(desk._id))!;
    await bed.ask('/table/save', { saloon_id, table: { _id, name, status: 0, locked_by: null } });
    expect((await TestBed.inject(TableService).getTable(_id))!.adisyon.items).toEqual([]);
    bed.tapToast();
    await vi.waitFor(() => expect(bed.lastingToasts()).toEqual([]), 8_000);
    expect(await bed.papers()).toEqual([]);
  });

  it('prints as it was sent while nobody can read its table', async () => {
    await bed.control('faults', { path: '/table/get', kind: 'late-answer', times: 9 });
    bed.tapToast();
    await whileTimeFlies(() => new Promise((done) => setTimeout(done, 8_000)));
    const texts = (await bed.papers()).map(({ text }) => text).join();
    expect(texts).toMatch(/Kunefe/);
    expect(texts).toContain(tea);
    await bed.control('faults', undefined, 'DELETE');
  });
});

const eaten = {
  notification_id: 'b1',
  desk_name: 'Masa 2',
  total_price: 100,
  items: [
    { name: 'Pide', count: 2, price: 50, kdv: 10 },
    { name: 'Çay', count: 1, price: 30, ikram: true },
    { name: 'Kola', count: 1, price: 60, canceled: true },
  ],
};

it('prints the check for a waiter, with what was on the house as a discount', async () => {
  await printing.printCheck({ ...eaten, user: 'Can', tablino_number: 12 });
  await printing.printCheck({ ...eaten, user: 'Can', tablino_number: 12 });
  const [{ text }, ...others] = await bed.papers();
  expect(others).toEqual([]);
  expect(text).toMatch(/ARA TOPLAM +130\.00[^]*ISKONTO +-30\.00[^]*KDV +9\.09[^]*TOPLAM +100\.00/);
});

it('prints the bill that a guest asks for as often as bills are printed here, and none without a dish', async () => {
  bed.set({ how_many_bill: 2 });
  await printing.printBill({ ...eaten, notification_id: 'b0', items: [{ name: 'Tatlılar', cizgi: true }] });
  await printing.printBill({ ...eaten, plan_note: 'Kartla\nve nakit' });
  expect(await printers()).toEqual(['Adisyon', 'Adisyon']);
  expect((await bed.papers())[0].text).toMatch(/QR HESAP ISTEGI[^]*Kartla \| ve nakit/);
  expect((await bed.papers())[0].text).not.toMatch(/130\.00/);
});

describe('the bill of guests who have paid by phone', () => {
  const DUE = /TOPLAM +150\.00[^]*ONLINE +-150\.00[^]*KALAN +0\.00/;

  beforeEach(async () => {
    await bed.control('guests/order', { desk: 'Masa 2', order: [[2, 'Ayran']] });
    await bed.control('guests/pay', { desk: 'Masa 2', guest: 'Ece' });
  });

  it.each<[string, { waiter?: string; fault?: string; twins?: boolean }, RegExp]>([
    ['says that nothing is left', {}, DUE],
    ['says so to a waiter too', { waiter: 'Can' }, DUE],
    ['asks for nothing while no table can be read', { fault: '/table/get' }, /TOPLAM +0\.00/],
    ['is that of the right table, where two have one name', { twins: true }, DUE],
  ])('%s', async (_, { waiter, fault, twins }, owed) => {
    if (twins) {
      const [{ _id: saloon_id }] = (await bed.ask<Desk[]>('/saloon/get_saloons')).slice(-1);
      const twin = await bed.ask<Desk>('/table/save', { saloon_id, table: { name: 'Masa 2' } });
      await bed.control('guests/order', { desk: twin._id });
    }
    const event = waiter ? 'tablino_print_adisyon' : 'qr_bill_print';
    const job = firstValueFrom(TestBed.inject(PrimarySocketService).fromEvent(event));
    await bed.control('guests/print', { desk: 'Masa 2', waiter, note: 'Kartla' });
    if (fault) await bed.control('faults', { path: fault, kind: 'late-answer', times: 9 });
    const print = async () => printing[waiter ? 'printCheck' : 'printBill'](await job);
    await (fault ? whileTimeFlies(print) : print());
    const [{ text }] = await bed.papers();
    expect(text).toMatch(owed);
    expect(text).toMatch(waiter ?? 'Kartla');
  });
});
