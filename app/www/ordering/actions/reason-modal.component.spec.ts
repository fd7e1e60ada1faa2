/*
 * Checks that the reason window shows the reasons it already knows at once, and one more as soon
 * as its own loading has brought it.
 */
import { TestBed } from '@angular/core/testing';
import { expect, it, vi } from 'vitest';
import { newBasketItem } from '../../basket/basket-item';
import { TokenStorageService } from '../../core/session/token-storage.service';
import { serverBed } from '../../core/testing/server-bed';
import { PresetReasons } from '../../discounts/preset-reasons';
import { ReasonModalComponent } from './reason-modal.component';

it('opens with the reasons that are known, and shows those written down since', async () => {
  const bed = await serverBed();
  await TestBed.inject(PresetReasons).load('delete');
  const rest_id = TestBed.inject(TokenStorageService).getRestId();
  // Added after the presets were loaded, so the list held here does not have it yet.
  await bed.ask('/rest/delete_reasons', { rest_id, bahane: 'Soğuk geldi', count: 0 });
  const window = TestBed.createComponent(ReasonModalComponent);
  window.componentRef.setInput('kind', 'delete');
  window.componentRef.setInput('line', newBasketItem({ _id: 'tea', name: 'Çay' }, 1, 'Ece'));
  // Runs `ngOnInit`; the count below is taken before anything is awaited, so it is that of the
  // known reasons.
  window.detectChanges();
  const offered = () => document.querySelectorAll('.reason').length;
  const before = offered();
  expect(before).toBeGreaterThan(0);
  await vi.waitFor(() => expect(offered()).toBe(before + 1));
});
