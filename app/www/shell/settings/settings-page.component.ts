import { ChangeDetectionStrategy, Component, computed, inject, input } from '@angular/core';
import { Router, RouterLink } from '@angular/router';
import { TranslatePipe } from '../../core/languages/translations';
import { LineIconComponent } from '../drawings/line-icon.component';
import { hasScreen } from '../frames/navigation/nav-sections';

/**
 * The frame of a settings page. Its content are one or two columns of groups, which stand side by side where there is room;
 * what is marked `hero` stands above them. Whatever is `inert` in it is dimmed too:
 *
 *   <app-settings-page [title]="…">
 *     <app-hero-band hero kind="payment" [label]="…" [headline]="…" />
 *     <div>
 *       <app-settings-group [title]="…">
 *         <app-switch-row [title]="…" [value]="form.value().market" (valueChange)="…" />
 *         <app-stepper-row [inert]="!form.value().market" … />
 *       </app-settings-group>
 *     </div>
 *   </app-settings-page>
 */
@Component({
  selector: 'app-settings-page',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [LineIconComponent, RouterLink, TranslatePipe],
  template: `
    <div class="tablet:p-6 mx-auto flex max-w-6xl flex-col gap-6 p-4 pb-12 [&_[inert]]:opacity-45">
      <div class="flex items-center gap-2">
        <a
          class="btn btn-quiet btn-icon -ml-2"
          [routerLink]="way()"
          [attr.aria-label]="'COMMON.BACK' | translate"
        >
          <app-line-icon name="back" />
        </a>
        <h1 class="min-w-0 flex-1 text-2xl leading-tight font-bold">{{ title() }}</h1>
        <ng-content select="[end]" />
      </div>
      <ng-content select="[hero]" />
      <div
        class="till:grid-flow-col till:auto-cols-fr grid grid-cols-[minmax(0,1fr)] items-start gap-6 *:flex *:min-w-0 *:flex-col *:gap-6"
      >
        <ng-content />
      </div>
    </div>
  `,
  host: { class: 'block min-h-0 flex-1 overflow-y-auto' },
})
export class SettingsPageComponent {
  private readonly routes = inject(Router).config;

  readonly title = input.required<string>();
  readonly back = input('/settings');

  protected readonly way = computed(() =>
    hasScreen(this.routes, this.back()) ? this.back() : '/orders/table',
  );
}
