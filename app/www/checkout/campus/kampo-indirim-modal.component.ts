/*
 * Opens a window on a `KampoDialog` that the parent hands in, and turns that dialog's signals into
 * what the template shows. The dialog holds the state; the computed values here only derive the
 * title, the step text, the rows of people and the coverage from it, so they follow its changes
 * under OnPush. Control goes the other way twice: the dialog is opened on init, and its closing is
 * passed on to the parent through `closed`.
 */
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
  name: string;
  initials: string;
  amount: number;
  state: string;
  /** Its place among those who wait for a word; null for who has paid. */
  candidate: number | null;
}

const text = (key: string): string => `ORDERS_PAVO.KAMPO_YENI.${key}`;

const STEP_TEXTS: Partial<Record<KampoStep, string>> = {
  scanning: 'OKUTULUYOR',
  checking: 'DOGRULANIYOR',
  taking: 'ALINIYOR',
  writing: 'YAZILIYOR',
  closing: 'KAPATILIYOR',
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

  protected readonly title = computed(() => text(this.dialog().paysMeals() ? 'TITLE_KAPLI' : 'TITLE'));
  protected readonly stepText = computed(() => {
    const step = this.dialog().step();
    const isMeal = step === 'taking' && this.dialog().paysMeals();
    // Only "taking" has a wording of its own for meals; a step without an entry in `STEP_TEXTS`
    // reads as being prepared.
    return text(isMeal ? 'ALINIYOR_KAPLI' : (STEP_TEXTS[step] ?? 'HAZIRLANIYOR'));
  });
  protected readonly people = computed(() => this.readPeople());
  /** How much of the check is covered, and how much would be, in percent. */
  protected readonly coverage = computed(() => {
    const { summary, discountTotal, candidateTotal } = this.dialog();
    const total = summary()?.total ?? 0;
    // Without a summary or with a total of zero there is nothing to divide by, so both shares are
    // 0.
    if (total <= 0) return { applied: 0, waiting: 0 };
    const applied = Math.min(100, (discountTotal() / total) * 100);
    // The waiting share gets only the room that is left, so both together never pass 100. With a
    // total of 200, 50 taken off and 180 waiting, applied is 25 and waiting is 75 instead of 90.
    return { applied, waiting: Math.min(100 - applied, (candidateTotal() / total) * 100) };
  });
  protected readonly hasMainAction = computed(() => {
    const { canTakeAll, canCloseDesk, canPayRest } = this.dialog();
    return canTakeAll() || canCloseDesk() || canPayRest();
  });

  constructor() {
    effect(() => {
      if (!this.dialog().isOpen()) this.closed.emit();
    });
  }

  ngOnInit(): void {
    // A required input can't be read in the constructor yet, so opening waits until here.
    void this.dialog().open();
  }

  private readPeople(): PersonRow[] {
    const { paysMeals, paidMeals, summary, candidates, candidateAmounts } = this.dialog();
    const label = (key: string) => this.translations.text(text(key));
    const done = paysMeals() ? paidMeals() : (summary()?.rights ?? []);
    // Who has paid comes first. The prefixes "h" and "a" keep made-up ids of the two groups apart,
    // and `candidate` is the index that `candidates` and `candidateAmounts` share.
    return [
      ...done.map((right, i) => {
        const name = right.ad || label('PERSONEL');
        const state = label(paysMeals() ? 'ODENDI' : 'UYGULANDI');
        return {
          id: right.request_id || `h${i}`,
          name,
          initials: initials(name),
          amount: right.tutar,
          state: [right['urun'], state].filter(Boolean).join(' · '),
          candidate: null,
        };
      }),
      ...candidates().map(({ name, uniId }, i) => ({
        id: `a${i}-${uniId}`,
        name,
        initials: initials(name),
        amount: candidateAmounts()[i],
        state: label('ONAY_BEKLIYOR'),
        candidate: i,
      })),
    ];
  }
}

/**
 * First letters of at most two words, in Turkish capitals: "ilker can demir" gives "İC". A blank
 * name gives "?".
 */
function initials(name: string): string {
  const words = name.trim().split(/\s+/).slice(0, 2);
  return words.map(([letter = '']) => letter.toLocaleUpperCase('tr')).join('') || '?';
}
