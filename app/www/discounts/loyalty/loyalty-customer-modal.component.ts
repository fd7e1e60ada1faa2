/*
 * Attaches a guest to the check of a desk by her telephone number, and then lets staff rename her,
 * replace her, remove her or pick one of her gifts. What is on the screen follows from `view`,
 * which is computed from the reading state, an open guest question, the customer in `DeskLoyalty`
 * and the `editing` flag; the methods change those signals and leave the view to follow.
 * Attaching, renaming and detaching run through `save`, which lets one of them run at a time. A
 * successful attach ends in `showCustomer`, which leaves the form and reads the rewards anew.
 */
import { NgTemplateOutlet } from '@angular/common';
import {
  ChangeDetectionStrategy,
  Component,
  DestroyRef,
  OnInit,
  computed,
  inject,
  input,
  linkedSignal,
  output,
  signal,
} from '@angular/core';
import { OrderToasts } from '../../basket/order-toasts';
import { Desk } from '../../checks/desk';
import { AppCurrencyPipe } from '../../core/formats/app-currency.pipe';
import { TranslatePipe } from '../../core/languages/translations';
import { LineIconComponent } from '../../shell/drawings/line-icon.component';
import { KeypadKey } from '../../shell/keypad/keypad-text';
import { NumKeypadComponent } from '../../shell/keypad/num-keypad.component';
import { LayoutService } from '../../shell/layout/layout.service';
import { CountryRecord } from '../../shell/phone-input/country.service';
import { PhoneInputComponent } from '../../shell/phone-input/phone-input.component';
import { digitsOf, maskPhone } from '../../shell/phone-input/phone-mask';
import { BusyButtonComponent } from '../../shell/widgets/busy-button.component';
import { CloseButtonComponent } from '../../shell/widgets/close-button.component';
import { EmptyStateComponent } from '../../shell/widgets/empty-state.component';
import { TextFieldComponent } from '../../shell/widgets/text-field.component';
import { KeyboardDoneComponent } from '../../shell/widgets/keyboard-done.component';
import { WindowHeaderComponent } from '../../shell/widgets/window-header.component';
import { WindowComponent } from '../../shell/window/window.component';
import { DeskLoyalty } from './desk-loyalty';
import { GuestQuestion } from './guest-question';
import { GuestTypingComponent } from './guest-typing.component';
import { LoyaltyGift, LoyaltyPrize, displayTel } from './loyalty-customer';
import { StampCardComponent } from './stamp-card.component';

/** Where a country has no pattern for its numbers. */
const LEAST_DIGITS = 7;

/** Brings a guest to the desk by telephone, and shows the card and the rewards. */
@Component({
  selector: 'app-loyalty-customer-modal',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [
    AppCurrencyPipe,
    BusyButtonComponent,
    CloseButtonComponent,
    EmptyStateComponent,
    GuestTypingComponent,
    KeyboardDoneComponent,
    LineIconComponent,
    NgTemplateOutlet,
    NumKeypadComponent,
    PhoneInputComponent,
    StampCardComponent,
    TextFieldComponent,
    TranslatePipe,
    WindowComponent,
    WindowHeaderComponent,
  ],
  templateUrl: './loyalty-customer-modal.component.html',
  styleUrls: ['../../shell/window/two-panes.css', './loyalty-customer-modal.component.css'],
  providers: [GuestQuestion],
})
export class LoyaltyCustomerModalComponent implements OnInit {
  protected readonly loyalty = inject(DeskLoyalty);
  /**
   * Provided by this component itself, so each window has its own question, which goes away with
   * the window.
   */
  protected readonly guest = inject(GuestQuestion);
  protected readonly isSheet = inject(LayoutService).isSheet;
  private readonly toasts = inject(OrderToasts);
  private readonly destroyed = inject(DestroyRef);
  /**
   * A template reaches only members of its class, so the imported function is held here for it.
   */
  protected readonly displayTel = displayTel;

  readonly desk = input.required<Desk>();
  readonly closed = output<void>();

  protected readonly state = signal<'loading' | 'failed' | 'ready'>('loading');
  /** The server works on it: nobody leaves or taps twice. */
  protected readonly saving = signal(false);
  /** Another guest takes the place of the one who is there. */
  protected readonly editing = signal(false);
  protected readonly confirmingRemove = signal(false);

  /**
   * The very signal of the service, not a copy: the view, the name fields and the checks after an
   * await all follow the guest who is there now.
   */
  protected readonly customer = this.loyalty.customer;
  protected readonly prizes = signal<readonly LoyaltyPrize[]>([]);
  /**
   * The order decides: reading or its failure hides all else, then an open question to the guest,
   * and only then does it matter who is attached. With a customer and `editing` set, the form
   * comes back while the old guest stays attached.
   */
  protected readonly view = computed(() => {
    if (this.state() !== 'ready') return this.state();
    if (this.guest.question()) return 'guest';
    return this.customer() && !this.editing() ? 'customer' : 'form';
  });

  protected readonly phone = signal('');
  protected readonly country = signal<CountryRecord | null>(null);
  /**
   * Each 0 in a country's mask stands for one digit, so a mask like `000 000 00 00` wants exactly
   * ten, no fewer and no more. Without a country, or with a mask that has no 0, seven digits or
   * more will do.
   */
  protected readonly phoneValid = computed(() => {
    const typed = digitsOf(this.phone()).length;
    const wanted = this.country()?.mask.replace(/[^0]/g, '').length;
    return wanted ? typed === wanted : typed >= LEAST_DIGITS;
  });

  /**
   * Can be typed over, but starts again from the record as soon as the customer signal changes, so
   * a name half typed for one guest does not stay for the next.
   */
  protected readonly firstName = linkedSignal(() => this.customer()?.first_name ?? '');
  protected readonly lastName = linkedSignal(() => this.customer()?.last_name ?? '');
  /**
   * Compares what would be sent, so a space typed after the name is no change. Without a customer
   * the comparison is false too, which is why the result also asks for one.
   */
  protected readonly nameDirty = computed(() => {
    const customer = this.customer();
    const isSame =
      this.firstName().trim() === customer?.first_name && this.lastName().trim() === customer.last_name;
    return !!customer && !isSame;
  });

  /**
   * Reading starts here and not in a constructor, because `loadPrizes` reads the required `desk`
   * input, which throws until it has been bound.
   */
  ngOnInit(): void {
    void this.load();
  }

  protected async load(): Promise<void> {
    this.state.set('loading');
    // Both ends become a boolean, so a failed reading shows as the state `failed` instead of
    // rejecting.
    const isRead = await this.loyalty.load().then(
      () => true,
      () => false,
    );
    this.state.set(isRead ? 'ready' : 'failed');
    await this.loadPrizes();
  }

  protected attach(): Promise<void> {
    return this.save(async () => {
      // Checked inside `save`, so a number that is too short ends quietly and the form stays as it
      // is.
      if (!this.phoneValid()) return;
      if (await this.loyalty.attach(this.desk(), fullPhone(this.phone(), this.country())))
        this.showCustomer();
    });
  }

  /** The guest types it herself, where only she sees it. */
  protected askGuest(): void {
    if (this.saving()) return;
    // Kept from the moment of asking: the digits that come back belong to this country, even if
    // the form has another by then.
    const country = this.country();
    void this.guest.ask(country, async (digits) => {
      // Stays false when `save` turns the work away because another is running; the question then
      // gets null, just as when the attach itself says no.
      let isAttached = false;
      await this.save(async () => {
        const hidden = { isHidden: true };
        isAttached = await this.loyalty.attach(this.desk(), fullPhone(digits, country), hidden);
      });
      // Only after `save` has ended, so the window is free again when the card comes up and the
      // question gets its customer.
      if (isAttached) this.showCustomer();
      return isAttached ? this.customer() : null;
    });
  }

  protected saveName(): Promise<void> {
    return this.save(async () => {
      if (this.nameDirty())
        await this.loyalty.rename(this.desk(), this.firstName().trim(), this.lastName().trim());
    });
  }

  /** Asks first when the guest loses more than the stamps of this check. */
  protected async remove(): Promise<void> {
    // The first call only raises the flag and leaves; the second finds it raised and detaches.
    // Without a welcome gift one call is enough.
    if (this.loyalty.hasWelcomeGift() && !this.confirmingRemove()) return this.confirmingRemove.set(true);
    await this.save(async () => {
      await this.loyalty.detach(this.desk());
      // Reached only when detaching worked. After a failure the flag stays up, and the next try
      // does not ask again.
      this.confirmingRemove.set(false);
    });
  }

  /**
   * Detaches nobody: the guest stays until another number has been attached, and `showCustomer`
   * lowers `editing` again.
   */
  protected startChange(): void {
    this.phone.set('');
    this.confirmingRemove.set(false);
    this.editing.set(true);
  }

  protected pickGift(prize: LoyaltyPrize, gift: LoyaltyGift): void {
    this.loyalty.addGift(prize, gift);
    this.closed.emit();
  }

  /** A till has no keyboard of its own. */
  protected press(key: KeypadKey): void {
    // The trim comes before the cut: from `532 ` the back key makes `53`, where otherwise only the
    // space would go and no digit.
    const typed = key === 'back' ? this.phone().trim().slice(0, -1) : this.phone() + key;
    const country = this.country();
    // The whole text is masked anew after each key, since one digit more or less can shift the
    // groups. Without a mask it stays as typed.
    this.phone.set(country?.mask ? maskPhone(typed, country.mask, country.dial_code) : typed);
  }

  private showCustomer(): void {
    this.editing.set(false);
    this.phone.set('');
    void this.loadPrizes();
  }

  private async loadPrizes(): Promise<void> {
    // Emptied before anything is awaited, so the rewards of the guest before are not on offer
    // under the new one.
    this.prizes.set([]);
    const customer = this.customer();
    if (!customer?.open_prizes) return;
    const prizes = await this.loyalty.getPrizes(this.desk()).catch(() => null);
    // While the server answered, the guest may have been replaced or removed, or the window
    // closed. The answer is then dropped, and so is the message about a failure, as neither
    // concerns who is there now.
    if (customer._id !== this.customer()?._id || this.destroyed.destroyed) return;
    if (prizes) this.prizes.set(prizes);
    else this.toasts.error('ORDERS_V2.LOYALTY.ALERTS.PRIZES_LOAD_FAILED');
  }

  /**
   * The flag goes up before the work starts, so a second tap finds it and does nothing. It comes
   * down after a failure as well, while the error still passes on to the caller.
   */
  private async save(work: () => Promise<void>): Promise<void> {
    if (this.saving()) return;
    this.saving.set(true);
    await work().finally(() => this.saving.set(false));
  }
}

/** At home people go by ten digits; a number from abroad brings its country's. */
function fullPhone(phone: string, country: CountryRecord | null): string {
  // Without a country no code is put in front either. With the dial code `+49`, the typed `151
  // 234` becomes `49151234`.
  const dialCode = country && country.code !== 'TR' ? digitsOf(country.dial_code) : '';
  return dialCode + digitsOf(phone);
}
