/*
 * Draws the name of a desk beside a back arrow and makes both one target for taps. The name comes
 * from the parent and a click goes on to the injected PageBack, so nothing is kept here. The
 * button's ::after covers the whole host, which has to stay position: relative for that: otherwise
 * the cover would stretch over some outer box and take taps meant for others.
 */
import { ChangeDetectionStrategy, Component, inject, input } from '@angular/core';
import { TranslatePipe } from '../../core/languages/translations';
import { LineIconComponent } from '../../shell/drawings/line-icon.component';
import { PageBack } from './page-back';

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
      flex-shrink: 1;
      min-width: 6rem;
      max-width: 45%;
      height: 3.5rem;
      padding-inline: 0.25rem 1rem;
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

    /* Two lines: what tells one table from the next often stands at the end of its name. */
    h1 {
      display: -webkit-box;
      overflow: hidden;
      -webkit-box-orient: vertical;
      -webkit-line-clamp: 2;
      font-size: 1.125rem;
      font-weight: 600;
      line-height: 1.2;
      overflow-wrap: anywhere;
    }

    @media (width >= 64rem) {
      h1 {
        font-size: 1.25rem;
      }
    }
  `,
})
export class DeskNameComponent {
  protected readonly back = inject(PageBack);
  /**
   * A parent template that leaves it out does not compile, so the heading needs no fallback. A
   * long name is cut after two lines.
   */
  readonly name = input.required<string>();
}
