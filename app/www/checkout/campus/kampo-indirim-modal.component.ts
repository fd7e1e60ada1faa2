import {
  ChangeDetectionStrategy,
  Component,
  OnInit,
  computed,
  effect,
  inject,
  input,
  output,
} from '@angular/core';
import { AppCurrencyPipe } from '../../core/formats/app-currency.pipe';
import { TranslatePipe, Translations } from '../../core/languages/translations';
import { LineIconComponent } from '../../shell/drawings/line-icon.component';
import { CloseButtonComponent } from '../../shell/widgets/close-button.component';
import { IconButtonComponent } from '../../shell/widgets/icon-button.component';
import { WindowHeaderComponent } from '../../shell/widgets/window-header.component';
import { WindowComponent } from '../../shell/window/window.component';
import { KampoDialog, KampoStep } from './kampo-dialog';

interface PersonRow {
  id: string;
  ad: string;
  harf: string;
  tutar: number;
  durum: string;
  /** Its place among those who wait for a word; null for who has paid. */
  aday: number | null;
}

const text = (key: string): string => `ORDERS_PAVO.KAMPO_YENI.${key}`;

const STEP_TEXTS: Partial<Record<KampoStep, string>> = {
  okutuluyor: 'OKUTULUYOR',
  dogrulaniyor: 'DOGRULANIYOR',
  aliniyor: 'ALINIYOR',
  yaziliyor: 'YAZILIYOR',
  kapatiliyor: 'KAPATILIYOR',
};

/** People of a campus pay a desk's meals, one code after the other. */
@Component({
  selector: 'app-kampo-indirim-modal',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [
    AppCurrencyPipe,
    CloseButtonComponent,
    IconButtonComponent,
    LineIconComponent,
    TranslatePipe,
    WindowComponent,
    WindowHeaderComponent,
  ],
  templateUrl: './kampo-indirim-modal.component.html',
  styleUrl: './kampo-indirim-modal.component.css',
})
export class KampoIndirimModalComponent implements OnInit {
  private readonly translations = inject(Translations);

  readonly dialog = input.required<KampoDialog>();
  readonly closed = output<void>();

  protected readonly title = computed(() => text(this.dialog().kapli() ? 'TITLE_KAPLI' : 'TITLE'));
  protected readonly adimMetni = computed(() => {
    const step = this.dialog().adim();
    const isMeal = step === 'aliniyor' && this.dialog().kapli();
    return text(isMeal ? 'ALINIYOR_KAPLI' : (STEP_TEXTS[step] ?? 'HAZIRLANIYOR'));
  });
  protected readonly kisiler = computed(() => this.readPeople());
  /** How much of the check is covered, and how much would be, in percent. */
  protected readonly kapsama = computed(() => {
    const { ozet, toplamIndirim, adayToplami } = this.dialog();
    const total = ozet()?.toplam ?? 0;
    if (total <= 0) return { applied: 0, waiting: 0 };
    const applied = Math.min(100, (toplamIndirim() / total) * 100);
    return { applied, waiting: Math.min(100 - applied, (adayToplami() / total) * 100) };
  });
  protected readonly hasMainAction = computed(() => {
    const { onaylanabilir, kapatilabilir, kalanVar } = this.dialog();
    return onaylanabilir() || kapatilabilir() || kalanVar();
  });

  constructor() {
    effect(() => {
      if (!this.dialog().acik()) this.closed.emit();
    });
  }

  ngOnInit(): void {
    void this.dialog().ac();
  }

  private readPeople(): PersonRow[] {
    const { kapli, odenenler, ozet, adaylar, adayTutarlari } = this.dialog();
    const label = (key: string) => this.translations.text(text(key));
    const done = kapli() ? odenenler() : (ozet()?.haklar ?? []);
    return [
      ...done.map((right, i) => {
        const ad = right.ad || label('PERSONEL');
        const state = label(kapli() ? 'ODENDI' : 'UYGULANDI');
        const durum = [right['urun'], state].filter(Boolean).join(' · ');
        return {
          id: right.request_id || `h${i}`,
          ad,
          harf: initials(ad),
          tutar: right.tutar,
          durum,
          aday: null,
        };
      }),
      ...adaylar().map(({ ad, uni }, i) => ({
        id: `a${i}-${uni}`,
        ad,
        harf: initials(ad),
        tutar: adayTutarlari()[i],
        durum: label('ONAY_BEKLIYOR'),
        aday: i,
      })),
    ];
  }
}

function initials(name: string): string {
  const words = name.trim().split(/\s+/).slice(0, 2);
  return words.map(([letter = '']) => letter.toLocaleUpperCase('tr')).join('') || '?';
}
