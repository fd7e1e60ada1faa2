/*
 * Shows the drawings in their variants, most of them by looping over the lists of the class. The
 * scenes and the platform art are drawn twice, once on the plain ground and once on the primary
 * colour, because they have to be readable on both. Drawings that depend on a number or a state
 * get fixed ones, such as a ratio of 0.125 or 0.7 remaining, so the page looks the same each time.
 */
import { ChangeDetectionStrategy, Component } from '@angular/core';
import { AuthDrawingComponent } from '../drawings/auth-drawing.component';
import { HeroPatternComponent } from '../drawings/hero-pattern.component';
import { LineIconComponent } from '../drawings/line-icon.component';
import { LineIconName, lineIcons } from '../drawings/line-icons';
import { PlatformArtComponent } from '../drawings/platform-art.component';
import { PlatformLogoComponent } from '../drawings/platform-logo.component';
import { StateDrawingComponent } from '../drawings/state-drawing.component';
import { SummaryArtComponent } from '../drawings/summary-art.component';

/** Every drawing of the shell, for the page of the shared widgets. */
@Component({
  selector: 'app-drawing-samples',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [
    AuthDrawingComponent,
    HeroPatternComponent,
    LineIconComponent,
    PlatformArtComponent,
    PlatformLogoComponent,
    StateDrawingComponent,
    SummaryArtComponent,
  ],
  template: `
    <div class="grid gap-6">
      <div class="card flex flex-wrap gap-4 p-4">
        @for (name of icons; track name) {
          <span class="text-muted grid w-20 justify-items-center gap-1 text-xs">
            <app-line-icon class="text-base-content" [name]="name" />{{ name }}
          </span>
        }
      </div>
      <div class="text-primary flex flex-wrap gap-4" [style]="emphasis">
        @for (name of filled; track name) {
          <app-line-icon class="size-12" [name]="name" />
        }
      </div>
      @for (ground of ['', 'bg-primary text-primary-content on-primary']; track ground) {
        <div class="rounded-box grid gap-8 p-8 tablet:grid-cols-3" [class]="ground">
          @for (kind of scenes; track kind) {
            <app-auth-drawing [kind]="kind" />
          }
        </div>
        <div class="rounded-box grid grid-cols-2 items-center gap-8 p-8 tablet:grid-cols-4" [class]="ground">
          @for (kind of platformArt; track kind) {
            <app-platform-art [kind]="kind" />
          }
        </div>
      }
      <div class="flex flex-wrap gap-4">
        @for (logo of logos; track logo.color) {
          <app-platform-logo [name]="logo.name" [color]="logo.color" />
          <app-platform-logo [name]="logo.name" [color]="logo.color" [left]="0.4" />
        }
      </div>
      @for (subject of subjects; track subject) {
        <div class="flex flex-wrap gap-8">
          @for (state of states; track state) {
            <app-state-drawing [subject]="subject" [state]="state" [remaining]="0.7" />
          }
        </div>
      }
      <div class="bg-primary rounded-box flex flex-wrap items-center gap-8 p-8">
        <app-summary-art class="size-50" [ratio]="0.125" caption="discount" />
        @for (arrived of [false, true]; track arrived) {
          <app-summary-art class="w-60" kind="route" [arrived]="arrived" />
          <app-summary-art class="w-22" kind="route-compact" [arrived]="arrived" />
        }
      </div>
      @for (kind of heroes; track kind) {
        <div class="bg-primary text-primary-content rounded-box relative h-32 overflow-hidden p-6">
          <app-hero-pattern [kind]="kind" />
          <p class="relative z-1 text-xl font-bold">{{ kind }}</p>
        </div>
      }
    </div>
  `,
})
export class DrawingSamples {
  /**
   * Taken from the table itself, so a new icon appears here without a change to this class.
   * Object.keys returns plain strings, hence the cast.
   */
  protected readonly icons = Object.keys(lineIcons) as LineIconName[];
  /**
   * Picks the icons whose entry has a body, which are then drawn large with the emphasis below. It
   * reads icons, so it has to stay after that field.
   */
  protected readonly filled = this.icons.filter((name) => 'body' in lineIcons[name]);
  /**
   * Set on the surrounding element and inherited by the icons in it. The fill is 30% of the
   * current text colour, there the primary one, and transparent for the rest.
   */
  protected readonly emphasis =
    '--line-icon-stroke: 2.3; --line-icon-fill: color-mix(in oklab, currentColor 30%, transparent)';
  /**
   * The constant keeps the exact names as types, so that the template can pass them as a kind.
   */
  protected readonly scenes = ['shop', 'counter', 'menu'] as const;
  protected readonly platformArt = ['bag', 'shop', 'clock', 'new'];
  /**
   * The loop tracks these by colour, so no two may share one; the empty colour counts as a value
   * too. Each logo is drawn twice, the second time with left at 0.4.
   */
  protected readonly logos = [
    { name: 'Yemeksepeti', color: '#ea004b' },
    { name: 'Fuudy', color: '#c9a227' },
    { name: 'QR', color: '' },
  ];
  /**
   * Each subject gets a row with every state, so two subjects and four states make eight drawings.
   */
  protected readonly subjects = ['phone', 'card'] as const;
  protected readonly states = ['waiting', 'done', 'failed', 'timeout'] as const;
  /**
   * The name also stands as text on its pattern, to tell them apart.
   */
  protected readonly heroes = ['business', 'payment', 'printing', 'order-screen', 'integrations', 'loyalty'];
}
