import { ChangeDetectionStrategy, Component, computed, input, linkedSignal } from '@angular/core';

/** The house: its logo, or its initial and name. */
@Component({
  selector: 'app-brand',
  changeDetection: ChangeDetectionStrategy.OnPush,
  template: `
    @if (logo(); as address) {
      <img [src]="address" [alt]="name()" (error)="logo.set('')" />
    } @else {
      <span class="mark" aria-hidden="true">{{ initial() }}</span>
      <span class="name">{{ name() }}</span>
    }
  `,
  styleUrl: './brand.component.css',
  host: { '[attr.data-look]': 'look()' },
})
export class BrandComponent {
  readonly look = input.required<string>();
  readonly name = input.required<string>();
  readonly logoUrl = input.required<string>();

  /** A logo that cannot be loaded gives way to the name. */
  protected readonly logo = linkedSignal(() => this.logoUrl());
  protected readonly initial = computed(() => brandInitial(this.name()));
}

export const brandInitial = (name: string): string => [...name.trim()][0]?.toLocaleUpperCase('tr-TR') ?? 'R';
