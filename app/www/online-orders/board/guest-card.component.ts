/*
 * Draws one phone order as a card: where it came from, its lines, its sum and age, and a button
 * that leads to its table. The parent hands in the order and the clock, and everything shown
 * follows from these two inputs. The sole action goes to GuestOrders, with a signal that blocks
 * the button while it runs.
 */
import { ChangeDetectionStrategy, Component, computed, inject, input, signal } from '@angular/core';
import { readableNote } from '../../checks/readable-note';
import { AppCurrencyPipe } from '../../core/formats/app-currency.pipe';
import { TranslatePipe } from '../../core/languages/translations';
import { LineIconComponent } from '../../shell/drawings/line-icon.component';
import { PlatformLogoComponent } from '../../shell/drawings/platform-logo.component';
import { OrderTexts } from '../order-texts';
import { GuestOrder } from '../store/guest-order';
import { GuestOrders } from '../store/guest-orders';

/** An order by phone, from a guest or a waiter. It stands on its table already: somebody only has to see it. */
@Component({
  selector: 'app-guest-card',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [AppCurrencyPipe, LineIconComponent, PlatformLogoComponent, TranslatePipe],
  template: `
    <article data-row class="card face">
      <header>
        <app-platform-logo name="QR" />
        <div class="who">
          <b class="truncate">{{ order().desk || order().by }}</b>
          <span class="source">
            <span class="truncate">{{ source() | translate }}{{ order().code && ' ·' }}</span>
            @if (order().code) {
              <span class="figures">#{{ order().code }}</span>
            }
          </span>
        </div>
        <div class="amount figures">
          <b>{{ order().total | appCurrency }}</b>
          <span class="text-muted">{{ texts.ago(order().createdAt, now()) }}</span>
        </div>
      </header>
      <ul class="items">
        @for (item of order().items; track $index) {
          <li>
            <b class="figures">{{ item.count }}×</b>
            <span class="wrap-anywhere"
              >{{ item.name }}
              @if (item.note) {
                <span class="text-muted">{{ readable(item.note) }}</span>
              }
            </span>
          </li>
        }
      </ul>
      <ul class="tags">
        <li class="tag">
          <app-line-icon name="table" />{{ 'NOTIFICATIONS_WIDGET.ADDED_TO_TABLE' | translate }}
        </li>
        @if (order().desk && order().by) {
          <li class="tag"><app-line-icon name="person" />{{ order().by }}</li>
        }
        @if (order().discount; as discount) {
          <li class="tag"><app-line-icon name="percent" /> −{{ discount | appCurrency }}</li>
        }
      </ul>
      <footer>
        <button type="button" class="btn next step" [disabled]="isOpening()" (click)="open()">
          {{ 'QR_REQUESTS.GO_TO_DESK' | translate }}
          <app-line-icon name="forward" class="size-5" />
        </button>
      </footer>
    </article>
  `,
  styleUrl: './order-card.component.css',
})
export class GuestCardComponent {
  protected readonly texts = inject(OrderTexts);
  private readonly orders = inject(GuestOrders);

  /**
   * The heading falls back to who ordered when there is no desk name, and the person's tag appears
   * only when both are there, so a name isn't shown twice.
   */
  readonly order = input.required<GuestOrder>();
  /**
   * Passed in rather than read here, because with OnPush the age in the header moves on when this
   * input changes.
   */
  readonly now = input.required<number>();

  /**
   * Gives a translation key, not text: a waiter's order becomes ORDER_INBOX.KIND.TABLINO, any
   * other ORDER_INBOX.KIND.QR_ORDER. The template translates it.
   */
  protected readonly source = computed(
    () => `ORDER_INBOX.KIND.${this.order().isWaiters ? 'TABLINO' : 'QR_ORDER'}`,
  );
  protected readonly isOpening = signal(false);
  /**
   * A template reaches only members of its class, so the imported function needs this field.
   */
  protected readonly readable = readableNote;

  protected async open(): Promise<void> {
    // Set before the await, so the button is disabled while the desk opens and a second press
    // can't start it again.
    this.isOpening.set(true);
    await this.orders.openDesk(this.order());
    this.isOpening.set(false);
  }
}
