/*
 * Shows a tile for each style, with one preview of the slides and one of an order, and reports the
 * style that is tapped. The tiles are built from the form's current value, so they show the
 * business's own slides and settings rather than samples. Choosing only emits: the mark moves once
 * the form holds the new style, and the window closes through its own event.
 */
import { ChangeDetectionStrategy, Component, computed, inject, output } from '@angular/core';
import { TranslatePipe } from '../../core/languages/translations';
import { CUSTOMER_DISPLAY_STYLES, CustomerDisplayStyle } from '../../core/settings/customer-display-style';
import { LineIconComponent } from '../../shell/drawings/line-icon.component';
import { CloseButtonComponent } from '../../shell/widgets/close-button.component';
import { WindowHeaderComponent } from '../../shell/widgets/window-header.component';
import { WindowComponent } from '../../shell/window/window.component';
import { DisplayForm } from './display-form';
import { DisplayPreview } from './display-preview';
import { PreviewScreenComponent } from './preview-screen.component';

/** Shows the display in each of its looks. A tap chooses, and the window stays to compare. */
@Component({
  selector: 'app-style-window',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [
    CloseButtonComponent,
    LineIconComponent,
    PreviewScreenComponent,
    TranslatePipe,
    WindowComponent,
    WindowHeaderComponent,
  ],
  template: `
    @let title = 'SETTINGS.CUSTOMER_DISPLAY.STYLE_TITLE' | translate;
    <app-window width="47.5rem" [label]="title" (closed)="closed.emit()">
      <app-window-header class="sticky top-0 z-1" [title]="title" [centered]="false">
        <app-close-button end (closed)="closed.emit()" />
      </app-window-header>
      <div class="flex flex-col gap-3 p-4">
        @for (look of looks(); track look.style) {
          @let isChosen = look.style === form.value().style;
          @let name = 'SETTINGS.CUSTOMER_DISPLAY.' + names[look.style];
          <button
            type="button"
            class="rounded-box border-line aria-pressed:border-primary aria-pressed:bg-primary-tint active:bg-base-200 flex flex-col gap-3 border-2 p-3 text-left"
            [attr.aria-pressed]="isChosen"
            (click)="chosen.emit(look.style)"
          >
            <span class="grid w-full grid-cols-2 gap-3">
              <app-preview-screen still [media]="look" [index]="preview.index()" />
              <app-preview-screen still mode="order" [media]="look" />
            </span>
            <span class="flex w-full items-center justify-between gap-4 px-1">
              <span class="min-w-0">
                <span class="block text-lg font-semibold">{{ name | translate }}</span>
                <span class="text-muted block text-sm">{{ name + '_DESC' | translate }}</span>
              </span>
              @if (isChosen) {
                <app-line-icon name="check" class="text-primary" />
              }
            </span>
          </button>
        }
      </div>
      <div class="bg-base-100 border-line sticky bottom-0 flex justify-end border-t p-3">
        <button type="button" class="btn btn-large btn-primary min-w-40" (click)="closed.emit()">
          {{ 'COMMON.OK' | translate }}
        </button>
      </div>
    </app-window>
  `,
})
export class StyleWindowComponent {
  protected readonly form = inject(DisplayForm);
  /**
   * Its index goes to the slide preview in each tile, so all looks show the same slide and can be
   * compared. The order previews take no index.
   */
  protected readonly preview = inject(DisplayPreview);

  /**
   * The parent has to store the style in the form. Until it does, the pressed state and the check
   * mark stay on the old tile.
   */
  readonly chosen = output<CustomerDisplayStyle>();
  readonly closed = output<void>();

  /**
   * The second half of a translation key, used for the name and, with _DESC added, for the
   * description. A style without an entry here would give a key ending in "undefined".
   */
  protected readonly names = { luks: 'STYLE_LUKS', canli: 'STYLE_CANLI', sade: 'STYLE_SADE' } as const;
  /** The chosen accent belongs to the chosen style alone. */
  protected readonly looks = computed(() => {
    const now = this.form.value();
    // The current style passes the form's value on untouched, colors included. With 'canli'
    // chosen, the 'luks' and 'sade' tiles get copies with empty colors, so they appear without the
    // accent picked for 'canli'. The copies leave the form's value unchanged.
    return CUSTOMER_DISPLAY_STYLES.map(({ key }) =>
      key === now.style ? now : { ...now, style: key, colors: {} },
    );
  });
}
