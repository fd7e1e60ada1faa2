/*
 * Draws one customer as a row and leaves what happens next to its parent. The parent passes in the
 * customer and whether the row is selected, is listed among accounts or is being deleted; taps
 * come back as events without a value, so the parent has to bind them for each row. Only the link
 * to the customer's page works without it. Rows out of view are left unrendered through
 * content-visibility, with 3.75rem held as their height until they have been measured once.
 */
import { ChangeDetectionStrategy, Component, computed, input, output } from '@angular/core';
import { RouterLink } from '@angular/router';
import { AppCurrencyPipe } from '../../core/formats/app-currency.pipe';
import { AppNumberPipe } from '../../core/formats/app-number.pipe';
import { TranslatePipe } from '../../core/languages/translations';
import { Customer, customerName } from '../../customer-book/customer';
import { LineIconComponent } from '../../shell/drawings/line-icon.component';
import { CustomerFaceComponent } from '../customer-face.component';
import { kindLabel } from '../customer-kind';
import { platformOf } from '../platforms';

/** A customer in the list; a tap anywhere beside its buttons selects it. */
@Component({
  selector: 'app-customer-row',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [
    AppCurrencyPipe,
    AppNumberPipe,
    CustomerFaceComponent,
    LineIconComponent,
    RouterLink,
    TranslatePipe,
  ],
  template: `
    <div class="row" [class.accounts]="isAccount()" [class.selected]="isSelected()">
      <button type="button" class="who" [attr.aria-pressed]="isSelected()" (click)="selected.emit()">
        <app-customer-face [customer]="customer()" />
        <span class="min-w-0">
          <span class="name block">{{ name() }}</span>
          <span class="source text-muted text-sm">{{
            isOnAccount() ? (kindLabel(customer()) | translate) : customer()['sourceLabel']
          }}</span>
        </span>
      </button>
      <span class="phone figures">{{ customer().tel }}</span>
      <span class="platform text-muted">
        <span [class.tag]="platform() !== '-'">{{ platform() }}</span>
      </span>
      <span class="orders figures">{{ customer().total_orders | appNumber }}</span>
      @if (isAccount()) {
        <span class="debt figures font-bold">{{ customer().total_debt | appCurrency }}</span>
      }
      <span class="total figures">{{ customer().total_spend | appCurrency }}</span>
      <span class="actions">
        <a class="btn btn-tint" [routerLink]="['/customers', customer()._id]">
          {{ 'CUSTOMERS.VIEW_MORE' | translate }}
          <span class="sr-only">{{ name() }}</span>
        </a>
        <button
          type="button"
          class="btn btn-quiet btn-icon"
          [title]="'CUSTOMERS.EDIT' | translate"
          [attr.aria-label]="('CUSTOMERS.EDIT' | translate) + ' ' + name()"
          (click)="edited.emit()"
        >
          <app-line-icon name="pencil" />
        </button>
        <button
          type="button"
          class="btn btn-quiet btn-icon"
          [title]="'CUSTOMERS.DELETE' | translate"
          [attr.aria-label]="('CUSTOMERS.DELETE' | translate) + ' ' + name()"
          [disabled]="isDeleting()"
          (click)="deleted.emit()"
        >
          @if (isDeleting()) {
            <span class="spinner"></span>
          } @else {
            <app-line-icon name="trash" />
          }
        </button>
      </span>
    </div>
  `,
  styleUrl: './customer-row.css',
  styles: `
    :host {
      display: block;
      content-visibility: auto;
      contain-intrinsic-size: auto 3.75rem;
    }
  `,
})
export class CustomerRowComponent {
  /**
   * Its _id makes the link to the customer's page; the row keeps no copy, so a new object from the
   * parent redraws name, platform and sums.
   */
  readonly customer = input.required<Customer>();
  /** Among accounts, what is owed stands beside what was paid. */
  readonly isAccount = input.required<boolean>();
  /**
   * A tap doesn't turn this on by itself: the highlight and aria-pressed wait for the parent to
   * pass the new value.
   */
  readonly isSelected = input.required<boolean>();
  /**
   * While true, the delete button is disabled and shows a spinner, so a second tap emits nothing.
   */
  readonly isDeleting = input.required<boolean>();
  readonly selected = output<void>();
  readonly edited = output<void>();
  readonly deleted = output<void>();

  /**
   * Also read out with the link and the icon buttons, which would otherwise sound the same in
   * every row.
   */
  protected readonly name = computed(() => customerName(this.customer()));
  /** The server says where the others have come from. */
  protected readonly isOnAccount = computed(() => this.customer().customerType === 'cariUser');
  /**
   * A template reaches only members of its class, so the imported function is put here.
   */
  protected readonly kindLabel = kindLabel;
  /**
   * A '-' is shown as plain text; other values get the look of a tag.
   */
  protected readonly platform = computed(() => platformOf(this.customer()));
}
