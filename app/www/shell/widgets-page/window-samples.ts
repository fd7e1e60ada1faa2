/*
 * Opens windows in the two ways the app has. Long, corner and form windows stand in the template
 * and depend on one signal that holds a name, so no two of them are open together, and each
 * empties the signal when it reports that it was closed. The question and the choice are opened
 * through services instead, and the choice brings its answer back as a promise.
 */
import { ChangeDetectionStrategy, Component, inject, input, output, signal } from '@angular/core';
import { TranslatePipe } from '../../core/languages/translations';
import { FormWindowComponent } from '../settings/form-window.component';
import { ConfirmService } from '../window/confirm.service';
import { Dialogs } from '../window/dialogs';
import { WindowComponent } from '../window/window.component';

/**
 * The content of the window that answers. It neither closes itself nor keeps the number: it only
 * reports through its two outputs, and whoever opened it acts on them.
 */
@Component({
  selector: 'app-choice-sample',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [WindowComponent],
  template: `
    <app-window width="20rem" [label]="question()" (closed)="closed.emit()">
      <div class="flex flex-col gap-2 p-6">
        <h2 class="text-xl font-bold">{{ question() }}</h2>
        @for (number of [1, 2, 3]; track number) {
          <button type="button" class="btn btn-large" (click)="confirmed.emit(number)">{{ number }}</button>
        }
      </div>
    </app-window>
  `,
})
class ChoiceSample {
  /**
   * Handed over by name in the call to open. Being required, it throws if it is read before it has
   * a value.
   */
  readonly question = input.required<string>();
  readonly confirmed = output<number>();
  readonly closed = output<void>();
}

@Component({
  selector: 'app-window-samples',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [FormWindowComponent, TranslatePipe, WindowComponent],
  template: `
    <div class="flex flex-wrap gap-2">
      <button type="button" class="btn" (click)="shown.set('long')">A long window</button>
      <button type="button" class="btn" (click)="shown.set('corner')">A corner panel</button>
      <button type="button" class="btn" (click)="shown.set('form')">A form</button>
      <button type="button" class="btn" (click)="ask()">A dangerous question</button>
      <button type="button" class="btn" (click)="choose()">A window that answers: {{ chosen() }}</button>
    </div>
    @if (shown() === 'long') {
      <app-window label="A long window" (closed)="shown.set('')">
        <div class="flex flex-col gap-4 p-6">
          <h2 class="text-xl font-bold">A long window</h2>
          @for (number of fields; track number) {
            <label class="field">
              <span class="field-label">{{ 'CUSTOMERS.ADD_MODAL.NOTE' | translate }} {{ number }}</span>
              <input class="input" />
            </label>
          }
          <button type="button" class="btn btn-primary btn-large" (click)="shown.set('above')">
            {{ 'COMMON.SAVE' | translate }}
          </button>
        </div>
      </app-window>
    }
    @if (shown() === 'form') {
      <app-form-window title="A form" note="It takes a second." [save]="save" (closed)="shown.set('')">
        <input class="input" aria-label="Field" />
      </app-form-window>
    }
    @if (shown() === 'corner') {
      <app-window corner width="20rem" label="A corner panel" (closed)="shown.set('')">
        <p class="p-6">A corner panel</p>
      </app-window>
    }
  `,
})
export class WindowSamples {
  private readonly confirm = inject(ConfirmService);
  private readonly dialogs = inject(Dialogs);
  /**
   * Holds the name of the open window, or an empty string for none.
   */
  protected readonly shown = signal('');
  /**
   * Null until a first answer, which the button's text shows as nothing.
   */
  protected readonly chosen = signal<number | null>(null);
  /**
   * The numbers 1 to 12, enough fields to make the window long.
   */
  protected readonly fields = Array.from({ length: 12 }, (_, index) => index + 1);

  /**
   * Takes a second and then answers true, so the form's waiting state can be seen. The last
   * argument of setTimeout is what done receives.
   */
  protected readonly save = () => new Promise<boolean>((done) => setTimeout(done, 1000, true));

  /**
   * The answer is dropped on purpose with void, so nothing is deleted whichever button is chosen.
   */
  protected ask(): void {
    void this.confirm.ask({
      title: 'Masa 12 silinsin mi?',
      text: 'Masanın geçmişi raporlarda kalır.',
      confirm: 'Sil',
      danger: true,
    });
  }

  protected async choose(): Promise<void> {
    // Waits for as long as the window is open, and only then replaces the earlier answer.
    this.chosen.set(await this.dialogs.open(ChoiceSample, { question: 'How many?' }));
  }
}
