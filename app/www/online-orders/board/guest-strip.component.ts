import { ChangeDetectionStrategy, Component, inject } from '@angular/core';
import { AppDatePipe } from '../../core/formats/app-date.pipe';
import { TranslatePipe } from '../../core/languages/translations';
import { GuestRequest, placeOf } from '../store/guest-request';
import { GuestOrders } from '../store/guest-orders.service';
import { GuestRequests } from '../store/guest-requests.service';

const titles = { waiter: 'WAITER', bill: 'BILL', payment: 'PAYMENT_ALERT' } as const;

/** What guests ask for and have ordered at their tables, above the orders of the platforms. */
@Component({
  selector: 'app-guest-strip',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [AppDatePipe, TranslatePipe],
  template: `
    @for (request of requests.requests(); track request.id) {
      <section>
        <b>{{ place(request) }}</b>
        <span>{{ title(request) | translate }} · {{ request.createdAt | appDate: 'time' }}</span>
        @for (detail of requests.details(request); track $index) {
          <span class="text-muted truncate">{{ detail }}</span>
        }
        <div class="answers">
          @if (request.deskId) {
            <button type="button" class="btn" (click)="requests.openDesk(request)">
              {{ 'QR_REQUESTS.GO_TO_DESK' | translate }}
            </button>
          }
          <button type="button" class="btn btn-tint" (click)="requests.markRead(request)">
            {{ 'QR_REQUESTS.DONE' | translate }}
          </button>
        </div>
      </section>
    }
    @for (order of orders.orders(); track order.id) {
      <section>
        <b>{{ order.desk }}</b>
        <span>
          {{ 'ORDER_INBOX.KIND.' + (order.isWaiters ? 'TABLINO' : 'QR_ORDER') | translate }} ·
          {{ order.createdAt | appDate: 'time' }}
        </span>
        <span class="text-muted truncate">
          @for (item of order.items; track $index) {
            {{ item.count }}× {{ item.name }}
          }
        </span>
        <div class="answers">
          <button type="button" class="btn" (click)="orders.openDesk(order)">
            {{ 'QR_REQUESTS.GO_TO_DESK' | translate }}
          </button>
        </div>
      </section>
    }
  `,
  styles: `
    :host {
      display: flex;
      flex-shrink: 0;
      gap: 0.75rem;
      padding: 0 var(--page-padding, 1rem) 0.75rem;
      overflow-x: auto;
    }

    section {
      display: flex;
      flex: 0 0 18rem;
      flex-direction: column;
      padding: 0.75rem 1rem;
      border-radius: var(--radius-box);
      background: var(--color-base-100);
    }

    .answers {
      display: flex;
      gap: 0.5rem;
      margin-top: auto;
      padding-top: 0.5rem;

      .btn {
        flex: 1;
      }
    }
  `,
})
export class GuestStripComponent {
  protected readonly requests = inject(GuestRequests);
  protected readonly orders = inject(GuestOrders);
  protected readonly place = placeOf;

  protected title({ kind }: GuestRequest): string {
    return `QR_REQUESTS.${titles[kind]}`;
  }
}
