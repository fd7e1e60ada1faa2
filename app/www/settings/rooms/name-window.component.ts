/*
 * Shows a form with a single name field and hands the trimmed text to the `save` function it was
 * given. The window knows nothing of rooms or desks: texts, starting value and saving all come
 * from its parent. It emits `closed` when `save` answers true or the person cancels, and the
 * parent then has to take it away.
 */
import { ChangeDetectionStrategy, Component, inject, input, output, signal } from '@angular/core';
import { TranslatePipe } from '../../core/languages/translations';
import { LayoutService } from '../../shell/layout/layout.service';
import { BusyButtonComponent } from '../../shell/widgets/busy-button.component';
import { CloseButtonComponent } from '../../shell/widgets/close-button.component';
import { WindowHeaderComponent } from '../../shell/widgets/window-header.component';
import { WindowComponent } from '../../shell/window/window.component';

/** Asks for the name of a room or a desk, and stays until it is saved. */
@Component({
  selector: 'app-name-window',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [BusyButtonComponent, CloseButtonComponent, TranslatePipe, WindowComponent, WindowHeaderComponent],
  template: `
    <app-window width="28rem" [label]="title()" [persistent]="isSaving()" (closed)="closed.emit()">
      <app-window-header [title]="title()" [sheet]="layout.isSheet()" [centered]="layout.isSheet()">
        <app-close-button end [disabled]="isSaving()" (closed)="closed.emit()" />
      </app-window-header>
      <form class="flex flex-col gap-5 p-4" novalidate (submit)="submit($event, field.value.trim())">
        <label class="field">
          <span class="field-label">{{ label() }}</span>
          <input
            #field
            class="input min-h-14"
            data-autofocus
            autocomplete="off"
            [placeholder]="placeholder()"
            [value]="value()"
          />
        </label>
        <div class="grid grid-cols-2 gap-2">
          <button type="button" class="btn btn-large" [disabled]="isSaving()" (click)="closed.emit()">
            {{ 'COMMON.CANCEL' | translate }}
          </button>
          <app-busy-button [busy]="isSaving()">{{ 'COMMON.SAVE' | translate }}</app-busy-button>
        </div>
      </form>
    </app-window>
  `,
})
export class NameWindowComponent {
  protected readonly layout = inject(LayoutService);

  readonly title = input.required<string>();
  readonly label = input.required<string>();
  readonly placeholder = input.required<string>();
  /**
   * Empty for a new one. It is also what `submit` compares with, to see whether anything was
   * changed.
   */
  readonly value = input('');
  /** Gets the trimmed name, and says whether the window has done its work. */
  readonly save = input.required<(name: string) => Promise<boolean>>();
  readonly closed = output<void>();

  /**
   * While true, the window is persistent and its close and cancel buttons are disabled, so it
   * isn't left in the middle of a request.
   */
  protected readonly isSaving = signal(false);

  protected async submit(event: Event, name: string): Promise<void> {
    // Keeps the browser from sending the form itself and loading the page anew.
    event.preventDefault();
    this.isSaving.set(true);
    // An unchanged name needs no request: with "A 1" given, typing " A 1 " arrives trimmed and
    // simply closes. An empty name goes to `save` even when the starting value is empty too, so
    // that `save` can refuse it.
    const isDone = (!!name && name === this.value()) || (await this.save()(name));
    this.isSaving.set(false);
    // After false the window stays open with the typed name, ready for another try.
    if (isDone) this.closed.emit();
  }
}
