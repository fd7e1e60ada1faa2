/*
 * Shows a desk as a button with its name, price and state, and passes taps and long presses on to
 * the parent without acting on them. What it shows comes from deskFace, as signals that the
 * template reads. While the desk is opening or closing, a spinner takes the place of the state
 * mark and the button is marked as busy.
 */
import { ChangeDetectionStrategy, Component, input, output } from '@angular/core';
import { AppCurrencyPipe } from '../../core/formats/app-currency.pipe';
import { TranslatePipe } from '../../core/languages/translations';
import { LongPressDirective, Point } from '../../shell/gestures/long-press.directive';
import { deskFace } from '../desk-menu/desk-face';
import { FloorDesk } from './drawn-table';

/** A desk that has no place on the plan. */
@Component({
  selector: 'app-desk-chip',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [AppCurrencyPipe, LongPressDirective, TranslatePipe],
  template: `
    <button
      type="button"
      class="chip"
      [attr.aria-busy]="phase() === 'opening' || phase() === 'closing'"
      (click)="tapped.emit()"
      (appLongPress)="askedForMore.emit($event)"
    >
      @if (phase() === 'opening' || phase() === 'closing') {
        <span class="spinner"></span>
      } @else {
        <span [class]="'state ' + state().look"></span>
      }
      <span class="name">{{ now().name }}</span>
      <span class="figures">{{ price() | appCurrency }}</span>
      <span class="sr-only">{{ state().text && (state().text | translate) }}</span>
    </button>
  `,
  styleUrls: ['../desk-menu/desk-colors.css', './desk-chip.component.css'],
})
export class DeskChipComponent {
  readonly desk = input.required<FloorDesk>();
  readonly tapped = output<void>();
  readonly askedForMore = output<Point>();

  /**
   * Takes the signal and not its value, since a required input cannot be read before the parent
   * has bound it. The fields below read from this one, so it must stay above them.
   */
  private readonly face = deskFace(this.desk);
  protected readonly now = this.face.now;
  protected readonly state = this.face.state;
  protected readonly phase = this.face.phase;
  protected readonly price = this.face.price;
}
