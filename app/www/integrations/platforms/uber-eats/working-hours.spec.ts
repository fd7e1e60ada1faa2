/*
 * Checks how the hours page merges the platform's week with a person's edits, and how
 * `StoreRequests` sends or turns down a week. The first two tests use the page with stubs, and
 * change the `entered` signal to play the platform telling something. The last two run the real
 * `StoreRequests` against the test server.
 */
import { signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { expect, it, vi } from 'vitest';
import { serverBed } from '../../../core/testing/server-bed';
import { PlayedOrders } from '../../../online-orders/testing/sample-orders';
import { PlatformSettings } from '../platform-settings';
import { StoreRequests } from './store-requests';
import { WorkingDayComponent } from './working-day.component';
import { WorkingHoursComponent } from './working-hours.component';
import { WEEK_DAYS, WorkingDay, clock, usualWeek } from './working-week';

const branch = { id: '4021', code: '4021', name: 'Galata' };
/**
 * Builds new objects at each call, so two calls give equal contents but different identities, as
 * repeated answers would.
 */
const told = () => ({
  ...branch,
  live: {
    rest: {
      raw: {
        workingHours: WEEK_DAYS.map((dayOfWeek) => ({
          dayOfWeek,
          openingTime: '12:00',
          closingTime: '21:00',
        })),
      },
    },
  },
});

/**
 * Opens the page on one branch. Each week sent is recorded as seven texts, and the signal is
 * returned so that a test can change the branch afterwards.
 */
function open(first: object) {
  const entered = signal<object[]>([first]);
  const sent: string[][] = [];
  const sendHours = async (_code: string, _name: string, week: WorkingDay[]) => {
    sent.push(week.map(({ from, to }) => `${clock(from)}–${clock(to)}`));
    return true;
  };
  const fixture = TestBed.configureTestingModule({
    providers: [
      new PlayedOrders().provider,
      { provide: PlatformSettings, useValue: { entered, say: (key: string) => key } },
      { provide: StoreRequests, useValue: { sendHours } },
    ],
  }).createComponent(WorkingHoursComponent);
  fixture.componentRef.setInput('id', branch.id);
  return { entered, sent, page: fixture.componentInstance };
}

it('sends the days that nobody touched as the platform tells them, though it told them late', async () => {
  const { entered, sent, page } = open({ ...branch, live: null });
  // Monday is settled as 09:00 to 20:00 while the platform has told nothing yet.
  page['confirm']([0], { isOpen: true, from: 540, to: 1200 });
  // The hours arrive only now. They must replace the usual ones on the six other days and leave
  // Monday alone.
  entered.set([told()]);
  await page['send']();
  expect(sent).toEqual([['09:00–20:00', ...Array<string>(6).fill('12:00–21:00')]]);
  // The platform goes on telling the old ones for a while.
  expect([page['isDirty'](), page['days']()[0]!.text]).toEqual([false, '09:00–20:00']);
});

it('keeps the hours that somebody is setting while the platform tells the same again', () => {
  const { entered, page } = open(told());
  const day = TestBed.createComponent(WorkingDayComponent);
  // Passes on Tuesday as the page has it at that moment, like the binding in the page's template.
  const show = () => day.componentRef.setInput('day', page['week']()[1]);
  show();
  day.componentInstance['move']('from', 780);
  entered.set([told()]);
  // The week has equal contents, so this is the same day object and the draft survives. A new
  // object would put the opening back from 780 to 720.
  show();
  expect(day.componentInstance['draft']()).toMatchObject({ from: 780, to: 1260 });
});

it('sends no week in which the branch never opens', async () => {
  const bed = await serverBed();
  // The class calls `inject` in its fields, so it has to be created within an injection context.
  const requests = TestBed.runInInjectionContext(() => new StoreRequests());
  // The usual week is open on all days, so each one has to be closed here.
  const week = usualWeek().map((day) => ({ ...day, isOpen: false }));
  expect(await requests.sendHours('4021', 'Galata', week)).toBe(false);
  expect(bed.toasts).toEqual([expect.stringContaining('HOURS_REQUIRED')]);
});

it('sends the hours to the platform although the first answer gets lost', async () => {
  vi.spyOn(console, 'error').mockReturnValue();
  const bed = await serverBed();
  await bed.control('platforms/trendyol', { on: true });
  await bed.control('faults', { method: 'PUT', path: '/trendyol/rest/working-hours', kind: 'lose-answer' });
  const requests = TestBed.runInInjectionContext(() => new StoreRequests());
  // An error that got past the repeated tries would have come back as false.
  expect(await requests.sendHours(branch.code, branch.name, usualWeek())).toBe(true);
});
