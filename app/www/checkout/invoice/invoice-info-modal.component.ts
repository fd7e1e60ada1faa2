/*
 * Collects the buyer of a Pavo invoice and emits it to the caller. Each new number goes to the
 * lookup, whose state decides whether the name comes from the taxpayer found or from the field
 * filled in by hand, and whether the address is shown. An address remembered for a number is
 * filled in with it, while a typed one survives corrections of the number. Saving checks
 * everything in order, remembers the address and emits the invoice; null is emitted when there
 * shall be none.
 */
import {
  ChangeDetectionStrategy,
  Component,
  ElementRef,
  Injector,
  OnInit,
  afterNextRender,
  computed,
  inject,
  input,
  linkedSignal,
  output,
  signal,
  viewChild,
} from '@angular/core';
import { TranslatePipe, Translations } from '../../core/languages/translations';
import { LineIconComponent } from '../../shell/drawings/line-icon.component';
import { TextFieldComponent } from '../../shell/widgets/text-field.component';
import { BuyerAddressComponent } from './buyer-address.component';
import { InvoiceInfo } from './invoice-info';
import { InvoiceWindowComponent } from './invoice-window.component';
import { namedProvince } from './provinces';
import { recentAddress, rememberAddress } from './recent-addresses';
import { TaxNumberFieldComponent } from './tax-number-field.component';
import { formatTaxNumber, taxNumberKind } from './tax-number';
import { oneLine } from './taxpayer';
import { TaxpayerLookup } from './taxpayer-lookup';

/** Asks for whom a payment on a Pavo terminal is invoiced. What the tax office knows need not be typed. */
@Component({
  selector: 'app-invoice-info-modal',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [
    BuyerAddressComponent,
    InvoiceWindowComponent,
    LineIconComponent,
    TaxNumberFieldComponent,
    TextFieldComponent,
    TranslatePipe,
  ],
  templateUrl: './invoice-info-modal.component.html',
  styleUrl: './invoice-info-modal.component.css',
  providers: [TaxpayerLookup],
})
export class InvoiceInfoModalComponent implements OnInit {
  protected readonly lookup = inject(TaxpayerLookup);
  private readonly translations = inject(Translations);
  private readonly injector = inject(Injector);
  /**
   * Read as an element, not as the component, so that the input inside it can be focused.
   */
  private readonly nameField = viewChild<TextFieldComponent, ElementRef<HTMLElement>>('name', {
    read: ElementRef,
  });

  /** The one that is changed. */
  readonly existing = input.required<InvoiceInfo | null>();
  readonly total = input.required<number>();
  readonly isRequired = input.required<boolean>();
  /** `invoice` is null when there shall be none any more. */
  readonly confirmed = output<{ invoice: InvoiceInfo | null }>();
  readonly closed = output<void>();

  protected readonly taxNumber = signal('');
  protected readonly il = signal('');
  protected readonly ilce = signal('');
  protected readonly error = signal<string | null>(null);

  /** The address came with the number, and goes with it. */
  private isRemembered = false;
  private readonly taxpayer = this.lookup.taxpayer;
  /**
   * Starts with the first name found; one that is chosen holds until the lookup gives another
   * taxpayer.
   */
  protected readonly selectedName = linkedSignal(() => this.taxpayer()?.names[0]?.name ?? '');
  protected readonly vergiDairesi = linkedSignal(() => this.taxpayer()?.office ?? '');
  /** Stays while a digit of the number is put right. */
  protected readonly manualName = linkedSignal(() => this.existing()?.unvan ?? '');

  protected readonly kind = computed(() => taxNumberKind(this.taxNumber()));
  /**
   * In the other states there is no name to go with an address yet, so saving is barred too.
   */
  protected readonly showAddress = computed(() => ['found', 'manual'].includes(this.lookup.state()));
  /**
   * Both names are kept side by side, and only the one that fits the state counts.
   */
  private readonly invoiceName = computed(() =>
    oneLine(this.lookup.state() === 'manual' ? this.manualName() : this.selectedName()),
  );
  protected readonly canSave = computed(
    () => !!this.kind() && this.showAddress() && !!this.invoiceName() && this.hasAddress(),
  );

  protected readonly buyer = computed(() => {
    // The preview stays empty until there is a name; office and address join it as soon as they
    // are filled in.
    if (!this.showAddress() || !this.invoiceName()) return [];
    const short = this.kind() === 'gercek' ? 'TCKN_SHORT' : 'VKN_SHORT';
    const office = this.vergiDairesi().trim();
    return [
      this.invoiceName(),
      `${this.text(short)} ${formatTaxNumber(this.taxNumber())}`,
      office && this.text('TAX_OFFICE_SHORT', { name: office }),
      this.hasAddress() ? `${this.ilce().trim()} / ${this.il().trim()}` : '',
    ].filter(Boolean);
  });

  /**
   * Inputs cannot be read in the constructor, so an existing invoice is taken over here.
   */
  ngOnInit(): void {
    const invoice = this.existing();
    if (!invoice) return;
    this.taxNumber.set(invoice.vkNo ?? invoice.tckNo ?? '');
    this.il.set(invoice.il);
    this.ilce.set(invoice.ilce);
    // The address belongs to the old number, so another number replaces or clears it.
    this.isRemembered = true;
    // The old invoice is handed over in the shape of a lookup result, so its name and office fill
    // the same signals as a found taxpayer.
    this.lookup.start({
      names: [{ name: invoice.unvan, kind: invoice.vkNo ? 'title' : 'person' }],
      office: invoice.vergi_dairesi,
      officeCode: invoice.vergi_dairesi_kodu ?? '',
      inactive: '',
    });
  }

  protected enterNumber(number: string): void {
    // The same number again must not restart the lookup or overwrite the address.
    if (number === this.taxNumber()) return;
    this.taxNumber.set(number);
    this.error.set(null);
    this.lookup.follow(number);
    // An incomplete number has no kind and therefore no address.
    const address = this.kind() && recentAddress(number);
    // Once set this stays until the address is edited by hand. After 1000000014 has filled in Bolu
    // and Gerede, a number without a remembered address empties both fields.
    this.isRemembered ||= !!address;
    // What somebody has typed stays while a digit of the number is put right.
    if (!this.isRemembered) return;
    this.il.set(address?.il ?? '');
    this.ilce.set(address?.ilce ?? '');
  }

  /**
   * From now on the address is the person's own, and only a number with a remembered address
   * replaces it.
   */
  protected changeAddress(): void {
    this.isRemembered = false;
    this.error.set(null);
  }

  protected choose(name: string): void {
    this.selectedName.set(name);
    this.error.set(null);
  }

  protected enterManually(): void {
    this.lookup.enterManually();
    this.error.set(null);
    const focusName = () => this.nameField()?.nativeElement.querySelector('input')?.focus();
    // The name field appears only after the new state is rendered, so focusing at once would miss
    // it. The injector is passed because an event handler has no injection context.
    afterNextRender(focusName, { injector: this.injector });
  }

  protected save(): void {
    const [kind, name] = [this.kind(), this.invoiceName()];
    const wrong = this.whatIsWrong();
    // whatIsWrong reports a missing kind itself; testing it here again also tells the compiler
    // that it is set below.
    if (wrong || !kind) return this.error.set(`ORDERS_V2.INVOICE_MODAL.${wrong ?? 'ERR_NUMBER'}`);
    // The province field completes its name only 150 ms after it is left, so a quick save has to
    // do it here too.
    const address = { il: namedProvince(this.il().trim()), ilce: this.ilce().trim() };
    const office = this.vergiDairesi().trim();
    // The code belongs to the office that the lookup has named.
    const code = this.taxpayer()?.office === office && this.taxpayer()?.officeCode;
    // Stored with the completed province, so the next invoice for this number starts with the
    // address filled in.
    rememberAddress(this.taxNumber(), address);
    this.confirmed.emit({
      invoice: {
        unvan: name,
        vergi_dairesi: office,
        ...(code && { vergi_dairesi_kodu: code }),
        ...address,
        is_efatura_merchant: kind === 'tuzel',
        [kind === 'gercek' ? 'tckNo' : 'vkNo']: this.taxNumber(),
      },
    });
  }

  /**
   * The first fault found is the one shown: number, then name, then address.
   */
  private whatIsWrong(): string | null {
    const isPerson = this.kind() === 'gercek';
    const name = this.invoiceName();
    if (!this.kind()) return 'ERR_NUMBER';
    if (!name || !this.showAddress()) return isPerson ? 'ERR_NAME' : 'ERR_TITLE';
    // The name is already reduced to one line, so a space in it means at least two words.
    if (isPerson && !name.includes(' ')) return 'ERR_NAME_SURNAME';
    return this.hasAddress() ? null : 'ERR_CITY';
  }

  /**
   * Both parts are needed, and spaces alone do not count.
   */
  private hasAddress(): boolean {
    return !!this.il().trim() && !!this.ilce().trim();
  }

  private text(name: string, params?: Record<string, string>): string {
    return this.translations.text(`ORDERS_V2.INVOICE_MODAL.${name}`, params);
  }
}
