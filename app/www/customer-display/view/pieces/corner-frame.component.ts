import { ChangeDetectionStrategy, Component } from '@angular/core';

/** A thin frame of which only the corners are drawn. */
@Component({
  selector: 'app-corner-frame',
  changeDetection: ChangeDetectionStrategy.OnPush,
  template: '',
  styles: `
    :host {
      --long: calc(3.4 * var(--u));
      --ink: linear-gradient(var(--a), var(--a)) no-repeat;

      position: absolute;
      inset: calc(1.8 * var(--u));
      background:
        var(--ink) 0 0 / var(--long) 1px,
        var(--ink) 0 0 / 1px var(--long),
        var(--ink) 100% 0 / var(--long) 1px,
        var(--ink) 100% 0 / 1px var(--long),
        var(--ink) 0 100% / var(--long) 1px,
        var(--ink) 0 100% / 1px var(--long),
        var(--ink) 100% 100% / var(--long) 1px,
        var(--ink) 100% 100% / 1px var(--long);
      pointer-events: none;
    }

    :host(.is-animated) {
      animation: draw-corners 1.8s 0.2s var(--ease) backwards;
    }

    @keyframes draw-corners {
      from {
        background-size:
          0 1px,
          1px 0;
      }
    }
  `,
})
export class CornerFrameComponent {}
