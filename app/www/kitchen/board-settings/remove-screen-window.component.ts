/*
 * Asks for confirmation and runs the removal itself: the parent hands the work over as a function,
 * and this window waits for it. A press on the confirm button sets `isBusy`, which locks both
 * buttons and makes the window persistent, and then calls the function. Success emits `closed`,
 * while a failure is explained and leaves the window open for another try. The parent has to take
 * the window away when `closed` arrives, since nothing here hides it.
 */
import { ChangeDetectionStrategy, Component, inject, input, output, signal } from '@angular/core';
import { TranslatePipe } from '../../core/languages/translations';
import { FailureToasts } from '../../core/requests/failure-toasts';
import { LineIconComponent } from '../../shell/drawings/line-icon.component';
import { WindowComponent } from '../../shell/window/window.component';

/** Asks before a screen is removed, and stays until it is. */
@Component({
  selector: 'app-remove-screen-window',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [LineIconComponent, TranslatePipe, WindowComponent],
  template: `
    @let title = 'SETTINGS.ORDER_SCREEN.REMOVE_TITLE' | translate: { name: name() };
    <app-window width="27.5rem" [label]="title" [persistent]="isBusy()" (closed)="closed.emit()">
      <div class="flex flex-col gap-4 p-6">
        <span class="bg-error-tint text-error grid size-14 place-items-center rounded-full">
          <app-line-icon name="desktop" />
        </span>
        <h2 class="text-xl leading-tight font-bold text-balance wrap-anywhere">{{ title }}</h2>
        <p class="flex gap-3">
          <app-line-icon name="power" class="text-muted" />
          {{ 'SETTINGS.ORDER_SCREEN.REMOVE_P1' | translate }}
        </p>
        <p class="flex gap-3">
          <app-line-icon name="plus" class="text-muted" />
          {{ 'SETTINGS.ORDER_SCREEN.REMOVE_P2' | translate }}
        </p>
        <div class="mt-2 grid grid-cols-2 gap-2">
          <button type="button" class="btn btn-large" [disabled]="isBusy()" (click)="closed.emit()">
            {{ 'COMMON.CANCEL' | translate }}
          </button>
          <button type="button" class="btn btn-large btn-danger" [disabled]="isBusy()" (click)="confirm()">
            @if (isBusy()) {
              <span class="spinner"></span>
            }
            {{ 'SETTINGS.ORDER_SCREEN.REMOVE_CONFIRM' | translate }}
          </button>
        </div>
      </div>
    </app-window>
  `,
})
export class RemoveScreenWindowComponent {
  private readonly failures = inject(FailureToasts);

  readonly name = input.required<string>();
  /**
   * An input that holds a function, hence the two calls in `confirm`: one reads the signal, one
   * starts the work. Its promise must reject on failure, or the window closes as if the screen
   * were gone.
   */
  readonly remove = input.required<() => Promise<void>>();
  readonly closed = output<void>();

  protected readonly isBusy = signal(false);

  protected async confirm(): Promise<void> {
    this.isBusy.set(true);
    try {
      await this.remove()();
      this.closed.emit();
    } catch (failure) {
      this.failures.explain('SETTINGS.ORDER_SCREEN.REMOVE_FAILED', failure);
    }
    // Unlocks the buttons after a failure, so the person can retry or cancel.
    this.isBusy.set(false);
  }
}
