/*
 * Draws a button with an icon and a translated text and passes its click on as an output. It does
 * not navigate itself, so the screen around it decides where back leads. Being of type "button",
 * it submits no form.
 */
import { ChangeDetectionStrategy, Component, output } from '@angular/core';
import { TranslatePipe } from '../../core/languages/translations';
import { LineIconComponent } from '../../shell/drawings/line-icon.component';

/** The way back, in the band's top corner. */
@Component({
  selector: 'app-back-button',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [LineIconComponent, TranslatePipe],
  template: `
    <button type="button" class="btn btn-quiet text-inherit" (click)="back.emit()">
      <app-line-icon class="-ml-1 size-5" name="back" />
      {{ 'COMMON.BACK' | translate }}
    </button>
  `,
})
export class BackButtonComponent {
  readonly back = output<void>();
}
