import {
  ChangeDetectionStrategy,
  Component,
  ElementRef,
  Injector,
  afterNextRender,
  computed,
  inject,
  output,
  signal,
  viewChild,
} from '@angular/core';
import { AppCurrencyPipe } from '../../core/formats/app-currency.pipe';
import { CurrencyStateService } from '../../core/formats/currency-state.service';
import { roundMoney } from '../../core/formats/round-money';
import { typedAmount } from '../../core/formats/typed-amount';
import { TranslatePipe, Translations } from '../../core/languages/translations';
import { KasaDurumu, RestSettingsService } from '../../core/settings/rest-settings.service';
import { formatKeypadAmount } from '../../shell/keypad/keypad-text';
import { BusyButtonComponent } from '../../shell/widgets/busy-button.component';
import { CloseButtonComponent } from '../../shell/widgets/close-button.component';
import { WindowHeaderComponent } from '../../shell/widgets/window-header.component';
import { ConfirmService } from '../../shell/window/confirm.service';
import { WindowComponent } from '../../shell/window/window.component';

/** Whoever goes home counts the cash and says how much stays in the till. */
@Component({
  selector: 'app-kasa-devri-modal',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [
    AppCurrencyPipe,
    BusyButtonComponent,
    CloseButtonComponent,
    TranslatePipe,
    WindowComponent,
    WindowHeaderComponent,
  ],
  templateUrl: './kasa-devri-modal.component.html',
})
export class KasaDevriModalComponent {
  private readonly settings = inject(RestSettingsService);
  private readonly confirm = inject(ConfirmService);
  private readonly translations = inject(Translations);
  private readonly currency = inject(CurrencyStateService);

  private readonly injector = inject(Injector);
  private readonly amountField = viewChild<ElementRef<HTMLInputElement>>('amountField');

  readonly closed = output<void>();

  protected readonly isLoading = signal(true);
  protected readonly isSaving = signal(false);
  /** Null when the server did not say: then nobody can tell a difference. */
  protected readonly durum = signal<KasaDurumu | null>(null);
  /** When the window was opened. */
  private expectedAtFirst: number | null = null;
  /** As typed. */
  protected readonly tutar = signal('');
  /** Somebody has begun to write the amount, and may put the cursor where he likes. */
  protected isTyping = false;
  protected readonly sayilan = signal('');
  protected readonly sebep = signal('');

  protected readonly amount = computed(() => typedAmount(this.tutar()));
  private readonly counted = computed(() => typedAmount(this.sayilan()));
  protected readonly fark = computed(() => {
    const [durum, counted] = [this.durum(), this.counted()];
    return durum && counted !== null ? roundMoney(counted - durum.beklenen_nakit) : null;
  });
  /** The word beside it says already that it is missing. */
  protected readonly abs = Math.abs;
  protected readonly verdict = computed(() => {
    const fark = this.fark() ?? 0;
    return `SETTINGS.KASA_DEVRI.${fark > 0 ? 'FARK_FAZLA' : fark < 0 ? 'FARK_EKSIK' : 'FARK_YOK'}`;
  });

  constructor() {
    void this.load();
  }

  protected async save(event: Event): Promise<void> {
    event.preventDefault();
    const amount = this.amount();
    if (amount === null || this.isSaving()) return;
    this.isSaving.set(true);
    try {
      if (!(await this.isSure(amount))) return;
      await this.settings.saveKasaDevri(amount, this.sebep(), this.counted());
      this.closed.emit();
    } catch {
      // The person has read why, and everything typed stays.
    } finally {
      this.isSaving.set(false);
    }
  }

  /** Sales go on while somebody counts: the question names the difference of now, and what has changed since. */
  private async isSure(carriedOver: number): Promise<boolean> {
    if (this.counted() !== null) await this.load();
    const say = (key: string, amount = 0) =>
      this.translations.text(`SETTINGS.KASA_DEVRI.${key}`, {
        amount: this.currency.format(Math.abs(amount)),
      });
    const difference = this.fark();
    const change = difference ? roundMoney(this.durum()!.beklenen_nakit - this.expectedAtFirst!) : 0;
    const isSure = await this.confirm.ask({
      title: say('TITLE'),
      text: [
        `${say('DEVIR_TUTARI')}: ${this.currency.format(carriedOver)}`,
        change ? say(change > 0 ? 'EXPECTED_MORE' : 'EXPECTED_LESS', change) : say('ARE_YOU_SURE'),
        difference === null
          ? ''
          : `${this.translations.text(this.verdict())}: ${this.currency.format(Math.abs(difference))}`,
      ]
        .filter(Boolean)
        .join('\n'),
      confirm: say('SUBMIT'),
      ...(change && { cancel: say('COUNT_AGAIN') }),
    });
    if (!isSure && change) this.sayilan.set('');
    return isSure;
  }

  private async load(): Promise<void> {
    try {
      const durum = await this.settings.getKasaDurumu();
      this.durum.set(durum);
      this.expectedAtFirst ??= durum.beklenen_nakit;
      const carried = roundMoney(durum.kasadevri);
      if (carried > 0 && !this.tutar()) {
        this.tutar.set(formatKeypadAmount(carried));
        afterNextRender(() => this.selectAmount(), { injector: this.injector });
      }
    } catch {
      // The person has read that it can't be told now; the handover can be written down all the same.
    } finally {
      this.isLoading.set(false);
    }
  }

  /** What somebody types next takes the place of the amount that stands there. */
  protected selectAmount(): void {
    const field = this.amountField()?.nativeElement;
    if (!field || this.isTyping) return;
    // A browser puts the cursor where it was tapped once all have heard of the tap.
    setTimeout(() => field === document.activeElement && !this.isTyping && field.select());
  }
}
