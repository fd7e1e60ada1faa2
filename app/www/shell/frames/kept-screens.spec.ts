/*
 * Checks with a real router that a screen marked with keptBehind survives behind the named address
 * and is destroyed on the way to any other. The test compares DOM elements by identity: the same
 * element means the screen was kept, another one that it was made anew.
 */
import { Component, inject } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { RouteReuseStrategy, Router, provideRouter } from '@angular/router';
import { expect, it } from 'vitest';
import { KeptScreens, ScreenOutlet } from './kept-screens';

@Component({ selector: 'app-tables', template: 'Tables' })
class TablesComponent {}

@Component({ selector: 'app-frame', imports: [ScreenOutlet], template: '<ng-container appScreenOutlet />' })
class FrameComponent {}

@Component({ selector: 'app-other', template: 'Other' })
class OtherComponent {}

@Component({ imports: [ScreenOutlet], template: '<ng-container appScreenOutlet />' })
class RootComponent {
  /**
   * Without follow the strategy never learns where a navigation goes, and nothing would be kept.
   */
  constructor() {
    inject(KeptScreens).follow(inject(Router));
  }
}

it('keeps the tables behind an order, and only there', async () => {
  // The frame needs this data as well: it is the frame that leaves the root outlet, and the tables
  // stay within it.
  const data = { keptBehind: '/order' };
  const tables = { path: 'tables', data, component: TablesComponent };
  // With useExisting the router asks the very instance that RootComponent has set to follow it; a
  // second one would know no target.
  TestBed.configureTestingModule({
    providers: [
      provideRouter([
        { path: 'order', component: OtherComponent },
        { path: 'lock', component: OtherComponent },
        { path: '', data, component: FrameComponent, children: [tables] },
      ]),
      { provide: RouteReuseStrategy, useExisting: KeptScreens },
    ],
  });
  const fixture = TestBed.createComponent(RootComponent);
  const page = fixture.nativeElement as HTMLElement;
  // Finds the tables even while they are hidden, and gives null once they are out of the document.
  const open = async (address: string) => {
    await TestBed.inject(Router).navigateByUrl(address);
    await fixture.whenStable();
    return page.querySelector('app-tables');
  };
  const isHidden = () => page.querySelector('app-frame')!.ariaHidden === 'true';

  const first = await open('/tables');
  expect(await open('/order')).toBe(first);
  // The kept frame stays in the document, so its text is still found before that of the order.
  expect([isHidden(), page.textContent]).toEqual([true, 'TablesOther']);
  expect(await open('/tables')).toBe(first);
  expect([isHidden(), page.textContent]).toEqual([false, 'Tables']);

  // Going on from the order to the lock drops the kept screen, so the tables are made anew
  // afterwards. The last step leaves them for the lock directly, where they are not kept in the
  // first place.
  await open('/order');
  expect(await open('/lock')).toBeNull();
  expect(await open('/tables')).not.toBe(first);
  expect(await open('/lock')).toBeNull();
});
