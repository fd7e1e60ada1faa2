/*
 * Tests the receipt window's right to edit and the payments editor's saving against a test server.
 * Components are created with a fixed receipt, and their protected members are reached by bracket
 * access instead of through the page. Whether something was booked is read from the server's
 * ledger, not from the editor. The steps of the saving test build on each other, so their order
 * matters.
 */
import { Type, inputBinding } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { beforeEach, expect, it } from 'vitest';
import { PermissionService } from '../../core/permissions/permission.service';
import { ServerBed, serverBed } from '../../core/testing/server-bed';
import { ReportFigures } from '../report-figures';
import { ReportReceipt, readReportReceipt } from '../report-receipt';
import { ReportsService } from '../reports.service';
import { PaysEditorComponent } from './pays-editor.component';
import { ReceiptWindowComponent } from './receipt-window.component';

let bed: ServerBed;
beforeEach(async () => {
  // `ReceiptWindowComponent` injects it, so the test module has to provide it.
  TestBed.configureTestingModule({ providers: [ReportFigures] });
  bed = await serverBed();
});

async function open<T>(component: Type<T>, receipt: ReportReceipt): Promise<T> {
  // The getter returns the same receipt each time, so the component keeps the one it was opened
  // with, even after the server's copy has changed.
  const bindings = [inputBinding('receipt', () => receipt)];
  const window = TestBed.createComponent(component, { bindings });
  await window.whenStable();
  return window.componentInstance;
}

const looking = 'rapor_kapanan_adisyonlar';
const correcting = 'odeme_bicimi_duzenleme';

it.each([
  ['in cash', {}, [looking, correcting], true],
  ['in cash, for somebody who may only look', {}, [looking], false],
  ['on account', { cari: true }, [looking, correcting], false],
  ['on a Pavo terminal', { pavo_payment: {} }, [looking, correcting], false],
  ['on an Ingenico device', { gmp: {} }, [looking, correcting], false],
  ['on the terminal of the table', { has_tsm: true }, [looking, correcting], false],
])('lets people correct how a check was paid, or not: %s', async (_, fields, rights, canEdit) => {
  // Replaced before the window is created, so the first computing of `canEdit` already sees these
  // rights.
  TestBed.inject(PermissionService).can = (key) => rights.includes(key);
  const window = await open(ReceiptWindowComponent, readReportReceipt({ gelir_id: 'g1', ...fields })!);
  expect(window['canEdit']()).toBe(canEdit);
});

it('books how a check was really paid, unless the business does not want that', async () => {
  // Makes online methods forbidden for a check that was first paid offline.
  bed.set({ walkin_masalar_online_kapatilmasin: true });
  await bed.control('past-month', { count: 20 });
  const { rows } = await TestBed.inject(ReportsService).fetchReceipts({ from: '2000', to: '3000' }, 1, 20);
  // The first payment decides what is allowed, so the check has to begin with method 0, which is
  // not online.
  const receipt = rows.find(({ pays }) => pays[0].index === 0)!;
  const editor = await open(PaysEditorComponent, receipt);
  const booked = async () => {
    const { bookings } = await bed.control<{ bookings: { _id: string; corrected_pays?: object }[] }>(
      'ledger',
    );
    return bookings.find(({ _id }) => _id === receipt.gelir_id)!.corrected_pays;
  };
  const save = async (index: number) => {
    // One row over the whole price replaces the others, so the sum is right and only the method
    // can be refused.
    editor['rows'].set([{ index, label: '', value: `${receipt.total_price}` }]);
    await editor['savePays']();
    return booked();
  };
  // Method 11 is online and this check was not: nothing reaches the ledger, and there is no
  // correction yet.
  expect(await save(11)).toBeUndefined();
  expect(await save(4)).toEqual({ 4: receipt.total_price });

  // Another till was faster: its correction shows before it is written over.
  const pays = { 1: receipt.total_price };
  await bed.ask(`/reports/receipts/${receipt.gelir_id}/pays`, { pays, updated_by: 'Murat' }, 'PATCH');
  // The first try leaves the other till's correction in place and loads it into the editor; the
  // same save then goes through, as the person has seen what it replaces.
  expect(await save(0)).toEqual(pays);
  expect(editor['rows']()).toMatchObject([{ index: 1 }]);
  expect(await save(0)).toEqual({ 0: receipt.total_price });

  // What the reports don't show may have been corrected too.
  await bed.control('faults', { path: '/reports/receipts', status: 200, body: { status: true, data: {} } });
  // The list of receipts now comes back empty, so the check isn't found and method 4 is not
  // booked. The ledger is asked by another path and still answers.
  expect(await save(4)).toEqual({ 0: receipt.total_price });
  expect(editor['failure']()).toBe('REPORTS.RECEIPT_DETAIL.NOT_FOUND');
});
