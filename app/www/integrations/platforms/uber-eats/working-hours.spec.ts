import { signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { expect, it } from 'vitest';
import { PlayedOrders } from '../../../online-orders/testing/sample-orders';
import { PlatformSettings } from '../platform-settings.service';
import { StoreRequests } from './store-requests.service';
import { WorkingHoursComponent } from './working-hours.component';
import { WEEK_DAYS, WorkingDay, clock } from './working-week';

it('sends the days that nobody touched as the platform tells them, though it told them late', async () => {
  const branch = { code: '4021', name: 'Galata' };
  const entered = signal<object[]>([{ ...branch, live: null }]);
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
  fixture.componentRef.setInput('place', 0);
  const page = fixture.componentInstance;

  page['confirm']([0], { isOpen: true, from: 540, to: 1200 });
  const workingHours = WEEK_DAYS.map((dayOfWeek) => ({
    dayOfWeek,
    openingTime: '12:00',
    closingTime: '21:00',
  }));
  entered.set([{ ...branch, live: { rest: { raw: { workingHours } } } }]);
  await page['send']();
  expect(sent).toEqual([['09:00–20:00', ...Array<string>(6).fill('12:00–21:00')]]);
  // The platform goes on telling the old ones for a while.
  expect([page['isDirty'](), page['days']()[0]!.text]).toEqual([false, '09:00–20:00']);
});
