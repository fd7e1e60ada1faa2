/*
 * Puts the theme's colours on the things a till shows: desk tiles, plain colour swatches and a
 * basket with its total. All the data is fixed, and the colours come from classes and CSS
 * variables, so a change of theme repaints everything without any work here. The button under the
 * total opens the theme studio through its service.
 */
import { ChangeDetectionStrategy, Component, inject } from '@angular/core';
import { TranslatePipe } from '../../core/languages/translations';
import { ThemeStudioService } from '../themes/studio/theme-studio.service';

/** What a theme is judged by: desks in every state, a basket and a total. */
@Component({
  selector: 'app-theme-samples',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [TranslatePipe],
  template: `
    <div class="grid items-start gap-6 till:grid-cols-[1fr_22rem]">
      <div class="grid grid-cols-2 gap-4 tablet:grid-cols-4">
        @for (desk of desks; track desk.name) {
          <div class="rounded-box flex h-32 flex-col justify-between p-4 {{ desk.look }}">
            <b class="text-lg font-semibold">{{ desk.name }}</b>
            <span class="figures text-xl font-bold">{{ desk.total }}</span>
          </div>
        }
        @for (color of colors; track color) {
          <span
            class="rounded-field grid h-11 place-items-center text-sm font-semibold"
            [style.background]="'var(--color-' + color + ')'"
            [style.color]="'var(--color-' + color + '-content)'"
            >{{ color }}</span
          >
        }
      </div>
      <div class="card overflow-hidden">
        @for (line of lines; track line.name) {
          <div
            class="border-line flex items-start gap-3 border-b p-3"
            [class.bg-primary-tint]="line.tag.includes('primary')"
          >
            <span class="bg-base-300 grid size-8 place-items-center rounded-lg font-bold">{{
              line.count
            }}</span>
            <span class="grid flex-1 justify-items-start gap-1 font-semibold">
              {{ line.name }}
              <span class="tag {{ line.tag }}">{{ line.state }}</span>
            </span>
            <span class="figures font-semibold">{{ line.total }}</span>
          </div>
        }
        <div class="grid gap-3 p-3">
          <p class="figures text-right text-4xl font-bold">₺1.300,00</p>
          <button type="button" class="btn btn-neutral btn-large" (click)="studio.open()">
            {{ 'THEME_EDITOR.TITLE' | translate }}
          </button>
        </div>
      </div>
    </div>
  `,
})
export class ThemeSamples {
  /**
   * Protected rather than private because the template calls it.
   */
  protected readonly studio = inject(ThemeStudioService);

  /**
   * Each look is a complete set of classes for one desk state. The class names are written out
   * whole because Tailwind only generates those it finds in the source; names put together from
   * parts would have no styles. Names must be unique, as the loop tracks by them. Masa 2 is the
   * empty desk and so has no total.
   */
  protected readonly desks = [
    { name: 'Masa 1', total: '₺840,00', look: 'bg-desk-open text-desk-open-content' },
    { name: 'Masa 2', total: '', look: 'border border-line bg-desk-empty text-desk-empty-content' },
    { name: 'Masa 3', total: '₺2.140,00', look: 'bg-desk-bill text-desk-bill-content' },
    {
      name: 'Masa 4',
      total: '₺615,00',
      look: 'border-2 border-lock bg-desk-locked text-desk-locked-content',
    },
  ];
  /**
   * Each name is set into two variables: lock becomes --color-lock for the background and
   * --color-lock-content for the text. A name added here needs both in every theme, or its swatch
   * loses a colour.
   */
  protected readonly colors = [
    'info',
    'success',
    'warning',
    'error',
    'secondary',
    'accent',
    'lock',
    'online',
  ];
  /**
   * The totals add up to the figure written in the template: 840 + 240 + 220 = 1300, so change
   * both together. A tag containing "primary" also tints its whole row, which here happens to the
   * first line only. The last line has an empty tag and shows its state without a colour.
   */
  protected readonly lines = [
    {
      count: 2,
      name: 'Adana Kebap',
      total: '₺840,00',
      state: 'Yeni',
      tag: 'bg-primary text-primary-content',
    },
    {
      count: 2,
      name: 'Mercimek Çorbası',
      total: '₺240,00',
      state: 'Marş',
      tag: 'bg-warning text-warning-content',
    },
    { count: 1, name: 'Künefe', total: '₺220,00', state: 'Önden', tag: '' },
  ];
}
