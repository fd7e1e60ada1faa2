import { ChangeDetectionStrategy, Component, computed, input, output, signal } from '@angular/core';
import { AppCurrencyPipe } from '../../core/formats/app-currency.pipe';
import { TranslatePipe } from '../../core/languages/translations';
import { LineIconComponent } from '../../shell/drawings/line-icon.component';
import { CloseButtonComponent } from '../../shell/widgets/close-button.component';
import { WindowHeaderComponent } from '../../shell/widgets/window-header.component';
import { WindowComponent } from '../../shell/window/window.component';
import { PlatformClosing } from '../methods/online-payment-options.service';

/** Asks with what else the order of a platform is closed. Gives the index of the method. */
@Component({
  selector: 'app-online-close-method-modal',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [
    AppCurrencyPipe,
    CloseButtonComponent,
    LineIconComponent,
    TranslatePipe,
    WindowComponent,
    WindowHeaderComponent,
  ],
  templateUrl: './online-close-method-modal.component.html',
  styleUrl: './online-close-method-modal.component.css',
})
export class OnlineCloseMethodModalComponent {
  readonly deskName = input.required<string>();
  /** What is left to take, or what the platform has taken. */
  readonly amount = input.required<number>();
  readonly closing = input.required<PlatformClosing>();
  /** The part that the platform has taken when something was added here; 0 for none. */
  readonly platformPaidPart = input.required<number>();
  readonly confirmed = output<number>();
  readonly closed = output<void>();

  protected readonly selected = signal<number | null>(null);
  protected readonly selectedLabel = computed(
    () => this.closing().options.find(({ index }) => index === this.selected())?.label ?? '',
  );

  protected confirm(): void {
    const index = this.selected();
    if (index !== null) this.confirmed.emit(index);
  }
}
