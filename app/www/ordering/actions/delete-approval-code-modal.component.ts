/*
 * Shows the reference of an approval and takes the code that belongs to it. What is typed goes
 * into a signal, which both enables the button and is handed out, trimmed, when the form is
 * submitted. The window neither checks the code with a server nor closes itself: it only emits,
 * and whoever opened it acts on that.
 */
import { ChangeDetectionStrategy, Component, input, output, signal } from '@angular/core';
import { TranslatePipe } from '../../core/languages/translations';
import { CloseButtonComponent } from '../../shell/widgets/close-button.component';
import { WindowHeaderComponent } from '../../shell/widgets/window-header.component';
import { WindowComponent } from '../../shell/window/window.component';

/** Asks for the code that somebody else's phone has received. */
@Component({
  selector: 'app-delete-approval-code-modal',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [CloseButtonComponent, TranslatePipe, WindowComponent, WindowHeaderComponent],
  template: `
    <app-window
      width="26rem"
      [label]="'ORDERS_V2.DELETE_APPROVAL_CODE_MODAL.TITLE' | translate"
      (closed)="closed.emit()"
    >
      <app-window-header
        [title]="'ORDERS_V2.DELETE_APPROVAL_CODE_MODAL.TITLE' | translate"
        [centered]="false"
        [divider]="false"
      >
        <app-close-button end (closed)="closed.emit()" />
      </app-window-header>
      <form class="flex flex-col gap-4 px-4 pb-4" (submit)="submit($event)">
        <label class="field">
          <span class="field-label">{{ 'ORDERS_V2.DELETE_APPROVAL_CODE_MODAL.CODE_LABEL' | translate }}</span>
          <input
            #field
            class="input"
            data-autofocus
            inputmode="numeric"
            autocomplete="one-time-code"
            [placeholder]="'ORDERS_V2.DELETE_APPROVAL_CODE_MODAL.CODE_PLACEHOLDER' | translate"
            [value]="code()"
            (input)="code.set(field.value)"
          />
        </label>
        <p class="text-muted">
          {{ 'ORDERS_V2.DELETE_APPROVAL_CODE_MODAL.DESC' | translate }}
          {{ 'ORDERS_V2.DELETE_APPROVAL_CODE_MODAL.REFERENCE' | translate }}{{ 'COMMON.COLON' | translate }}
          {{ reference() }}
        </p>
        <div class="grid grid-cols-2 gap-2">
          <button type="button" class="btn btn-large" (click)="closed.emit()">
            {{ 'COMMON.CANCEL' | translate }}
          </button>
          <button class="btn btn-primary btn-large" [disabled]="!code().trim()">
            {{ 'ORDERS_V2.DELETE_APPROVAL_CODE_MODAL.SUBMIT' | translate }}
          </button>
        </div>
      </form>
    </app-window>
  `,
})
export class DeleteApprovalCodeModalComponent {
  /**
   * Shown under the field, so that people can match the code to the request it was sent for.
   */
  readonly reference = input.required<string>();
  readonly confirmed = output<string>();
  /**
   * Carries no value; the cross, the cancel button and the window itself all end here.
   */
  readonly closed = output<void>();

  protected readonly code = signal('');

  protected submit(event: Event): void {
    // Without this the browser would send the form itself and load the page anew.
    event.preventDefault();
    // The button is disabled for a blank code, and the same condition here covers a submit that
    // comes without it. Outer spaces go: ' 1234 ' is emitted as '1234'.
    if (this.code().trim()) this.confirmed.emit(this.code().trim());
  }
}
