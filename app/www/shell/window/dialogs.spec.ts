/*
 * Opens a small test window through Dialogs and checks, by clicking in the document, what the
 * promise of open settles to. The helper waits until the window stands in the page, then hands
 * back the service with the pending answer; the tests end the window by a button, by closeAll or
 * by taps on the backdrop.
 */
import { ChangeDetectionStrategy, Component, input, output } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { expect, it } from 'vitest';
import { ConfirmService } from './confirm.service';
import { Dialogs } from './dialogs';
import { WindowComponent } from './window.component';

@Component({
  selector: 'app-guests',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [WindowComponent],
  template: `
    <app-window [label]="desk()" (closed)="closed.emit()">
      <input />
      <button class="yes" (click)="closed.emit(); confirmed.emit(guests())">OK</button>
      <button class="no" (click)="closed.emit()">Cancel</button>
    </app-window>
  `,
})
class GuestsComponent {
  readonly desk = input.required<string>();
  readonly guests = input.required<number>();
  readonly confirmed = output<number>();
  readonly closed = output<void>();
}

const find = (selector: string) => document.querySelector<HTMLElement>(`.app-window ${selector}`);

async function ask() {
  const dialogs = TestBed.inject(Dialogs);
  const answer = dialogs.open(GuestsComponent, { desk: 'Masa 4', guests: 3 });
  // The component is drawn at once, but joins the document only when the window's after-render
  // hook pushes it on the stack.
  await expect.poll(() => find('[aria-label="Masa 4"]')).toBeTruthy();
  // The promise travels inside an object: an async function that returned it bare would wait for
  // it, before anybody could click.
  return { dialogs, answer };
}

it.each([
  ['the answer counts, though the window also says that it is closed', '.yes', 3],
  ['a window that is left gives none', '.no', null],
])('%s', async (_, button, expected) => {
  const { answer } = await ask();
  find(button)!.click();
  expect(await answer).toBe(expected);
  await expect.poll(() => find('section')).toBeNull();
});

it('ends every flow that waits for a person when the screen goes', async () => {
  const { dialogs, answer } = await ask();
  const sure = TestBed.inject(ConfirmService).ask({ title: 'Sure?', confirm: 'Yes' });
  dialogs.closeAll();
  expect([await answer, await sure]).toEqual([null, false]);
});

// @ts-expect-error A forgotten input does not compile.
void ((dialogs: Dialogs) => dialogs.open(GuestsComponent, { desk: 'Masa 4' }));

it('a tap beside the window takes away nothing that somebody is typing, only the keyboard', async () => {
  const { answer } = await ask();
  const field = find('input') as HTMLInputElement;
  // The first tap begins while the filled field has the focus, so its click is ignored; by the
  // second the blur has taken the focus, and the click dismisses with null.
  const tapBeside = () => {
    find('.window-backdrop')!.dispatchEvent(new Event('pointerdown'));
    field.blur(); // As browsers do in between.
    find('.window-backdrop')!.click();
  };
  field.focus();
  field.value = 'Kat 3';
  // Setting the value fires no event, and the window takes an event for typing only if it has an
  // inputType.
  field.dispatchEvent(new InputEvent('input', { bubbles: true, inputType: 'insertText' }));
  tapBeside();
  expect(find('section')).toBeTruthy();
  tapBeside();
  expect(await answer).toBeNull();
});
