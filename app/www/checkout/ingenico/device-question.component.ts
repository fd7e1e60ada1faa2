import { ChangeDetectionStrategy, Component, booleanAttribute, input, output } from '@angular/core';
import { TranslatePipe } from '../../core/languages/translations';
import { CloseButtonComponent } from '../../shell/widgets/close-button.component';
import { WindowComponent } from '../../shell/window/window.component';

/** Says or asks something about a payment device. Only a tap answers it, and nothing beside the window closes it. */
@Component({
  selector: 'app-device-question',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [CloseButtonComponent, TranslatePipe, WindowComponent],
  template: `
    <app-window width="32rem" persistent [label]="title()" (closed)="closed.emit()">
      <header>
        <h2>{{ title() }}</h2>
        @if (mayWait()) {
          <app-close-button (closed)="closed.emit()" />
        }
      </header>
      <p class="text">{{ text() }}</p>
      <footer>
        @if (no(); as no) {
          <button type="button" class="btn btn-large" (click)="answer($event, false)">
            {{ no | translate }}
          </button>
        }
        <button
          type="button"
          class="btn btn-large"
          [class]="danger() ? 'btn-danger' : 'btn-primary'"
          (click)="answer($event, true)"
        >
          {{ yes() | translate }}
        </button>
      </footer>
    </app-window>
  `,
  styles: `
    header {
      display: flex;
      align-items: start;
      justify-content: space-between;
      gap: 0.5rem;
      padding: 1rem 0.75rem 0 1.5rem;
    }

    h2 {
      padding-block: 0.5rem;
      font-size: 1.25rem;
      font-weight: 700;
      line-height: 1.3;
    }

    .text {
      padding: 0.25rem 1.5rem 0;
      overflow-y: auto;
      font-size: 1.0625rem;
      white-space: pre-line;
    }

    footer {
      display: flex;
      flex-wrap: wrap;
      gap: 1rem;
      padding: 1.5rem;

      > .btn {
        flex: 1 1 12rem;
      }
    }
  `,
})
export class DeviceQuestionComponent {
  readonly title = input.required<string>();
  readonly text = input.required<string>();
  /** Keys; without a no it only says something. */
  readonly yes = input.required<string>();
  readonly no = input.required<string>();
  /** It can be answered later. */
  readonly mayWait = input.required({ transform: booleanAttribute });
  /** Going ahead can't be undone. */
  readonly danger = input.required({ transform: booleanAttribute });
  readonly confirmed = output<boolean>();
  readonly closed = output<void>();

  /** The second click of a double tap belongs to the first, which has raised this question. */
  protected answer({ detail }: MouseEvent, isYes: boolean): void {
    if (detail < 2) this.confirmed.emit(isYes);
  }
}
