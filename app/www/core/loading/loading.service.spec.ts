/*
 * Records what the two loading streams emit while requests are counted up and down. Subscribing
 * also yields the current value, so each list starts with false.
 */
import { expect, it } from 'vitest';
import { LoadingService } from './loading.service';

const watch = (service: LoadingService) => {
  const seen = { normal: [] as boolean[], overlay: [] as boolean[] };
  service.loading$.subscribe((busy) => seen.normal.push(busy));
  service.overlayLoading$.subscribe((busy) => seen.overlay.push(busy));
  return seen;
};

it('is busy once from the first request to the last, each kind for itself', () => {
  const service = new LoadingService();
  const seen = watch(service);
  service.show();
  service.show();
  service.show(true);
  service.hide();
  service.hide();
  expect(seen).toEqual({ normal: [false, true, false], overlay: [false, true] });
});

// Here `hide` finds the count already at zero. Were it to fall to -1, the next `show` would not
// see zero and would emit no true.
it('stays at zero when more requests end than began, as after a reset', () => {
  const service = new LoadingService();
  service.show();
  service.reset();
  service.hide();
  const seen = watch(service);
  service.show();
  expect(seen.normal).toEqual([false, true]);
});
