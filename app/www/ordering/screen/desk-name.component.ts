import { ChangeDetectionStrategy, Component, inject, input } from '@angular/core';
import { TranslatePipe } from '../../core/languages/translations';
import { LineIconComponent } from '../../shell/drawings/line-icon.component';
import { PageBack } from './page-back.service';

/** Which desk is open, and the way back. */
@Component({
  selector: 'app-desk-name',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [LineIconComponent, TranslatePipe],
  template: `
    <button
      type="button"
      [attr.aria-label]="'ORDERS_V2.CREATE_PAGE_HC.BACK_ARIA' | translate"
      (click)="back.pageBack()"
    >
      <app-line-icon name="back" />
    </button>
    <h1>{{ name() }}</h1>
  `,
  styles: `
    :host {
      position: relative;
      display: flex;
      align-items: center;
      min-width: 0;
      height: 3.5rem;
      padding-inline: 0.25rem 1.25rem;
      border-radius: var(--radius-field);
    }

    button {
      display: grid;
      flex-shrink: 0;
      place-items: center;
      width: 2.75rem;
      height: 100%;
      border-radius: inherit;

      /* The name takes the tap too. */
      &::after {
        content: '';
        position: absolute;
        inset: 0;
        border-radius: inherit;
      }

      &:active::after {
        background: color-mix(in oklab, var(--color-base-content) 9%, transparent);
      }
    }

    h1 {
      overflow: hidden;
      font-size: 1.25rem;
      font-weight: 600;
      text-overflow: ellipsis;
      white-space: nowrap;
    }
  `,
})
export class DeskNameComponent {
  protected readonly back = inject(PageBack);
  readonly name = input.required<string>();
}
