/*
 * Draws a band's background from its kind, its layout and the current sector. `placeHeroIcons`
 * turns these into a list of icons with places and timings, and the template makes one SVG of
 * each, placed in percent of the band and sized in pixels. Turn, delay and duration go to the
 * stylesheet as style variables. The loyalty kind also gets ribbons and confetti, which come
 * earlier in the template than the icons.
 */
import { ChangeDetectionStrategy, Component, computed, inject, input } from '@angular/core';
import { SectorLoaderService } from '../../core/languages/sector-loader.service';
import { HERO_ICONS, HeroIconName } from './hero-icons';
import { confetti, placeHeroIcons, ribbons } from './hero-pattern';
import { LineIcon } from './line-icons';

/**
 * Line drawings that float behind the text of a band in the primary colour. The band is positioned and lifts its
 * own content to level 1:
 *
 *   <header class="bg-primary text-primary-content relative overflow-hidden">
 *     <app-hero-pattern kind="payment" />
 *     <h1 class="relative z-1">…</h1>
 *   </header>
 */
@Component({
  selector: 'app-hero-pattern',
  changeDetection: ChangeDetectionStrategy.OnPush,
  template: `
    @if (kind() === 'loyalty') {
      <svg class="ribbons" viewBox="0 0 300 140" preserveAspectRatio="none">
        @for (ribbon of ribbons; track ribbon) {
          <path [attr.d]="ribbon" pathLength="1" [style.--delay]="$index * 0.35 + 's'" />
        }
      </svg>
      @for (piece of confetti; track piece) {
        <span
          class="floating confetti"
          [style.left.%]="piece[0]"
          [style.top.%]="piece[1]"
          [style.--turn]="piece[2] + 'deg'"
          [style.--delay]="piece[3] + 's'"
        ></span>
      }
    }
    @for (item of items(); track $index) {
      <svg
        class="floating"
        viewBox="0 0 24 24"
        [style.left.%]="item.left"
        [style.top.%]="item.top"
        [style.width.px]="item.size"
        [style.height.px]="item.size"
        [style.--turn]="item.turn + 'deg'"
        [style.--delay]="item.delay + 's'"
        [style.--duration]="item.duration + 's'"
      >
        <path [attr.d]="icons[item.icon].lines" />
        @if (icons[item.icon].dots; as dots) {
          <path [attr.d]="dots.at" [style.stroke-width]="dots.size" />
        }
      </svg>
    }
  `,
  styleUrl: './hero-pattern.component.css',
  host: { class: 'hero-pattern', 'aria-hidden': 'true', '[class.hp-column]': "layout() === 'column'" },
})
export class HeroPatternComponent {
  private readonly sectors = inject(SectorLoaderService);

  /** The page's kind: "payment", "printing", "order-screen", "integrations", "loyalty" or "business". */
  readonly kind = input('business');
  /**
   * "column" selects the other table of positions and sets the class `hp-column`; any other value
   * counts as a row.
   */
  readonly layout = input('row');

  /**
   * One icon can appear several times in the list, so the template tracks the items by index and
   * not by name.
   */
  protected readonly items = computed(() =>
    placeHeroIcons(this.kind(), this.layout(), this.sectors.currentSector()),
  );
  /**
   * The wider type lets the template ask any icon for `dots`; the table's own inferred type has
   * that field on some entries only.
   */
  protected readonly icons: Record<HeroIconName, LineIcon> = HERO_ICONS;
  protected readonly confetti = confetti;
  protected readonly ribbons = ribbons;
}
