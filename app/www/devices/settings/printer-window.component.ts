/*
 * Holds the form for one printer: null as input means a new one, otherwise its values are copied
 * into signals, so typing leaves the list untouched until save. Saving checks the fields one after
 * another and stops at the first that fails, with focus and a notice there. What passes goes to
 * the shared list editor, and the window closes only when the editor reports success. On desktop
 * the installed printers are fetched beside this, without holding up the form.
 */
import {
  ChangeDetectionStrategy,
  Component,
  OnInit,
  computed,
  inject,
  input,
  output,
  signal,
} from '@angular/core';
import { SystemPrinter } from '../../../page-bridge/desktop-api';
import { TranslatePipe, Translations } from '../../core/languages/translations';
import { ReceiptPrinter } from '../../core/settings/receipt-printers';
import { BusyButtonComponent } from '../../shell/widgets/busy-button.component';
import { ChoiceFieldComponent } from '../../shell/widgets/choice-field.component';
import { CloseButtonComponent } from '../../shell/widgets/close-button.component';
import { WindowHeaderComponent } from '../../shell/widgets/window-header.component';
import { ConfirmService } from '../../shell/window/confirm.service';
import { WindowComponent } from '../../shell/window/window.component';
import { CablePrintersService } from '../printers/cable-printers.service';
import { isCablePrinterIp, isIpv4 } from '../printers/printer-list';
import { PrinterListEditor } from './printer-list-editor';
import { ScreenNotice } from './screen-notice';

/** Adds a printer, or changes or deletes one. */
@Component({
  selector: 'app-printer-window',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [
    BusyButtonComponent,
    ChoiceFieldComponent,
    CloseButtonComponent,
    TranslatePipe,
    WindowComponent,
    WindowHeaderComponent,
  ],
  templateUrl: './printer-window.component.html',
})
export class PrinterWindowComponent implements OnInit {
  private readonly cables = inject(CablePrintersService);
  private readonly confirm = inject(ConfirmService);
  private readonly notice = inject(ScreenNotice);
  private readonly translations = inject(Translations);
  protected readonly editor = inject(PrinterListEditor);

  /** The printer to change; none for a new one. */
  readonly printer = input.required<ReceiptPrinter | null>();
  /**
   * Within this class it is emitted only after a successful save or delete, so a failure keeps the
   * window and its input.
   */
  readonly closed = output<void>();

  protected readonly isDesktop = this.cables.isDesktop;
  protected readonly connections = [
    { value: false, text: 'SETTINGS.ORDER_RECEIPT.FORM.CONN_NETWORK' },
    { value: true, text: 'SETTINGS.ORDER_RECEIPT.FORM.CONN_USB' },
  ];
  protected readonly name = signal('');
  protected readonly address = signal('');
  protected readonly onCable = signal(false);
  protected readonly installed = signal('');
  /** The printers installed on this computer; nothing until the system has answered. */
  protected readonly installedPrinters = signal<SystemPrinter[] | null>(null);
  /** The printer that was chosen here is no longer installed. */
  protected readonly isUninstalled = computed(
    () => !!this.installed() && !this.installedPrinters()?.some(({ name }) => name === this.installed()),
  );
  /**
   * The words are also the names of the form's controls: refuse() looks the control up by the same
   * word to focus it.
   */
  protected readonly invalid = signal<'name' | 'address' | 'installed' | null>(null);

  /**
   * A required input cannot be read in the constructor yet, so the fields are filled here.
   */
  ngOnInit(): void {
    const printer = this.printer();
    // Off the desktop a cable printer is treated like a network one, and its ip then stands in the
    // address field.
    const onCable = !!printer && this.isDesktop && isCablePrinterIp(printer.ip);
    this.name.set(printer?.name ?? '');
    this.address.set(onCable ? '' : (printer?.ip ?? ''));
    this.onCable.set(onCable);
    // onCable is true only with a printer, which is why printer.ip needs no check of its own. A
    // printer without an assignment starts with nothing chosen.
    this.installed.set(onCable ? (this.cables.cables()[printer.ip] ?? '') : '');
    if (this.isDesktop) void this.findInstalled();
  }

  protected connect(onCable: boolean): void {
    // The list is null while a search runs, and null is not an empty list, so switching back and
    // forth starts no second search.
    this.onCable.set(onCable);
    // Whoever comes back here may have installed the missing printer meanwhile.
    if (onCable && this.installedPrinters()?.length === 0) void this.findInstalled();
  }

  protected async save(event: Event): Promise<void> {
    // Without this the browser would submit the form itself and load the page anew.
    event.preventDefault();
    // Trimmed first, so a name of spaces alone counts as missing.
    const name = this.name().trim();
    // Number pads of some languages have a comma in the place of the point.
    const ip = this.address().trim().replaceAll(',', '.');
    const edited = this.printer();

    if (!name) return this.refuse(event, 'name', 'NAME_REQUIRED');
    if (this.editor.isNameTaken(name, edited)) return this.refuse(event, 'name', 'NAME_TAKEN');
    // The connection decides which field is checked: an address left over from before the switch
    // cannot block a cable printer, nor a chosen cable printer a network one.
    if (this.onCable()) {
      if (!this.installed()) return this.refuse(event, 'installed', 'USB_REQUIRED');
      if (await this.editor.saveCablePrinter(name, this.installed(), edited)) this.closed.emit();
      return;
    }
    // The commas are points by now: 192,168,1,50 is checked and saved as 192.168.1.50. An empty
    // field gets its own message, before the check of the form.
    if (!ip) return this.refuse(event, 'address', 'IP_REQUIRED');
    if (!isIpv4(ip)) return this.refuse(event, 'address', 'IP_INVALID');
    if (await this.editor.saveNetworkPrinter({ name, ip }, edited)) this.closed.emit();
  }

  protected async delete(printer: ReceiptPrinter): Promise<void> {
    const sure = await this.confirm.ask({
      title: this.translations.text('SETTINGS.ORDER_RECEIPT.DELETE_PRINTER_QUESTION', { name: printer.name }),
      text: this.translations.text('SETTINGS.ORDER_RECEIPT.DELETE_PRINTER_TEXT'),
      confirm: this.translations.text('COMMON.DELETE'),
      danger: true,
    });
    // Without a yes the editor is not called at all, and a failed delete leaves the window open.
    if (sure && (await this.editor.deletePrinter(printer))) this.closed.emit();
  }

  private async findInstalled(): Promise<void> {
    // Emptied first, so that an older list does not pass for the new answer while the search runs.
    this.installedPrinters.set(null);
    this.installedPrinters.set(await this.cables.installedPrinters());
  }

  /**
   * Expects the form's submit event, since the control is looked up in event.target. A control
   * that is not on screen gives null and is simply not focused; the notice comes all the same.
   */
  private refuse(event: Event, field: 'name' | 'address' | 'installed', reason: string): void {
    this.invalid.set(field);
    ((event.target as HTMLFormElement).elements.namedItem(field) as HTMLElement | null)?.focus();
    this.notice.show('error', `SETTINGS.ORDER_RECEIPT.VALIDATION.${reason}`);
  }
}
