/*
 * Lists customers of type cariUser page by page and puts the chosen one on the injected
 * PaymentDraft, which also tells the list which row to mark. Typing drops the choice at once and
 * searches after a short rest; a search that leaves a single row chooses it without a click. A
 * customer added through the dialog goes to the top of the list and is chosen. These paths overlap
 * in time, so they share the counter texts: whatever raises it takes from earlier searches the
 * power to choose.
 */
import { ChangeDetectionStrategy, Component, DestroyRef, inject } from '@angular/core';
import { TranslatePipe } from '../../core/languages/translations';
import { Customer, customerName, isInUse } from '../../customer-book/customer';
import { CustomerService } from '../../customer-book/customer.service';
import { CustomerAddModalComponent } from '../../customer-book/edit/customer-add-modal.component';
import { LineIconComponent } from '../../shell/drawings/line-icon.component';
import { ArrowKeysDirective } from '../../shell/gestures/arrow-keys.directive';
import { NearEndDirective } from '../../shell/lists/near-end.directive';
import { PagedList } from '../../shell/lists/paged-list';
import { EmptyStateComponent } from '../../shell/widgets/empty-state.component';
import { NoAnswerComponent } from '../../shell/widgets/no-answer.component';
import { Dialogs } from '../../shell/window/dialogs';
import { PaymentDraft } from './payment-draft';

/**
 * Each letter starts this wait anew: three letters typed 100 ms apart lead to one search, 350 ms
 * after the last.
 */
const TYPING_MS = 350;

/** Whose account is charged. */
@Component({
  selector: 'app-account-picker',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [EmptyStateComponent, LineIconComponent, NearEndDirective, NoAnswerComponent, TranslatePipe],
  template: `
    <div class="head">
      <label class="search">
        <app-line-icon name="search" />
        <input
          #field
          type="search"
          class="input"
          autocomplete="off"
          [placeholder]="'ORDERS_V2.PAYMENT_MODAL.CARI_SEARCH' | translate"
          [attr.aria-label]="'ORDERS_V2.PAYMENT_MODAL.CARI_SEARCH' | translate"
          (input)="type(field.value)"
          (keydown.escape)="field.value && $event.stopPropagation()"
        />
      </label>
      <button type="button" class="btn" (click)="add()">
        <app-line-icon name="plus" class="size-5" />
        {{ 'ORDERS_V2.PAYMENT_MODAL.CARI_NEW' | translate }}
      </button>
    </div>
    <div class="list" (appNearEnd)="found.more()">
      @for (customer of found.rows(); track customer._id) {
        @let isChosen = draft.customer()?._id === customer._id;
        <button
          type="button"
          [attr.aria-pressed]="isChosen"
          [disabled]="!mayOwe(customer)"
          (click)="draft.customer.set(customer)"
        >
          <span class="name">{{ nameOf(customer) }}</span>
          @if (!mayOwe(customer)) {
            <span>{{ 'ORDERS_V2.PAYMENT_MODAL.CARI_INACTIVE' | translate }}</span>
          }
          <span class="figures">{{ customer.tel || '-' }}</span>
          <app-line-icon [name]="isChosen ? 'check' : ''" />
        </button>
      } @empty {
        @if (found.failure()) {
          <app-no-answer (again)="find(field.value)" />
        } @else if (!found.isLoading()) {
          <app-empty-state
            kind="people"
            size="sm"
            [title]="'ORDERS_V2.PAYMENT_MODAL.CARI_EMPTY' | translate"
          />
        }
      }
      @if (found.isLoading()) {
        <p class="loading" role="status">
          <span class="spinner"></span>
          {{ 'ORDERS_V2.PAYMENT_MODAL.CARI_LOADING' | translate }}
        </p>
      }
    </div>
  `,
  styleUrl: './account-picker.component.css',
  hostDirectives: [ArrowKeysDirective],
})
export class AccountPickerComponent {
  protected readonly draft = inject(PaymentDraft);
  private readonly book = inject(CustomerService);
  private readonly dialogs = inject(Dialogs);
  protected readonly nameOf = customerName;
  protected readonly mayOwe = isInUse;

  /**
   * The customer type is fixed here, so first page, later pages and retries are all limited to it.
   * Rows are told apart by _id.
   */
  protected readonly found = new PagedList(
    (search: string, skip) => this.book.findCustomers({ search, customer_type: 'cariUser' }, skip),
    ({ _id }) => _id,
  );
  private timer: ReturnType<typeof setTimeout> | undefined;
  /** Changes with every letter: an answer to a text of before chooses nobody. */
  private texts = 0;

  constructor() {
    // The draft is not this component's own, so a late answer could still set a customer there.
    // Clearing the timer stops a search that has not begun; raising the counter silences one that
    // is under way.
    inject(DestroyRef).onDestroy(() => {
      clearTimeout(this.timer);
      this.texts++;
    });
    // Fills the list before anything is typed. It chooses nobody, even with one row, because find
    // asks for a text that is not blank.
    void this.find('');
  }

  protected type(text: string): void {
    // Dropped before the search even starts, so that no payment goes to a customer who no longer
    // fits the text in the field.
    this.draft.customer.set(null);
    // find raises the counter too, but only 350 ms later. Without this step an answer to "a" that
    // comes while "ab" waits for its search could still choose somebody.
    this.texts++;
    clearTimeout(this.timer);
    this.timer = setTimeout(() => void this.find(text), TYPING_MS);
  }

  protected async find(search: string): Promise<void> {
    // Its own number is taken before the wait and compared after it. If this search is number 4
    // and a letter makes it 5, the answer still fills the rows but chooses nobody.
    const text = ++this.texts;
    await this.found.ask(search);
    // Nobody owes anything only because he stands first.
    const rows = this.found.rows();
    if (text === this.texts && search.trim() && rows.length === 1) this.choose(rows[0]);
  }

  /**
   * Keeps the rule of the disabled buttons for choices made without a click: a customer who is not
   * in use stays unchosen, even as the only match.
   */
  private choose(customer: Customer): void {
    if (isInUse(customer)) this.draft.customer.set(customer);
  }

  protected async add(): Promise<void> {
    const added = await this.dialogs.open(CustomerAddModalComponent, { cariOnly: true });
    // Whoever could not be told whether they were saved looks for them in the list.
    if (!added?.customer) return this.found.again();
    // A search already asked may answer after this, and its single match would replace the
    // customer just added.
    this.texts++;
    // Put there by hand, since the rows on show may belong to a search text that the new customer
    // does not match.
    this.found.putFirst(added.customer);
    this.choose(added.customer);
    // The next Enter goes on with the payment.
    (document.activeElement as HTMLElement | null)?.blur();
  }
}
