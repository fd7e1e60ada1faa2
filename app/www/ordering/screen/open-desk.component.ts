/*
 * Lists what the open desk has had and lets go of the desk when the screen goes. Desk and basket
 * live in shared services; the component itself holds just the flag that locks the back button.
 * Both the button and the destruction of the component end in leave(), which hands the selected
 * desk to DeskLeavingService.
 */
import { ChangeDetectionStrategy, Component, DestroyRef, inject, signal } from '@angular/core';
import { Router } from '@angular/router';
import { AppCurrencyPipe } from '../../core/formats/app-currency.pipe';
import { TranslatePipe } from '../../core/languages/translations';
import { LineIconComponent } from '../../shell/drawings/line-icon.component';
import { TableService } from '../../tables/desks/table.service';
import { basketLineTotal } from '../../basket/basket-item';
import { BasketService } from '../../basket/basket.service';
import { DeskLeavingService } from '../../tables/desks/desk-leaving.service';

/** Whoever has no network to wait for goes on to the next guests; the desk is let go of meanwhile. */
const PATIENCE_MS = 1000;

/** The desk that is open on this till, with what was ordered. */
@Component({
  selector: 'app-open-desk',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [AppCurrencyPipe, LineIconComponent, TranslatePipe],
  template: `
    <header class="border-line bg-base-100 flex items-center gap-4 border-b p-3">
      <button type="button" class="btn btn-large" [disabled]="isLeaving()" (click)="back()">
        <app-line-icon name="back" />
        {{ 'COMMON.BACK' | translate }}
      </button>
      <h1 class="min-w-0 truncate text-2xl font-bold">{{ tables.selectedTable()?.name }}</h1>
    </header>
    <ul class="mx-auto min-h-0 w-full max-w-2xl flex-1 overflow-y-auto p-4">
      @for (item of basket.basketItems(); track item.cart_item_id) {
        <li class="border-line flex items-baseline gap-4 border-b py-4 text-lg">
          <span class="figures w-10 text-right font-bold">{{ item.count }}</span>
          <span class="min-w-0 flex-1">{{ item.name }}</span>
          <span class="figures font-semibold">{{ total(item) | appCurrency }}</span>
        </li>
      }
    </ul>
  `,
  host: { class: 'flex min-h-0 flex-1 flex-col' },
})
export class OpenDeskComponent {
  protected readonly tables = inject(TableService);
  protected readonly basket = inject(BasketService);
  private readonly leaving = inject(DeskLeavingService);
  private readonly router = inject(Router);
  private readonly destroyed = inject(DestroyRef);

  protected readonly isLeaving = signal(false);
  /**
   * Held as a field because the template reaches only members of its class.
   */
  protected readonly total = basketLineTotal;

  constructor() {
    // The browser's own way forward leads here without a desk.
    if (!this.tables.getSelectedTable()) void this.router.navigateByUrl('/orders/table');
    // Covers the ways out that bypass the button. It runs after back() too, so a desk that is
    // still selected by then is handed over a second time.
    this.destroyed.onDestroy(() => void this.leave());
  }

  protected async back(): Promise<void> {
    this.isLeaving.set(true);
    // The race ends the wait, not the work: after 1000 ms the screen goes on while leave() keeps
    // running.
    await Promise.race([this.leave(), new Promise((done) => setTimeout(done, PATIENCE_MS))]);
    // Another navigation may have destroyed the screen during the wait; going to the tables then
    // would pull the person away from there.
    if (!this.destroyed.destroyed) await this.router.navigateByUrl('/orders/table');
  }

  private async leave(): Promise<void> {
    const desk = this.tables.getSelectedTable();
    if (desk) await this.leaving.leave(desk);
  }
}
