/*
 * Shows the guests' requests as a row of cards that scrolls sideways, with buttons to go to the
 * table or to mark a request as read. The list and both answers belong to GuestRequests; this
 * component holds no copy of it. Its own work is the scroll position: after a render that brought
 * a new request, the row goes back to its start, unless it was touched or scrolled a moment ago.
 * Two variables in the constructor, shared by its callbacks, carry that memory.
 */
import {
  ChangeDetectionStrategy,
  Component,
  ElementRef,
  afterNextRender,
  afterRenderEffect,
  inject,
  viewChild,
} from '@angular/core';
import { AppDatePipe } from '../../core/formats/app-date.pipe';
import { TranslatePipe } from '../../core/languages/translations';
import { LineIconComponent } from '../../shell/drawings/line-icon.component';
import { SettledTapsDirective } from '../../shell/gestures/settled-taps.directive';
import { placeOf } from '../store/guest-request';
import { GuestRequests } from '../store/guest-requests';

/** Whoever is looking through the calls is not taken away from them. */
const AT_REST_AFTER_MS = 3_000;

/**
 * Looked up by a request's kind, so a new kind needs an entry here before its card can be drawn.
 * The title is the end of a key: WAITER becomes QR_REQUESTS.WAITER. With "as const" the icon names
 * stay literal types, which the icon's input can check.
 */
const kinds = {
  waiter: { icon: 'cloche', title: 'WAITER' },
  bill: { icon: 'receipt', title: 'BILL' },
  payment: { icon: 'warning', title: 'PAYMENT_ALERT' },
} as const;

/** What guests ask for at their tables, above the orders. */
@Component({
  selector: 'app-guest-strip',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [AppDatePipe, LineIconComponent, SettledTapsDirective, TranslatePipe],
  template: `
    <h2>
      <app-line-icon name="cloche" />
      {{ 'QR_REQUESTS.TITLE' | translate }}
      <span class="badge">{{ requests.requests().length }}</span>
    </h2>
    <ul #strip>
      @for (request of requests.requests(); track request.id) {
        <li data-row appSettledTaps class="card">
          <span class="plate" [attr.data-kind]="request.kind">
            <app-line-icon [name]="kinds[request.kind].icon" />
          </span>
          <div class="words">
            <b class="truncate">{{ place(request) }}</b>
            <span class="truncate">
              {{ 'QR_REQUESTS.' + kinds[request.kind].title | translate }}
              @if (request.guest && request.kind !== 'payment') {
                · {{ request.guest }}
              }
              · <span class="figures">{{ request.createdAt | appDate: 'time' }}</span>
            </span>
            @for (detail of requests.details(request); track $index) {
              <span class="text-muted truncate">{{ detail }}</span>
            }
          </div>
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
        </li>
      }
    </ul>
  `,
  styles: `
    :host {
      display: block;
    }

    h2 {
      display: flex;
      gap: 0.5rem;
      align-items: center;
      min-height: 2rem;
      padding: 0 var(--page-padding, 1rem) 0.5rem;
      font-weight: 700;
    }

    ul {
      display: flex;
      gap: 0.75rem;
      padding: 0 var(--page-padding, 1rem) 1rem;
      overflow-x: auto;
      scrollbar-width: none;
    }

    li {
      display: grid;
      flex: 1 0 100%;
      max-width: 26rem;
      grid-template-columns: auto minmax(0, 1fr);
      gap: 0.75rem;
      padding: 0.75rem;
      font-size: 0.9375rem;
    }

    .plate {
      display: grid;
      place-items: center;
      width: 2.5rem;
      height: 2.5rem;
      border-radius: 0.75rem;
      background: var(--color-primary-tint);
      color: var(--color-primary-text);
    }

    [data-kind='payment'] {
      background: var(--color-error);
      color: var(--color-error-content);
    }

    .words {
      display: flex;
      flex-direction: column;
      line-height: 1.35;

      > b {
        font-size: 1rem;
      }
    }

    .answers {
      display: flex;
      grid-column: 1 / -1;
      gap: 0.5rem;
      align-self: end;

      .btn {
        flex: 1;
      }
    }

    @container (width >= 40rem) {
      li {
        flex-basis: 20rem;
      }
    }

    @container (width >= 60rem) {
      li {
        flex-basis: 26rem;
        grid-template-columns: auto minmax(0, 1fr) auto;
      }

      .answers {
        flex-direction: column;
        grid-column: auto;
      }
    }
  `,
})
export class GuestStripComponent {
  protected readonly requests = inject(GuestRequests);
  protected readonly place = placeOf;
  protected readonly kinds = kinds;
  /**
   * Can be read only once the view exists; a required query throws before that. Both uses below
   * therefore sit in callbacks that run after rendering.
   */
  private readonly strip = viewChild.required<ElementRef<HTMLElement>>('strip');

  constructor() {
    // With -Infinity a row nobody has touched counts as at rest: the time since then is infinite,
    // which is more than any limit. A plain variable is enough, as nothing is drawn from it.
    let touchedAt = -Infinity;
    afterNextRender(() => {
      // What a finger has pushed goes on moving without it.
      for (const event of ['pointerdown', 'scroll'])
        this.strip().nativeElement.addEventListener(event, () => (touchedAt = performance.now()));
    });
    // Not a signal, so that writing it inside the effect doesn't start the effect again. It is
    // empty at first, so the first requests count as news.
    let known: ReadonlySet<string> = new Set();
    // Runs after the render, when the new cards are already in the row, and again whenever the
    // list of requests changes.
    afterRenderEffect(() => {
      const ids = this.requests.requests().map(({ id }) => id);
      // A request that goes away is no news. From a and b to b alone nothing moves; from b to b
      // and c the row may go back.
      const isNews = ids.some((id) => !known.has(id));
      // Replaced, not added to, and before the check of the time: news that came while somebody
      // was scrolling is not made up for later, and an id that left and returns is new again.
      known = new Set(ids);
      // Touched at 10,000 ms, news at 12,000 leaves the row where it is, and news at 13,001 moves
      // it. The jump itself fires a scroll event if it changes the position, so it counts as a
      // touch too.
      if (isNews && performance.now() - touchedAt > AT_REST_AFTER_MS)
        this.strip().nativeElement.scrollLeft = 0;
    });
  }
}
