/*
 * Lists the items of one debt with count, note and price, and strikes through prices that no
 * longer hold. It reads the debt as it is given, loads nothing and changes nothing. For each item
 * the template asks priceBefore() once and uses the answer twice, for the price of one piece and
 * for the sum of the line. Free items show their former worth struck through and a word in place
 * of a sum.
 */
import { ChangeDetectionStrategy, Component, computed, input, output } from '@angular/core';
import { readableNote } from '../../checks/readable-note';
import { AppCurrencyPipe } from '../../core/formats/app-currency.pipe';
import { AppDatePipe } from '../../core/formats/app-date.pipe';
import { AppNumberPipe } from '../../core/formats/app-number.pipe';
import { TranslatePipe } from '../../core/languages/translations';
import { CustomerGelir, GelirItem } from '../../customer-book/customer-gelir';
import { LineIconComponent } from '../../shell/drawings/line-icon.component';
import { CloseButtonComponent } from '../../shell/widgets/close-button.component';
import { EmptyStateComponent } from '../../shell/widgets/empty-state.component';
import { WindowHeaderComponent } from '../../shell/widgets/window-header.component';
import { WindowComponent } from '../../shell/window/window.component';

/** What a customer had on one visit. */
@Component({
  selector: 'app-debt-items-window',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [
    AppCurrencyPipe,
    AppDatePipe,
    AppNumberPipe,
    CloseButtonComponent,
    EmptyStateComponent,
    LineIconComponent,
    TranslatePipe,
    WindowComponent,
    WindowHeaderComponent,
  ],
  template: `
    @let debt = this.debt();
    @let title = debt.desk_name || ('CUSTOMER_DETAIL.ITEMS_MODAL.TABLE_FALLBACK' | translate);
    <app-window width="32rem" [label]="title" (closed)="closed.emit()">
      <app-window-header [title]="title" [centered]="false">
        <p below class="text-muted px-4 pb-2">
          {{ place() }}
          @if (debt.closed_at || debt.opened_at; as time) {
            <span class="figures">
              · {{ 'CUSTOMER_DETAIL.ITEMS_MODAL.CLOSED' | translate }} {{ time | appDate: 'datetime' }}
            </span>
          }
        </p>
        <app-close-button end (closed)="closed.emit()" />
      </app-window-header>
      <ul class="divide-line divide-y px-4 pb-4">
        @for (item of debt.items; track $index) {
          @let before = priceBefore(item);
          <li class="flex items-start justify-between gap-4 py-3">
            <div class="min-w-0 wrap-anywhere">
              <p class="font-semibold">{{ item.name }}</p>
              @if (item.menu_name) {
                <p class="text-muted text-sm">{{ item.menu_name }}</p>
              }
              @if (item.note) {
                <p class="flex items-center gap-1 text-sm">
                  <app-line-icon name="note" class="size-4" />{{ readable(item.note) }}
                </p>
              }
              <p class="figures text-muted">
                {{ item.count | appNumber }} x
                @if (before && !item.ikram) {
                  <s>{{ before | appCurrency }}</s>
                }
                {{ (item.ikram ? before || item.price : item.price) | appCurrency }}
              </p>
            </div>
            <div class="flex shrink-0 flex-col items-end text-end">
              @if (item.ikram) {
                <s class="figures text-muted text-sm">{{
                  (before || item.price) * item.count | appCurrency
                }}</s>
                <span class="text-success font-semibold">
                  {{ 'CUSTOMER_DETAIL.ITEMS_MODAL.FREE' | translate }}
                </span>
                <span class="tag">{{ 'CUSTOMER_DETAIL.ITEMS_MODAL.COMPLIMENTARY' | translate }}</span>
              } @else {
                @if (before) {
                  <s class="figures text-muted text-sm">{{ before * item.count | appCurrency }}</s>
                }
                <span class="figures font-semibold">{{ item.total_price | appCurrency }}</span>
              }
            </div>
          </li>
        } @empty {
          <app-empty-state
            kind="box"
            size="sm"
            [title]="'CUSTOMER_DETAIL_DYNAMIC.ITEMS_MODAL_EMPTY' | translate"
          />
        }
      </ul>
    </app-window>
  `,
})
export class DebtItemsWindowComponent {
  readonly debt = input.required<CustomerGelir>();
  /**
   * Comes from the window itself and from its close button. Nothing in here hides the window, so
   * the parent has to remove it.
   */
  readonly closed = output<void>();
  /**
   * A template reaches only members of its class, so the imported function needs a place here.
   */
  protected readonly readable = readableNote;

  /**
   * Whatever is missing drops out together with its dot: room Garden and order 12 give "Garden ·
   * #12", the order alone gives "#12", and neither gives an empty text. The number is tested
   * before the # is put in front, so that no # stands there for an order without one.
   */
  protected readonly place = computed(() => {
    const { room_name, order_number } = this.debt();
    return [room_name, order_number && `#${order_number}`].filter(Boolean).join(' · ');
  });

  /** Null where nobody has changed the price. */
  protected priceBefore({ old_price, price, ikram }: GelirItem): number | null {
    // An old price of 0 counts as none. A paid item with old price 12 and price 10 gives 12, so
    // for 2 pieces the template strikes 12 and 24 and shows the total_price of the record. With 10
    // and 10 it gives null and nothing is struck. A free item gives its old price even if equal: 3
    // pieces with old price 12 and price 0 show 12 each and a struck 36.
    return old_price && (ikram || old_price !== price) ? old_price : null;
  }
}
