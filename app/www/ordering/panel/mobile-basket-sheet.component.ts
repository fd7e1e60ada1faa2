import { ChangeDetectionStrategy, Component, inject, linkedSignal } from '@angular/core';
import { CheckTotals } from '../../basket/check-totals';
import { AppCurrencyPipe } from '../../core/formats/app-currency.pipe';
import { AppNumberPipe } from '../../core/formats/app-number.pipe';
import { TranslatePipe } from '../../core/languages/translations';
import { LineIconComponent } from '../../shell/drawings/line-icon.component';
import { CloseButtonComponent } from '../../shell/widgets/close-button.component';
import { WindowHeaderComponent } from '../../shell/widgets/window-header.component';
import { WindowComponent } from '../../shell/window/window.component';
import { DeskLeavingService } from '../../tables/desks/desk-leaving.service';
import { TableService } from '../../tables/desks/table.service';
import { BasketPanelComponent } from './basket-panel.component';
import { BasketView } from './basket-view';

/** The basket where it has no room beside the products: a button with what is left to pay, and a sheet that shows it. */
@Component({
  selector: 'app-mobile-basket-sheet',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [
    AppCurrencyPipe,
    AppNumberPipe,
    BasketPanelComponent,
    CloseButtonComponent,
    LineIconComponent,
    TranslatePipe,
    WindowComponent,
    WindowHeaderComponent,
  ],
  templateUrl: './mobile-basket-sheet.component.html',
  styleUrl: './mobile-basket-sheet.component.css',
})
export class MobileBasketSheetComponent {
  private readonly leaving = inject(DeskLeavingService).leaving;
  protected readonly tables = inject(TableService);
  protected readonly view = inject(BasketView);
  protected readonly totals = inject(CheckTotals);

  /** It closes as soon as the table is left, so that nobody taps on what it still shows. */
  protected readonly modalOpen = linkedSignal({ source: this.leaving, computation: () => false });
}
