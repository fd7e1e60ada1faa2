import { TestBed } from '@angular/core/testing';
import { By } from '@angular/platform-browser';
import { expect, it, vi } from 'vitest';
import { HoldButtonComponent } from '../../shell/widgets/hold-button.component';
import { PlayedOrders, sampleOrder } from '../testing/sample-orders';
import { RejectOrderComponent } from './reject-order.component';

it('asks the platform once more for the reasons that it has not told yet', () => {
  const orders = new PlayedOrders();
  const reasons = vi.spyOn(orders, 'cancelReasons').mockReturnValue([]);
  TestBed.configureTestingModule({ providers: [orders.provider] });
  const open = () => {
    const fixture = TestBed.createComponent(RejectOrderComponent);
    fixture.componentRef.setInput('order', sampleOrder());
    fixture.detectChanges();
  };
  open();
  reasons.mockRestore();
  open();
  expect(orders.asked).toEqual(['refresh']);
});

it('takes a long press once the kitchen has begun, also when that was after the window opened', () => {
  const orders = new PlayedOrders();
  orders.show(sampleOrder());
  TestBed.configureTestingModule({ providers: [orders.provider] });
  const fixture = TestBed.createComponent(RejectOrderComponent);
  fixture.componentRef.setInput('order', sampleOrder());
  const holds = () => {
    fixture.detectChanges();
    return !!fixture.debugElement.query(By.directive(HoldButtonComponent));
  };
  expect(holds()).toBe(false);
  orders.show(sampleOrder({ status: 1 }));
  expect(holds()).toBe(true);
});
