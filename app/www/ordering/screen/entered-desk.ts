import { DestroyRef, effect, inject } from '@angular/core';
import { Desk } from '../../checks/desk';
import { AdisyonNumbers } from '../../core/events/desk-event';
import { EventsApiService } from '../../core/events/events-api.service';
import { whenIdle } from '../../core/loading/when-idle';
import { TableService } from '../../tables/desks/table.service';

/** Records who had which desk open, as long as the screen that calls it lives. */
export function trackEnteredDesk(): void {
  const tables = inject(TableService);
  const events = inject(EventsApiService);
  let entered: { desk: Desk; user: string; numbers: AdisyonNumbers } | null = null;

  const track = (action: string) => {
    if (!entered) return;
    const { desk, user, numbers } = entered;
    const data = { desk_id: desk._id, desk_name: desk.name || null };
    // Nobody waits for it, and the next screen is just being drawn.
    whenIdle(() => events.track(action, { deskId: desk._id, ...numbers, user, data }));
  };

  const follow = (desk: Desk | null) => {
    if (desk?._id !== entered?.desk._id) {
      track('desk.leave');
      // The till may be locked before the desk is left: then nobody is at it any more.
      entered = desk && { desk, user: events.resolveUserName(), numbers: events.resolveAdisyonNumbers(desk) };
      track('desk.enter');
    }
    // The first order gives the check its number, and closing it takes the number away.
    if (desk && entered && !Object.keys(entered.numbers).length)
      entered.numbers = events.resolveAdisyonNumbers(desk);
  };

  effect(() => follow(tables.selectedTable()));
  inject(DestroyRef).onDestroy(() => {
    // Whoever goes right after the first order may be faster than the next frame.
    const desk = tables.getSelectedTable();
    if (desk?._id === entered?.desk._id) follow(desk);
    follow(null);
  });
}
