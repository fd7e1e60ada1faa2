/*
 * Checks two rules of the rejecting window with a played store in place of the real one: when
 * missing reasons are asked for, and when a long press replaces the plain button. The first test
 * also opens the pending order of the notifications, which has to ask in the same way.
 */
import { DebugElement, Type } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { By } from '@angular/platform-browser';
import { expect, it, vi } from 'vitest';
import { HoldButtonComponent } from '../../shell/widgets/hold-button.component';
import { NotificationFeed } from '../inbox/notification-feed';
import { PendingOrderComponent } from '../inbox/pending-order.component';
import { PlayedOrders, sampleOrder } from '../testing/sample-orders';
import { RejectOrderComponent } from './reject-order.component';

it('asks the platform once more for the reasons that it has not told yet, on the board and in the notifications', () => {
  const orders = new PlayedOrders();
  // Plays a platform that has told no reasons yet, until mockRestore below.
  const reasons = vi.spyOn(orders, 'cancelReasons').mockReturnValue([]);
  const feed = { provide: NotificationFeed, useValue: {} };
  TestBed.configureTestingModule({ providers: [orders.provider, feed] });
  const open = <T>(window: Type<T>, inputs: object): DebugElement => {
    const fixture = TestBed.createComponent(window);
    // The inputs have to be set before the first detectChanges, since a required input throws when
    // it is read unset.
    for (const [name, value] of Object.entries(inputs)) fixture.componentRef.setInput(name, value);
    fixture.detectChanges();
    return fixture.debugElement;
  };
  open(RejectOrderComponent, { order: sampleOrder() });
  expect(orders.asked).toEqual(['refresh']);
  const pending = open(PendingOrderComponent, { order: sampleOrder(), now: Date.now() });
  // Fires the button's output directly, so the test needs no real press and no waiting.
  pending.query(By.directive(HoldButtonComponent)).triggerEventHandler('held');
  expect(orders.asked).toEqual(['refresh', 'refresh']);
  reasons.mockRestore();
  open(RejectOrderComponent, { order: sampleOrder() });
  // The reasons are known again, so this window adds no third request.
  expect(orders.asked).toHaveLength(2);
});

it('takes a long press once the kitchen has begun, also when that was after the window opened', () => {
  const orders = new PlayedOrders();
  orders.show(sampleOrder());
  TestBed.configureTestingModule({ providers: [orders.provider] });
  const fixture = TestBed.createComponent(RejectOrderComponent);
  fixture.componentRef.setInput('order', sampleOrder());
  // Draws the window again before it looks, so each call sees what the store says by then.
  const holds = () => {
    fixture.detectChanges();
    return !!fixture.debugElement.query(By.directive(HoldButtonComponent));
  };
  expect(holds()).toBe(false);
  // Only the store's record changes, while the window keeps its old input. A window that went by
  // its input alone would still show the plain button.
  orders.show(sampleOrder({ status: 1 }));
  expect(holds()).toBe(true);
});
