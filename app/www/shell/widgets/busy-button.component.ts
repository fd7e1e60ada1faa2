import { ChangeDetectionStrategy, Component, input } from '@angular/core';

/**
 * A main action that turns a ring in place of its text while it works, and takes no tap meanwhile. It is not
 * disabled then: that would cost a keyboard its place.
 */
@Component({
  selector: 'app-busy-button',
  changeDetection: ChangeDetectionStrategy.OnPush,
  template: `
    <button
      class="btn btn-large w-full"
      [class]="look()"
      [type]="type()"
      [disabled]="disabled()"
      [attr.aria-disabled]="busy()"
      (click)="refuseWhileBusy($event)"
    >
      <span class="text"><ng-content /></span>
      @if (busy()) {
        <span class="spinner"></span>
      }
    </button>
  `,
  styles: `
    :host {
      display: block;
    }

    .btn {
      position: relative;
    }

    .text {
      display: inherit;
      align-items: inherit;
      gap: inherit;
    }

    .btn[aria-disabled='true'] {
      pointer-events: none;

      .text {
        visibility: hidden;
      }
    }

    .spinner {
      position: absolute;
      inset: 0;
      margin: auto;
    }
  `,
})
export class BusyButtonComponent {
  readonly busy = input(false);
  readonly disabled = input(false);
  readonly type = input<'submit' | 'button'>('submit');
  readonly look = input<'btn-primary' | 'btn-neutral' | 'btn-tint' | ''>('btn-primary');

  /** Enter in a field of the form comes as a click too. */
  protected refuseWhileBusy(click: Event): void {
    if (!this.busy()) return;
    click.preventDefault();
    click.stopPropagation();
  }
}
