import { ChangeDetectionStrategy, Component, input } from '@angular/core';
import { ThemeVars } from '../custom-theme';

/** A theme at a glance: its primary, secondary, accent and neutral colours. */
@Component({
  selector: 'app-theme-dots',
  changeDetection: ChangeDetectionStrategy.OnPush,
  template: `
    @for (name of names; track name) {
      <i [style.background]="vars()?.['--color-' + name] ?? 'var(--color-' + name + ')'"></i>
    }
  `,
  styles: `
    :host {
      display: grid;
      flex-shrink: 0;
      grid-template-columns: repeat(2, 0.875em);
      gap: 0.1875em;
    }

    i {
      height: 0.875em;
      border-radius: 50%;
      box-shadow: inset 0 0 0 1px rgb(128 128 128 / 0.3);
    }
  `,
  host: { 'aria-hidden': 'true', '[attr.data-theme]': 'builtin()' },
})
export class ThemeDotsComponent {
  readonly vars = input<ThemeVars>();
  /** Takes the colours from the stylesheet instead. */
  readonly builtin = input<string>();

  protected readonly names = ['primary', 'secondary', 'accent', 'neutral'];
}
