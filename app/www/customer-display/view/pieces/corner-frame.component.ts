import { ChangeDetectionStrategy, Component } from '@angular/core';

/** A thin frame of which only the corners are drawn. */
@Component({
  selector: 'app-corner-frame',
  changeDetection: ChangeDetectionStrategy.OnPush,
  template: '',
  styles: `
    :host {
      --long: calc(3.4 * var(--u));
      --corner: linear-gradient(#000, #000) no-repeat;

      position: absolute;
      inset: calc(1.8 * var(--u));
      /* Safari draws a border however small a preview makes it, but no picture of that width. */
      border: 1px solid var(--a);
      mask:
        var(--corner) 0 0,
        var(--corner) 100% 0,
        var(--corner) 0 100%,
        var(--corner) 100% 100%;
      mask-size: var(--long) var(--long);
      pointer-events: none;
    }

    :host(.is-animated) {
      animation: draw-corners 1.8s 0.2s var(--ease) backwards;
    }

    @keyframes draw-corners {
      from {
        mask-size: 0 0;
      }
    }
  `,
})
export class CornerFrameComponent {}
