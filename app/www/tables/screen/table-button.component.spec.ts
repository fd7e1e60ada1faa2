/*
 * Renders the real tile with faked services and checks that counted guests reach the opening of a
 * desk, that the amount is shown, and that a desk being paid ignores taps. The fake handleTap runs
 * its callback at once, so a test sees directly what the tile does when it is asked for the
 * covers.
 */
import { signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { expect, it, vi } from 'vitest';
import { DeskStatus, readDesk } from '../../checks/desk';
import { DeskClosingService } from '../desk-menu/desk-closing.service';
import { DeskActionsService } from '../desks/desk-actions.service';
import { TableButtonComponent } from './table-button.component';

/** The tile of a desk, with services that ask for the covers at every tap. */
async function drawn(desk: object, phase: string | null = null) {
  const actions = {
    opening: signal(null),
    openingSlowly: signal(''),
    kuverDetayli: () => false,
    handleTap: vi.fn((_: unknown, askCovers: () => void) => askCovers()),
    open: vi.fn(),
  };
  TestBed.configureTestingModule({
    providers: [
      { provide: DeskActionsService, useValue: actions },
      { provide: DeskClosingService, useValue: { phaseOf: () => phase } },
    ],
  });
  const tile = TestBed.createComponent(TableButtonComponent);
  const read = () => readDesk({ _id: 'd', name: 'Bahçe 4', ...desk });
  const now = signal(read());
  // The tile gets this object once. Later readings go into its `now` signal, so the input itself
  // stays the same.
  tile.componentRef.setInput('desk', { _id: 'd', now });
  await tile.whenStable();

  async function tap(button: string): Promise<void> {
    document.querySelector<HTMLElement>(button)!.click();
    await tile.whenStable();
  }
  async function readAgain(): Promise<void> {
    now.set(read());
    await tile.whenStable();
  }
  return { actions, tap, readAgain, text: () => tile.nativeElement.textContent };
}

it('opens a free desk with the guests that were counted', async () => {
  const { actions, tap, readAgain } = await drawn({ status: DeskStatus.free });
  await tap('.tile');
  const [more, ok] = ['.app-window app-stepper button:last-child', '.app-window .btn-primary'];
  // Three taps count three guests. The reading that follows brings the same desk id, so the window
  // has to stay open and keep its 3.
  for (const button of [more, more, more]) await tap(button);
  // A colleague has had a look at the same desk.
  await readAgain();
  // Confirming goes through handleTap a second time, and its callback is what calls open.
  await tap(ok);
  expect(actions.open).toHaveBeenCalledWith(
    expect.objectContaining({ _id: 'd' }),
    expect.objectContaining({ kuver: 3 }),
  );
});

it.each([
  ['with an order', DeskStatus.ordered, [{ price: 120, count: 2 }], '₺240'],
  ['held by a colleague who adds to the order', DeskStatus.held, [{ price: 120, count: 2 }], '₺240'],
  ['just opened by a colleague: none yet', DeskStatus.held, [], undefined],
])('shows the amount of a desk, %s', async (_, status, items, amount) => {
  const { text } = await drawn({ status, adisyon: { items } });
  // Two items at 120 make 240. A desk without items shows no amount, so the pattern finds nothing
  // and gives undefined.
  expect(/₺\d+/.exec(text())?.[0]).toBe(amount);
});

it('leaves a desk alone that is being paid', async () => {
  const { actions, tap } = await drawn({ status: DeskStatus.ordered }, 'closing');
  await tap('.tile');
  expect(actions.handleTap).not.toHaveBeenCalled();
});
