/*
 * Collects the details of an invoice for an Ingenico device and emits them, without storing
 * anything itself. The fields start from the existing invoice, or from defaults, and can then be
 * overwritten. The kind of the tax number drives the rest: it proposes the source, allows saving,
 * and decides under which key the number is emitted. The caller gets either an invoice or null for
 * removal through confirmed.
 */
import {
  ChangeDetectionStrategy,
  Component,
  computed,
  inject,
  input,
  linkedSignal,
  output,
  signal,
} from '@angular/core';
import { TranslatePipe, Translations } from '../../core/languages/translations';
import { serverNow } from '../../core/session/server-clock';
import { Choice, ChoiceFieldComponent } from '../../shell/widgets/choice-field.component';
import { TextFieldComponent } from '../../shell/widgets/text-field.component';
import { IngenicoInvoice, IngenicoInvoiceSource } from './ingenico-invoice';
import { InvoiceWindowComponent } from './invoice-window.component';
import { TaxNumberFieldComponent } from './tax-number-field.component';
import { formatTaxNumber, taxNumberKind } from './tax-number';
import { oneLine } from './taxpayer';

const SOURCES: readonly Choice<IngenicoInvoiceSource>[] = [
  { value: 1, text: 'ORDERS_V2.INGENICO_INVOICE.SOURCE_EFATURA' },
  { value: 2, text: 'ORDERS_V2.INGENICO_INVOICE.SOURCE_EARSIV' },
  { value: 0, text: 'ORDERS_V2.INGENICO_INVOICE.SOURCE_PAPER' },
];

/** Asks for the invoice that the device names on its slip. */
@Component({
  selector: 'app-ingenico-invoice-modal',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [
    ChoiceFieldComponent,
    InvoiceWindowComponent,
    TaxNumberFieldComponent,
    TextFieldComponent,
    TranslatePipe,
  ],
  templateUrl: './ingenico-invoice-modal.component.html',
})
export class IngenicoInvoiceModalComponent {
  private readonly translations = inject(Translations);

  /** The one that is changed. */
  readonly existing = input.required<IngenicoInvoice | null>();
  readonly total = input.required<number>();
  readonly isRequired = input.required<boolean>();
  /** `invoice` is null when there shall be none any more. */
  readonly confirmed = output<{ invoice: IngenicoInvoice | null }>();
  readonly closed = output<void>();

  protected readonly sources = SOURCES;
  /**
   * A linked signal, because the input is not there yet at construction; it starts from the
   * existing invoice and can still be typed over.
   */
  protected readonly taxNumber = linkedSignal(() => this.existing()?.vkNo ?? this.existing()?.tckNo ?? '');
  protected readonly name = linkedSignal(() => this.existing()?.name ?? '');
  protected readonly invoiceNo = linkedSignal(() => this.existing()?.no ?? '');
  /**
   * An empty date falls back to today as well, not just a missing one.
   */
  protected readonly date = linkedSignal(() => this.existing()?.date || todayIsoDate());
  protected readonly irsaliye = linkedSignal(() => this.existing()?.irsaliye ?? false);
  /**
   * Null until somebody picks; from then on the choice no longer follows the tax number.
   */
  private readonly pickedSource = linkedSignal(() => this.existing()?.source ?? null);
  protected readonly error = signal<string | null>(null);

  protected readonly kind = computed(() => taxNumberKind(this.taxNumber()));
  /**
   * Without a choice a person gets 2 and everybody else 1. Paper is 0, which ?? keeps and || would
   * replace.
   */
  protected readonly source = computed(() => this.pickedSource() ?? (this.kind() === 'gercek' ? 2 : 1));
  /**
   * Empty is allowed, and so are up to 24 characters: FSD12/A passes, FSD12_A does not.
   */
  protected readonly noValid = computed(() => /^[A-Z\d/-]{0,24}$/.test(this.invoiceNo()));
  protected readonly canSave = computed(() => !!this.kind() && this.noValid() && !!this.date());
  protected readonly buyer = computed(() => {
    const kind = this.kind();
    if (!kind) return [];
    const short = kind === 'gercek' ? 'TCKN_SHORT' : 'VKN_SHORT';
    const number = `${this.translations.text(`ORDERS_V2.INVOICE_MODAL.${short}`)} ${formatTaxNumber(this.taxNumber())}`;
    const source = SOURCES.find(({ value }) => value === this.source())!;
    // Without a name its line drops out and the number comes first.
    return [oneLine(this.name()), number, this.translations.text(source.text)].filter(Boolean);
  });

  protected pick(source: IngenicoInvoiceSource): void {
    this.pickedSource.set(source);
  }

  /** The field shows the number as the device takes it. */
  protected typeNo(field: HTMLInputElement): void {
    // Capitals alone would leave a dotted İ, which the check refuses, so it becomes a plain I:
    // "fsd 12/a" ends as FSD12/A.
    const no = field.value.toUpperCase().replaceAll('İ', 'I').replace(/\s/g, '');
    // Written back by hand: when the cleaned text equals the former one the signal does not
    // change, and a binding would leave the typed space standing.
    field.value = no;
    this.invoiceNo.set(no);
    this.error.set(null);
  }

  protected save(): void {
    const kind = this.kind();
    // Checked here as well, so that a save without a valid number names the reason instead of
    // emitting.
    if (!kind) return this.error.set('ORDERS_V2.INVOICE_MODAL.ERR_NUMBER');
    if (!this.noValid()) return this.error.set('ORDERS_V2.INGENICO_INVOICE.ERR_NO');
    if (!this.date()) return;
    // A name of nothing but spaces is left out of the invoice altogether.
    const name = oneLine(this.name());
    this.confirmed.emit({
      invoice: {
        source: this.source(),
        no: this.invoiceNo(),
        date: this.date(),
        irsaliye: this.irsaliye(),
        ...(name && { name }),
        [kind === 'gercek' ? 'tckNo' : 'vkNo']: this.taxNumber(),
      },
    });
  }
}

/** The day on the wall, not that of Greenwich; a till whose date is wrong would put that on the paper. */
function todayIsoDate(): string {
  // The getters below use the device's time zone. At 01:00 in a zone three hours ahead,
  // toISOString would still give the day before.
  const now = new Date(serverNow());
  // Months count from 0, hence the 1; the fifth of March becomes 03 and 05.
  const [month, day] = [now.getMonth() + 1, now.getDate()].map((part) => String(part).padStart(2, '0'));
  return `${now.getFullYear()}-${month}-${day}`;
}
