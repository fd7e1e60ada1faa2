import { ChangeDetectionStrategy, Component, booleanAttribute, inject, input, signal } from '@angular/core';
import { TranslatePipe, Translations } from '../../core/languages/translations';
import { Toasts } from '../../core/toasts/toasts';
import { Customer } from '../../customer-book/customer';
import { CustomerForm, formOf, whatIsMissing } from '../../customer-book/edit/customer-form';
import { homeCountry } from '../../customer-book/edit/home-country';
import { BusyButtonComponent } from '../../shell/widgets/busy-button.component';

/** Saves what was changed between two states of a form, and says whether it did. */
export type SaveChanges = (opened: CustomerForm, form: CustomerForm) => Promise<boolean>;

/**
 * A part of what is known about a customer, which is changed where it stands. Its content shows the customer, or fields for
 * `form` while there is one:
 *
 *   <app-customer-section #basic [customer]="customer" [save]="save">
 *     @if (basic.form(); as form) { … } @else { … }
 *   </app-customer-section>
 */
@Component({
  selector: 'app-customer-section',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [BusyButtonComponent, TranslatePipe],
  template: `
    <header class="flex min-h-11 items-center justify-between gap-4">
      <h2 class="text-xl font-bold">{{ title() }}</h2>
      @if (!form()) {
        <button type="button" class="btn" (click)="start()">
          {{ 'CUSTOMER_DETAIL_DYNAMIC.ACTION.EDIT' | translate }}
          <span class="sr-only">{{ title() }}</span>
        </button>
      }
    </header>
    <form class="flex flex-col gap-4" novalidate (submit)="$event.preventDefault(); submit()">
      <div class="flex flex-col gap-4" [inert]="isSaving()"><ng-content /></div>
      @if (form()) {
        <div class="grid grid-cols-2 gap-2">
          <button type="button" class="btn btn-large" [disabled]="isSaving()" (click)="form.set(null)">
            {{ 'COMMON.CANCEL' | translate }}
          </button>
          <app-busy-button [busy]="isSaving()">{{ 'COMMON.SAVE' | translate }}</app-busy-button>
        </div>
      }
    </form>
  `,
  host: { class: 'card flex flex-col gap-4 p-4' },
})
export class CustomerSectionComponent {
  private readonly toasts = inject(Toasts);
  private readonly translations = inject(Translations);

  readonly title = input.required<string>();
  readonly customer = input.required<Customer>();
  readonly save = input.required<SaveChanges>();
  /** Without what an account needs, nothing is saved here. */
  readonly isAccount = input(false, { transform: booleanAttribute });

  private readonly country = homeCountry();
  private opened = formOf({});
  /** What is being changed; null while it is only shown. */
  readonly form = signal<CustomerForm | null>(null);
  protected readonly isSaving = signal(false);

  set<Field extends keyof CustomerForm>(field: Field, value: CustomerForm[Field]): void {
    this.form.update((form) => form && { ...form, [field]: value });
  }

  protected start(): void {
    this.opened = formOf(this.customer(), undefined, this.country());
    const { musteri_tipi, sirket, musteri_vkn, vergi_dairesi } = this.opened;
    // Older accounts don't say whose they are.
    const kind = musteri_tipi || (sirket || musteri_vkn || vergi_dairesi ? 'tuzel' : 'gercek');
    this.form.set({ ...this.opened, ...(this.isAccount() && { musteri_tipi: kind }) });
  }

  protected async submit(): Promise<void> {
    const form = this.form();
    if (!form || this.isSaving()) return;
    // The names are changed in another section, perhaps since this one was opened.
    const { ad, soyad } = formOf(this.customer());
    const missing = this.isAccount() && whatIsMissing({ ...form, ad, soyad });
    if (missing) return void this.toasts.error(this.translations.text(missing));
    this.isSaving.set(true);
    if (await this.save()(this.opened, form)) this.form.set(null);
    this.isSaving.set(false);
  }
}
