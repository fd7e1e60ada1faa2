import { ChangeDetectionStrategy, Component, computed, input, output } from '@angular/core';
import { AppCurrencyPipe } from '../../core/formats/app-currency.pipe';
import { TranslatePipe } from '../../core/languages/translations';
import { MenuProduct } from '../../core/menus/menu';
import { textOf } from '../../core/records/server-record';
import { LineIconComponent } from '../../shell/drawings/line-icon.component';
import { LongPressDirective } from '../../shell/gestures/long-press.directive';
import { ImageLazyLoadDirective } from '../../shell/images/image-lazy-load.directive';

/** A product to tap. Who holds it, or clicks with the right button, wants to read its description. */
@Component({
  selector: 'app-menu-product-card',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [AppCurrencyPipe, ImageLazyLoadDirective, LineIconComponent, LongPressDirective, TranslatePipe],
  templateUrl: './menu-product-card.component.html',
  styleUrl: './menu-product-card.component.css',
})
export class MenuProductCardComponent {
  protected readonly HOLD_MS = 450;

  readonly product = input.required<MenuProduct>();
  readonly imageUrl = input('');
  readonly hideProductImage = input(false);
  /** A product without a picture has no place for one either. */
  readonly hidePlaceholder = input(false);
  /** Tab stops at one card; the arrow keys lead to the others. */
  readonly isTabStop = input(true);
  readonly add = output<HTMLElement>();
  readonly describe = output<HTMLElement>();

  protected readonly description = computed(() => textOf(this.product()['desc']));
  protected readonly hasPicture = computed(
    () => !this.hideProductImage() && !!(this.imageUrl() || !this.hidePlaceholder()),
  );
}
