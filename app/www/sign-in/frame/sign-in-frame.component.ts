import { ChangeDetectionStrategy, Component, input } from '@angular/core';

/**
 * The frame of the owner's screens: a band with a drawing, and the form. What carries `bandTop` or `bandDrawing`
 * goes into the band, what carries `corner` into the screen's own top corner.
 */
@Component({
  selector: 'app-sign-in-frame',
  changeDetection: ChangeDetectionStrategy.OnPush,
  template: `
    <div class="corner"><ng-content select="[corner]" /></div>
    <section class="band on-primary" [class.low]="low()">
      <div class="top"><ng-content select="[bandTop]" /></div>
      <p class="brand">Kavro POS</p>
      <p class="tagline">{{ tagline() }}</p>
      <div class="drawing"><ng-content select="[bandDrawing]" /></div>
    </section>
    <div class="panel">
      <div class="content"><ng-content /></div>
    </div>
  `,
  styleUrls: ['./split.css', './sign-in-frame.component.css'],
})
export class SignInFrameComponent {
  readonly tagline = input('');
  /** Leaves more of a small screen to a long form. */
  readonly low = input(false);
}
