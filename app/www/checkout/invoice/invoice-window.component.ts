import { NgTemplateOutlet } from '@angular/common';
import { ChangeDetectionStrategy, Component, computed, inject, input, output } from '@angular/core';
import { AppCurrencyPipe } from '../../core/formats/app-currency.pipe';
import { CurrencyStateService } from '../../core/formats/currency-state.service';
import { TranslatePipe, Translations } from '../../core/languages/translations';
import { RestSettingsService } from '../../core/settings/rest-settings.service';
import { HeroPatternComponent } from '../../shell/drawings/hero-pattern.component';
import { KeyboardStateService } from '../../shell/layout/keyboard-state.service';
import { LayoutService } from '../../shell/layout/layout.service';
import { CloseButtonComponent } from '../../shell/widgets/close-button.component';
import { WindowHeaderComponent } from '../../shell/widgets/window-header.component';
import { WindowComponent } from '../../shell/window/window.component';

/** What the windows about an invoice share: what is paid and by whom, the frame of the fields, and the buttons below them. */
@Component({
  selector: 'app-invoice-window',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [
    AppCurrencyPipe,
    CloseButtonComponent,
    HeroPatternComponent,
    NgTemplateOutlet,
    TranslatePipe,
    WindowComponent,
    WindowHeaderComponent,
  ],
  templateUrl: './invoice-window.component.html',
  styleUrls: ['../../shell/window/two-panes.css', './invoice-window.component.css'],
})
export class InvoiceWindowComponent {
  protected readonly isSheet = inject(LayoutService).isSheet;
  protected readonly isTyping = inject(KeyboardStateService).open;
  private readonly settings = inject(RestSettingsService);
  private readonly currency = inject(CurrencyStateService);
  private readonly translations = inject(Translations);

  readonly total = input.required<number>();
  /** The payment does not go on without. */
  readonly isRequired = input.required<boolean>();
  readonly isEditing = input.required<boolean>();
  /** What is known of the buyer, the name first; empty as long as nothing is. */
  readonly buyer = input.required<readonly string[]>();
  /** The keys of what is said instead. */
  readonly title = input.required<string>();
  readonly hint = input.required<string>();
  /** The key of what is wrong with the fields. */
  readonly error = input.required<string | null>();
  readonly canSave = input.required<boolean>();

  readonly saved = output<void>();
  readonly removed = output<void>();
  readonly closed = output<void>();

  protected readonly note = computed(() => {
    const limit = this.currency.format(this.settings.getFaturaLimit(), '1.0-2');
    const key = this.isRequired() ? 'ORDERS_V2.INVOICE_MODAL.LIMIT_NOTE' : this.hint();
    return this.translations.text(key, { limit });
  });
  protected readonly saveLabel = computed(() => {
    if (this.isRequired()) return 'ORDERS_V2.INVOICE_MODAL.SAVE_AND_PAY';
    return this.isEditing() ? 'COMMON.SAVE' : 'ORDERS_V2.INVOICE_MODAL.ADD';
  });

  protected hideKeyboard(): void {
    (document.activeElement as HTMLElement | null)?.blur();
  }
}
