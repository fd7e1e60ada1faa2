/*
 * Shows the marketplace order of one desk and reports picking, invoicing and missing goods for it.
 * A new desk id clears what was shown and loads again, and only the latest load may write its
 * result. The three reports share one path, which lets a single write run at a time, follows it to
 * its end and then shows the order from the answer or reads it anew. The invoice and missing-goods
 * forms keep their input in signals that are reset whenever a form is toggled.
 */
import {
  ChangeDetectionStrategy,
  Component,
  computed,
  effect,
  inject,
  input,
  signal,
  untracked,
} from '@angular/core';
import { OrderToasts } from '../../basket/order-toasts';
import { TranslatePipe, Translations } from '../../core/languages/translations';
import { sameRecord } from '../../core/records/same-record';
import { followWrite } from '../../core/requests/follow-write';
import { LineIconComponent } from '../../shell/drawings/line-icon.component';
import { IconButtonComponent } from '../../shell/widgets/icon-button.component';
import { ConfirmService } from '../../shell/window/confirm.service';
import { TrendyolEticaretApiService } from './trendyol-eticaret-api.service';
import {
  TrendyolAction,
  TrendyolEticaretActionRequest,
  TrendyolEticaretAnswer,
  TrendyolEticaretLine,
  TrendyolEticaretOrder,
  UNSUPPLIED_REASONS,
  allowsAction,
  isKnownStatus,
} from './trendyol-eticaret-order';

/** Without a word of the server for so long, nobody waits for one any more. */
const GIVE_UP_MS = 120_000;

/** The marketplace order behind a desk, and what the business tells the marketplace about it. */
@Component({
  selector: 'app-trendyol-eticaret-desk-panel',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [IconButtonComponent, LineIconComponent, TranslatePipe],
  templateUrl: './trendyol-eticaret-desk-panel.component.html',
  styleUrl: './trendyol-eticaret-desk-panel.component.css',
})
export class TrendyolEticaretDeskPanelComponent {
  private readonly api = inject(TrendyolEticaretApiService);
  private readonly toasts = inject(OrderToasts);
  private readonly confirm = inject(ConfirmService);
  private readonly translations = inject(Translations);

  readonly deskId = input.required<string>();

  protected readonly loading = signal(false);
  protected readonly busy = signal(false);
  protected readonly error = signal('');
  protected readonly order = signal<TrendyolEticaretOrder | null>(null);
  protected readonly watchOnly = signal(false);
  protected readonly form = signal<'none' | 'invoice' | 'unsupplied'>('none');
  protected readonly invoiceNo = signal('');
  protected readonly reasonId = signal<number | null>(null);
  /**
   * Keyed by line_id; a line without an entry counts as 0.
   */
  private readonly unsuppliedQty = signal<ReadonlyMap<string | number, number>>(new Map());

  protected readonly statusLabel = computed(() => {
    const status = this.order()?.status ?? '';
    // A known status is looked up in capitals, so ReadyToShip becomes STATUS.READYTOSHIP. An
    // unknown one is shown as it came, and an empty one as a dash.
    return isKnownStatus(status) ? this.text(`STATUS.${status.toUpperCase()}`) : status || '-';
  });
  protected readonly reasons = UNSUPPLIED_REASONS;
  private loads = 0;

  constructor() {
    effect(() => {
      const deskId = this.deskId();
      // Untracked, so that only a new desk id starts this again, and not the signals that are read
      // while loading.
      untracked(() => this.open(deskId));
    });
  }

  protected refresh(): void {
    void this.load(this.deskId());
  }

  protected canDo(action: TrendyolAction): boolean {
    return !this.watchOnly() && !this.busy() && allowsAction(this.order(), action);
  }

  protected openForm(form: 'invoice' | 'unsupplied'): void {
    // Asking for the form that is open closes it. Either way the input below starts afresh, with
    // the invoice number the order already has.
    this.form.update((open) => (open === form ? 'none' : form));
    this.invoiceNo.set(this.order()?.fatura_no ?? '');
    this.reasonId.set(null);
    this.unsuppliedQty.set(new Map());
  }

  protected qty({ line_id }: TrendyolEticaretLine): number {
    return this.unsuppliedQty().get(line_id) ?? 0;
  }

  /** Gives what was made of the typed value, for the field to show. */
  protected setQty({ line_id, adet }: TrendyolEticaretLine, typed: string): string {
    // With adet 3, "2.7" gives 2, "9" gives 3, and "-1" or "abc" gives 0: NaN falls to 0 before
    // the limits apply.
    const count = Math.min(Math.max(Math.floor(Number(typed)) || 0, 0), adet);
    // A signal compares by identity, so the map is copied; changing the old one in place would
    // notify nobody.
    this.unsuppliedQty.update((counts) => new Map(counts).set(line_id, count));
    return String(count);
  }

  protected picking(): Promise<void> {
    return this.run({ desk_id: this.deskId(), islem: 'picking' }, 'PICKING_DONE');
  }

  protected async invoiced(): Promise<void> {
    const fatura_no = this.invoiceNo().trim();
    if (!fatura_no) return this.refuse('INVOICE_REQUIRED');
    await this.run({ desk_id: this.deskId(), islem: 'invoiced', fatura_no }, 'INVOICED_DONE');
  }

  protected async unsupplied(): Promise<void> {
    // Desk, lines and reason are read before the question is asked, so the request carries what
    // the question named, even if the input changes while it stands open.
    const desk_id = this.deskId();
    const satirlar = (this.order()?.satirlar ?? [])
      .map((line) => ({ line_id: line.line_id, adet: this.qty(line) }))
      .filter(({ adet }) => adet > 0);
    const reason_id = this.reasonId();
    if (!satirlar.length) return this.refuse('LINES_REQUIRED');
    if (!reason_id) return this.refuse('REASON_REQUIRED');
    // Counts pieces, not lines: 2 of one and 1 of another ask about 3.
    const count = satirlar.reduce((sum, { adet }) => sum + adet, 0);
    const isSure = await this.confirm.ask({
      title: this.text('UNSUPPLIED'),
      text: this.text('UNSUPPLIED_CONFIRM', { count, reason: this.text(`REASON.${reason_id}`) }),
      confirm: this.text('UNSUPPLIED_SEND'),
      danger: true,
    });
    if (isSure) await this.run({ desk_id, islem: 'unsupplied', reason_id, satirlar }, 'UNSUPPLIED_DONE');
  }

  private open(deskId: string): void {
    // Has to be cleared here, since an answer without an order leaves the shown one standing.
    this.order.set(null);
    this.watchOnly.set(false);
    this.form.set('none');
    void this.load(deskId);
  }

  private async load(deskId: string): Promise<void> {
    // If desk A starts load 1 and desk B load 2, the late answer for A finds 1 against 2 and is
    // dropped. The loading flag is then left to load 2.
    const turn = ++this.loads;
    this.loading.set(true);
    this.error.set('');
    // A failure becomes its message, so a string below means an error and an object means an
    // answer.
    const said = await this.api.getOrder(deskId).catch((error: unknown) => {
      return TrendyolEticaretApiService.errorMessage(error, this.text('LOAD_FAILED'));
    });
    if (turn !== this.loads) return;
    this.loading.set(false);
    if (typeof said === 'string') this.error.set(said);
    else this.applyResponse(said);
  }

  private applyResponse({ order, sadece_izle }: TrendyolEticaretAnswer): void {
    if (order) this.order.set(order);
    // Null leaves the flag as it was; only a clear yes or no changes it.
    if (sadece_izle !== null) this.watchOnly.set(sadece_izle);
  }

  private async run(body: TrendyolEticaretActionRequest, done: string): Promise<void> {
    const before = this.order();
    // Without a loaded order there is nothing to compare with afterwards, so nothing is sent.
    if (this.busy() || !before) return;
    this.busy.set(true);
    // What the marketplace was told once cannot be taken back: the order tells whether it was.
    const look = async () => {
      const { order } = await this.api.getOrder(body.desk_id);
      if (!order) return false;
      // Missing goods may be reported in every state that takes any action, so being still allowed
      // proves nothing; changed lines do. The other two are no longer allowed once done: Picking
      // refuses picking, and Invoiced refuses invoiced.
      if (body.islem === 'unsupplied') return !sameRecord(order.satirlar, before.satirlar);
      return !allowsAction(order, body.islem);
    };
    const signal = AbortSignal.timeout(GIVE_UP_MS);
    const end = await followWrite(this.api.action(body), look, { signal }).fate;
    this.busy.set(false);
    if (end.is !== 'done') {
      // Only a refusal brings words of the server; any other end falls back to the general text.
      const refusal = end.is === 'refused' && end.refusal;
      return this.toasts.error(TrendyolEticaretApiService.errorMessage(refusal, this.text('ACTION_FAILED')));
    }
    this.toasts.success(this.text(done));
    // The success is told even if another desk is shown by now, but that desk's form and order
    // stay untouched.
    if (body.desk_id !== this.deskId()) return;
    this.form.set('none');
    // An end can be done without an answer to show; the order is then read again.
    if (end.answer) this.applyResponse(end.answer);
    else this.refresh();
  }

  private refuse(text: string): void {
    this.toasts.error(this.text(text));
  }

  private text(key: string, params?: Record<string, string | number>): string {
    return this.translations.text(`ORDERS_V2.MARKETPLACE.${key}`, params);
  }
}
