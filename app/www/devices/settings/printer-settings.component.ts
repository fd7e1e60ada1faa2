/*
 * Puts the printers of the business and this device's cash drawer on one settings screen, and
 * words how this device reaches each printer. The drawer store, the list editor and the notices
 * are provided here, so the printer window inside this screen works on the same instances and they
 * go when the screen goes. The constructor starts loading the cable assignments, and connection()
 * reads them as a signal, so its texts follow once they arrive.
 */
import { ChangeDetectionStrategy, Component, computed, inject, signal } from '@angular/core';
import { TranslatePipe, Translations } from '../../core/languages/translations';
import { ReceiptPrinter } from '../../core/settings/receipt-printers';
import { RestSettingsService } from '../../core/settings/rest-settings.service';
import { LineIconComponent } from '../../shell/drawings/line-icon.component';
import { HeroBandComponent } from '../../shell/settings/hero-band.component';
import { LinkRowComponent } from '../../shell/settings/link-row.component';
import { SettingsGroupComponent } from '../../shell/settings/settings-group.component';
import { SettingsPageComponent } from '../../shell/settings/settings-page.component';
import { EmptyStateComponent } from '../../shell/widgets/empty-state.component';
import { CablePrintersService } from '../printers/cable-printers.service';
import { isCablePrinterIp } from '../printers/printer-list';
import { DrawerConfigStore } from './drawer-config-store';
import { DrawerSettingsComponent } from './drawer-settings.component';
import { PrinterListEditor } from './printer-list-editor';
import { PrinterWindowComponent } from './printer-window.component';
import { ScreenNotice } from './screen-notice';

/** The printers of the business, and the cash drawer of this device. */
@Component({
  selector: 'app-printer-settings',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [
    DrawerSettingsComponent,
    EmptyStateComponent,
    HeroBandComponent,
    LineIconComponent,
    LinkRowComponent,
    PrinterWindowComponent,
    SettingsGroupComponent,
    SettingsPageComponent,
    TranslatePipe,
  ],
  providers: [DrawerConfigStore, PrinterListEditor, ScreenNotice],
  templateUrl: './printer-settings.component.html',
  host: { class: 'flex min-h-0 flex-1 flex-col' },
})
export class PrinterSettingsComponent {
  private readonly cables = inject(CablePrintersService);
  private readonly settings = inject(RestSettingsService);
  private readonly translations = inject(Translations);
  protected readonly editor = inject(PrinterListEditor);

  protected readonly isPrintingOff = computed(() => this.settings.isReceiptPrintDisabled());
  /** The printer in the open window: one of the list, or 'new'. */
  protected readonly open = signal<ReceiptPrinter | 'new' | null>(null);

  constructor() {
    // Not awaited: the screen stands at once, and until the assignments are there a cable printer
    // reads as having none.
    void this.cables.load();
  }

  /** How this device reaches a printer. */
  protected connection({ ip }: ReceiptPrinter): string {
    // For a network printer the address says it all. For a cable printer the ip is the key under
    // which cables() holds the installed name.
    if (!isCablePrinterIp(ip)) return ip;
    const missing = this.cables.isDesktop ? 'USB_NOT_SELECTED' : 'USB_DESKTOP_ONLY';
    // An assigned printer gives the USB label, a dot and its installed name; without an entry the
    // hint takes the name's place, which differs between desktop and other devices.
    const installed =
      this.cables.cables()[ip] ?? this.translations.text(`SETTINGS.ORDER_RECEIPT.FORM.${missing}`);
    return `${this.translations.text('SETTINGS.ORDER_RECEIPT.FORM.CONN_USB')} · ${installed}`;
  }
}
