/*
 * Asks in up to three views how the open rest of a receipt is paid, and hands the shares back as
 * one list. The state lives in a ResumeDraft that the window provides for itself, filled from the
 * request on init. The computed signals derive view, label and readiness from that draft, and
 * confirm moves it one step on until the last share is in.
 */
import { ChangeDetectionStrategy, Component, OnInit, computed, inject, input, output } from '@angular/core';
import { TranslatePipe } from '../../core/languages/translations';
import { LayoutService } from '../../shell/layout/layout.service';
import { IconButtonComponent } from '../../shell/widgets/icon-button.component';
import { WindowHeaderComponent } from '../../shell/widgets/window-header.component';
import { WindowComponent } from '../../shell/window/window.component';
import { PaysList } from '../payment';
import { AmountDraft } from '../payment-modal/amount-draft';
import { AmountEntryComponent } from '../payment-modal/amount-entry.component';
import { MethodBrandsComponent } from '../payment-modal/method-brands.component';
import { MethodTilesComponent } from '../payment-modal/method-tiles.component';
import { PaymentSharesComponent } from '../payment-modal/payment-shares.component';
import { ResumeDraft, ResumeRequest } from './resume-draft';
import { ResumeSummaryComponent } from './resume-summary.component';

/** Asks how the rest of a receipt is paid of which a device has taken a part. Nothing beside the window closes it. */
@Component({
  selector: 'app-ingenico-resume-modal',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [
    AmountEntryComponent,
    IconButtonComponent,
    MethodBrandsComponent,
    MethodTilesComponent,
    PaymentSharesComponent,
    ResumeSummaryComponent,
    TranslatePipe,
    WindowComponent,
    WindowHeaderComponent,
  ],
  templateUrl: './ingenico-resume-modal.component.html',
  styleUrls: ['../payment-modal/payment-modal.component.css', './ingenico-resume-modal.component.css'],
  providers: [ResumeDraft, { provide: AmountDraft, useExisting: ResumeDraft }],
})
export class IngenicoResumeModalComponent implements OnInit {
  /**
   * The providers alias AmountDraft to this same instance, so a child that injects AmountDraft
   * changes the draft that confirm reads.
   */
  protected readonly draft = inject(ResumeDraft);
  protected readonly isSheet = inject(LayoutService).isSheet;

  readonly request = input.required<ResumeRequest>();
  readonly confirmed = output<PaysList>();
  readonly closed = output<void>();

  /**
   * An open tile wins over the amount, so brands show even when the shares are already complete.
   */
  protected readonly view = computed(() => {
    if (this.draft.tile()) return 'brands';
    return this.draft.isComplete() ? 'complete' : 'amount';
  });
  protected readonly back = computed(() => (this.draft.tile() ? () => this.draft.tile.set(null) : null));
  protected readonly primaryLabel = computed(() => {
    if (this.draft.tile()) return 'COMMON.SELECT';
    return `ORDERS_V2.INGENICO.${this.draft.isLast() ? 'RESUME_SEND' : 'RESUME_ADD'}`;
  });
  protected readonly isReady = computed(() =>
    this.draft.tile() ? !!this.draft.method() : this.draft.isComplete() || this.draft.canAdd(),
  );

  /**
   * A required input can't be read during construction; Angular throws until it is bound, so the
   * draft begins here.
   */
  ngOnInit(): void {
    this.draft.begin(this.request());
  }

  protected confirm(): void {
    const { draft } = this;
    if (!this.isReady()) return;
    // With a tile open, confirming only accepts the brand and goes back to the amount; nothing is
    // added or emitted.
    if (draft.tile()) return draft.tile.set(null);
    // Read before addShare, which changes the draft this answer is taken from.
    const isLast = draft.isLast();
    if (!draft.isComplete()) draft.addShare();
    if (isLast) this.confirmed.emit(draft.pays());
  }
}
