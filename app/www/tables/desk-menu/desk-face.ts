import { Signal, computed, inject } from '@angular/core';
import { DeskStatus } from '../../checks/desk';
import { DeskActionsService } from '../desks/desk-actions.service';
import { withKnownOrder } from '../desks/known-order';
import { PLATFORM_DESKS } from '../desks/platform-desks';
import { LiveDesk } from '../saloons/live-desks';
import { DeskClosingService } from './desk-closing.service';
import { deskState } from './desk-states';

/** What a desk says of itself, wherever it is drawn. It follows this one desk alone. */
export function deskFace(desk: Signal<Pick<LiveDesk, '_id' | 'now'>>) {
  const actions = inject(DeskActionsService);
  const closings = inject(DeskClosingService);
  const platforms = inject(PLATFORM_DESKS);
  const deskId = computed(() => desk()._id);
  const now = computed(() => desk().now());
  return {
    deskId,
    now,
    /** While this till opens the desk, it looks as it did before: held is what the others see. */
    state: computed(() => {
      const opening = actions.opening();
      return deskState(opening?.id === deskId() ? opening.status : now().status);
    }),
    /** What is being done with it from here. */
    phase: computed(() =>
      actions.openingSlowly() === deskId() ? ('opening' as const) : closings.phaseOf(deskId()),
    ),
    /** A desk that another till has just opened has no check yet. */
    price: computed(() => {
      const { status, adisyon } = withKnownOrder(now(), platforms);
      if (status === DeskStatus.free) return null;
      const hasCheck = status !== DeskStatus.held || adisyon.items.length > 0 || adisyon.remaining_total > 0;
      return hasCheck ? adisyon.remaining_total : null;
    }),
  };
}
