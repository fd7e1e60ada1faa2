/*
 * Shows one swatch and translated caption for each entry of a fixed list, then a last row, outside
 * the loop, whose caption takes its minutes from the host.
 */
import { ChangeDetectionStrategy, Component, input } from '@angular/core';
import { TranslatePipe } from '../../core/languages/translations';

/** What the colours of the tables mean. */
@Component({
  selector: 'app-floor-legend',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [TranslatePipe],
  template: `
    <ul>
      @for (state of states; track state[0]) {
        <li><span [class]="'swatch ' + state[0]"></span>{{ state[1] | translate }}</li>
      }
      <li>
        <span class="swatch long"></span>
        {{ 'FLOOR_PLAN.LEGEND.LONG_OPEN' | translate: { min: minutes() } }}
      </li>
    </ul>
  `,
  styleUrls: ['../desk-menu/desk-colors.css', './floor-legend.component.css'],
})
export class FloorLegendComponent {
  readonly minutes = input.required<number>();

  /**
   * Swatch class, then caption key. The class also tracks its row, so it must stay unique.
   */
  protected readonly states = [
    ['desk-empty', 'FLOOR_PLAN.LEGEND.EMPTY'],
    ['desk-open', 'FLOOR_PLAN.LEGEND.OPEN'],
    ['desk-bill', 'FLOOR_PLAN.LEGEND.BILL'],
    ['desk-locked', 'FLOOR_PLAN.LEGEND.LOCKED'],
  ] as const;
}
