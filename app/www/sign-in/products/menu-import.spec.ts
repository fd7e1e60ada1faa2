/*
 * Drives the spreadsheet import against a mock server and a fake clock. Each test starts with
 * choose(), which begins an upload in an injector of its own and hands back the pieces to steer
 * it; the test then answers requests by hand and moves the clock. Error texts and navigations
 * alike are read from the told list.
 */
import { EnvironmentInjector, createEnvironmentInjector, runInInjectionContext } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { MenuService } from '../../core/menus/menu.service';
import { environment } from '../../core/requests/environment';
import { owner, sessionBed } from '../../core/session/testing/session-bed';
import { MenuImport } from './menu-import';
import { ProductImportComponent } from './product-import.component';

beforeEach(() => {
  vi.useFakeTimers();
  vi.spyOn(console, 'error').mockReturnValue();
});
afterEach(() => void vi.useRealTimers());

/**
 * The bound is inclusive, as in MenuImport: a file of exactly 5,242,880 bytes is sent, one byte
 * more is refused.
 */
const limit = 5 * 1024 * 1024;

function choose(name: string, size = 10) {
  const bed = sessionBed(owner);
  const screen = createEnvironmentInjector([MenuImport], TestBed.inject(EnvironmentInjector));
  const menu = screen.get(MenuImport);
  // An own size property hides the getter of File, so a 5 MB file costs no memory.
  const file = Object.defineProperty(new File([], name), 'size', { value: size });
  const chooser = { files: [file], value: name } as unknown as HTMLInputElement;
  void menu.onFile(chooser);
  return { ...bed, screen, menu, upload: () => bed.server.expectOne(environment.menu_excel_url) };
}

it.each([
  ['menu.csv', 10, 'FILE_TYPE'],
  ['menu.xlsx', limit + 1, 'FILE_TOO_LARGE'],
])('refuses %s of %i bytes before it is sent', (name, size, code) => {
  const { told, server } = choose(name, size);
  expect(told).toEqual([`ONBOARDING.PRODUCTS.ERR.${code}`]);
  server.expectNone(environment.menu_excel_url);
});

// BUSY is a known refusal and is told as it is. An unknown text falls back to UPLOAD_FAILED, and
// so does a success without job_id, for which readJobId throws.
it.each([
  [{ status: false, message: 'BUSY' }, 'BUSY'],
  [{ status: false, message: 'disk full' }, 'UPLOAD_FAILED'],
  [{ status: true, data: {} }, 'UPLOAD_FAILED'],
])('says why the server refuses: %o', async (answer, code) => {
  const { told, menu, upload } = choose('MENU.XLSX', limit);
  upload().flush(answer);
  await vi.advanceTimersByTimeAsync(0);
  expect([told, menu.uploading(), menu.job()]).toEqual([[`ONBOARDING.PRODUCTS.ERR.${code}`], false, null]);
});

it('lets no slow answer bring a finished import back to life', async () => {
  const { menu, server, upload } = choose('menu.xlsx');
  upload().flush({ status: true, data: { job_id: 'j1' } });
  await vi.advanceTimersByTimeAsync(0);
  // match() also takes what it finds off the list of open requests, so each call returns only
  // those sent since the last.
  const polls = () => server.match(`${environment.menu_excel_url}/j1`);
  // The first poll leaves at once and stays unanswered, so the one 2500 ms later overtakes it and
  // ends the job.
  const [slow] = polls();
  await vi.advanceTimersByTimeAsync(2500);
  polls()[0].flush({ status: true, data: { status: 'finished', basarili: 3 } });
  slow.flush({ status: true, data: { status: 'running', percent: 40 } });
  await vi.advanceTimersByTimeAsync(5000);
  expect(menu.job()).toEqual({ status: 'finished', basarili: 3 });
  expect(polls()).toEqual([]);
});

it('asks no more about a menu whose screen was left while it was sent', async () => {
  const { screen, server, upload } = choose('menu.xlsx');
  const sent = upload();
  // The upload itself still succeeds; the destroyed screen is what keeps it from starting to poll.
  screen.destroy();
  sent.flush({ status: true, data: { job_id: 'j1' } });
  await vi.advanceTimersByTimeAsync(5000);
  server.expectNone(`${environment.menu_excel_url}/j1`);
});

it('takes a corrected file on the screen that has filled the menu of a new business, and no first one there', async () => {
  const { told, server, menu, screen, upload } = choose('menu.xlsx');
  const menus = TestBed.inject(MenuService);
  const read = async (products: object[]) => {
    const reading = menus.fetchMenus();
    const data = [{ _id: 'm', sub_categories: [{ _id: 'c', products }] }];
    server.expectOne(({ url }) => url === environment.get_menu_url).flush({ status: true, data });
    await reading;
    TestBed.tick();
  };
  await read([]);
  runInInjectionContext(screen, () => new ProductImportComponent());
  upload().flush({ status: true, data: { job_id: 'j1' } });
  await vi.advanceTimersByTimeAsync(0);
  // The menu is no longer empty, so only hasImported, which again() leaves true, keeps this screen
  // open.
  await read([{ _id: 'soup' }]);
  menu.again();
  TestBed.tick();
  expect(told).toEqual([]);
  // A new MenuImport has taken no file yet, so the same filled menu sends this screen away.
  const next = createEnvironmentInjector([MenuImport], TestBed.inject(EnvironmentInjector));
  runInInjectionContext(next, () => new ProductImportComponent());
  TestBed.tick();
  expect(told).toEqual(['go /login/personel']);
});
