/*
 * Lets the person build up the units to be paid by tapping products, where each tap moves portions
 * into or out of the draft's choice. The draft owns both the units and the choice; this component
 * derives its groups from them and sends changes back through chooseUnits and dropUnits, after
 * which the signals redraw the list. The header offers to select everything while fewer units are
 * chosen than there are, to clear once all are chosen, and nothing when there are no units.
 */
import { ChangeDetectionStrategy, Component, computed, inject } from '@angular/core';
import { AppCurrencyPipe } from '../../core/formats/app-currency.pipe';
import { TranslatePipe } from '../../core/languages/translations';
import { RestSettingsService } from '../../core/settings/rest-settings.service';
import { LineIconComponent } from '../../shell/drawings/line-icon.component';
import { ArrowKeysDirective } from '../../shell/gestures/arrow-keys.directive';
import { ImageLazyLoadDirective } from '../../shell/images/image-lazy-load.directive';
import { EmptyStateComponent } from '../../shell/widgets/empty-state.component';
import { PaymentDraft } from './payment-draft';
import { ProductGroup, productGroups } from './product-groups';

/** What a guest has had, portion by portion. */
@Component({
  selector: 'app-item-picker',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [AppCurrencyPipe, EmptyStateComponent, ImageLazyLoadDirective, LineIconComponent, TranslatePipe],
  template: `
    <header>
      <span>{{ 'ORDERS_V2.PAYMENT_MODAL.TAP_HINT' | translate }}</span>
      @if (draft.chosenUnits().length < draft.units().length) {
        <button type="button" class="btn btn-quiet" (click)="draft.chooseUnits(allKeys())">
          {{ 'ORDERS_V2.BUTTONS.SELECT_ALL' | translate }}
        </button>
      } @else if (draft.units().length) {
        <button type="button" class="btn btn-quiet" (click)="draft.dropUnits(allKeys())">
          {{ 'ORDERS_V2.BUTTONS.CLEAR' | translate }}
        </button>
      }
    </header>
    @for (group of groups(); track group.key) {
      @let count = group.chosen.length + group.open.length;
      <div class="product" [class.chosen]="group.chosen.length">
        <button type="button" class="card" (click)="tap(group)">
          <span class="thumbnail" aria-hidden="true">
            @if (group.imageUrl && !hidePictures()) {
              <img appImageLazyLoad [src]="group.imageUrl" alt="" />
            } @else {
              {{ group.name.charAt(0).toLocaleUpperCase() }}
            }
          </span>
          <span class="name">{{ group.name }}</span>
          <span class="figures">{{ group.amount | appCurrency }}</span>
          @if (group.chosen.length) {
            <span class="count figures">{{ group.chosen.length }}/{{ count }}</span>
          } @else if (count > 1) {
            <span class="count figures">{{ count }}</span>
          }
        </button>
        @if (group.chosen.length) {
          <button
            type="button"
            class="less"
            [attr.aria-label]="('ORDERS_V2.PAYMENT_MODAL.FEWER' | translate) + ': ' + group.name"
            (click)="draft.dropUnits(group.chosen.slice(-1))"
          >
            <app-line-icon name="minus" />
          </button>
        }
      </div>
    } @empty {
      <app-empty-state size="sm" [title]="'ORDERS_V2.PAYMENT_MODAL.EMPTY_BASKET' | translate" />
    }
  `,
  styleUrl: './item-picker.component.css',
  hostDirectives: [ArrowKeysDirective],
})
export class ItemPickerComponent {
  protected readonly draft = inject(PaymentDraft);
  /**
   * Held uncalled, so the template reads the setting when it renders. If it is true, or a group
   * has no picture, the thumbnail shows the first letter of the name.
   */
  protected readonly hidePictures = inject(RestSettingsService).shouldHideOrderScreenProductImages;

  protected readonly groups = computed(() => productGroups(this.draft.units(), this.draft.chosenUnits()));
  /**
   * Serves both header buttons. Keys that are chosen already do no harm, since the draft joins
   * them in a Set.
   */
  protected readonly allKeys = computed(() => this.draft.units().map(({ selectionKey }) => selectionKey));

  /** One more; after the last one none. */
  protected tap({ chosen, open }: ProductGroup): void {
    // With three portions and none chosen, three taps count 1/3, 2/3, 3/3, and the fourth drops
    // all three. The minus button instead takes back just the last chosen one. Dropping the last
    // chosen unit of the whole draft also clears its extra discount.
    if (open.length) this.draft.chooseUnits(open.slice(0, 1));
    else this.draft.dropUnits(chosen);
  }
}
