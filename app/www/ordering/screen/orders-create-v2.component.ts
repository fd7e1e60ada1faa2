import { ChangeDetectionStrategy, Component, DestroyRef, inject } from '@angular/core';
import { Router } from '@angular/router';
import { TranslatePipe } from '../../core/languages/translations';
import { LineIconComponent } from '../../shell/drawings/line-icon.component';
import { LayoutService } from '../../shell/layout/layout.service';
import { DeskLeavingService } from '../../tables/desks/desk-leaving.service';
import { TableService } from '../../tables/desks/table.service';
import { BasketPanelComponent } from '../panel/basket-panel.component';

/** The order screen: the products on one side, what the open desk has on the other. */
@Component({
  selector: 'app-orders-create-v2',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [BasketPanelComponent, LineIconComponent, TranslatePipe],
  templateUrl: './orders-create-v2.component.html',
  styleUrl: './orders-create-v2.component.css',
})
export class OrdersCreateV2Component {
  protected readonly tables = inject(TableService);
  protected readonly layout = inject(LayoutService);
  private readonly leaving = inject(DeskLeavingService);

  constructor() {
    // The browser's own way forward leads here without a desk.
    if (!this.tables.getSelectedTable()) void inject(Router).navigateByUrl('/orders/table');
    inject(DestroyRef).onDestroy(() => void this.leave());
  }

  protected pageBack(): Promise<void> {
    return this.leave();
  }

  private async leave(): Promise<void> {
    const desk = this.tables.getSelectedTable();
    if (desk) await this.leaving.leave(desk);
  }
}
