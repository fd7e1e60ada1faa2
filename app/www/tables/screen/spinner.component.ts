import { ChangeDetectionStrategy, Component } from '@angular/core';

/** Turns in the colour of the text around it. */
@Component({
  selector: 'app-spinner',
  changeDetection: ChangeDetectionStrategy.OnPush,
  template: '',
  styles: `
    :host {
      width: 1.5rem;
      height: 1.5rem;
      border: 3px solid color-mix(in oklab, currentColor 30%, transparent);
      border-top-color: currentColor;
      border-radius: 50%;
      animation: spin 0.8s linear infinite;
    }

    @keyframes spin {
      to {
        rotate: 1turn;
      }
    }
  `,
  host: { 'aria-hidden': 'true' },
})
export class SpinnerComponent {}
