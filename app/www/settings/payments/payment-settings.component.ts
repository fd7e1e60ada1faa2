/*
 * Prepares what the payment page shows: single methods, cards with those that are on, search
 * results and the two quick buttons. All of it starts from the fixed list in PaymentSwitches, and
 * the computed values refresh when a signal read inside them changes. PaymentSwitches is provided
 * here, so the child components that inject it share one instance and see the same savings under
 * way. Choosing a method for a quick button goes back through that instance.
 */
import { ChangeDetectionStrategy, Component, computed, inject, signal } from '@angular/core';
import { PaymentMethod } from '../../checks/payment-methods';
import { PaymentMethodsService } from '../../checkout/methods/payment-methods.service';
import { TranslatePipe } from '../../core/languages/translations';
import { RestSettingsService } from '../../core/settings/rest-settings.service';
import { LineIconComponent } from '../../shell/drawings/line-icon.component';
import { HeroBandComponent } from '../../shell/settings/hero-band.component';
import { SettingsGroupComponent } from '../../shell/settings/settings-group.component';
import { SettingsPageComponent } from '../../shell/settings/settings-page.component';
import { EmptyStateComponent } from '../../shell/widgets/empty-state.component';
import { SearchFieldComponent } from '../../shell/widgets/search-field.component';
import { GroupWindowComponent } from './group-window.component';
import {
  CARD_GROUPS,
  MethodGroup,
  SINGLE_GROUPS,
  findMethods,
  GROUP_NAMES,
  grouped,
  namesInShort,
} from './method-list';
import { MethodRowComponent } from './method-row.component';
import { PayArtComponent } from './pay-art.component';
import { PaymentSwitches, Slot } from './payment-switches';
import { SlotWindowComponent } from './slot-window.component';

/** What the business takes for money, and which two methods the order screen offers for one tap. */
@Component({
  selector: 'app-payment-settings',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [
    EmptyStateComponent,
    GroupWindowComponent,
    HeroBandComponent,
    LineIconComponent,
    MethodRowComponent,
    PayArtComponent,
    SearchFieldComponent,
    SettingsGroupComponent,
    SettingsPageComponent,
    SlotWindowComponent,
    TranslatePipe,
  ],
  providers: [PaymentSwitches],
  templateUrl: './payment-settings.component.html',
  host: { class: 'flex min-h-0 flex-1 flex-col' },
})
export class PaymentSettingsComponent {
  private readonly settings = inject(RestSettingsService);
  protected readonly methods = inject(PaymentMethodsService);
  protected readonly switches = inject(PaymentSwitches);

  protected readonly search = signal('');
  protected readonly openGroup = signal<MethodGroup | null>(null);
  protected readonly openSlot = signal<Slot | null>(null);

  protected readonly enabledCount = computed(() => this.onesOn(this.switches.listed).length);
  /**
   * The search gets the displayed name of each method through nameOf, so that people can find a
   * method by the word they see on the page.
   */
  protected readonly found = computed(() =>
    findMethods(this.switches.listed, this.search(), (method) => this.nameOf(method)),
  );
  /**
   * Needs no signal, because the list is filtered once when PaymentSwitches is made and the
   * grouping doesn't depend on what is on.
   */
  protected readonly singles = grouped(this.switches.listed, SINGLE_GROUPS);
  /**
   * Adds to each group those of its methods that are on and a short line of their names. Four
   * names A, B, C and D become "A, B, C…". The name of the group is still a translation key, while
   * the names of methods are finished labels.
   */
  protected readonly cards = computed(() =>
    grouped(this.switches.listed, CARD_GROUPS).map((card) => {
      const on = this.onesOn(card.methods);
      return {
        ...card,
        on,
        name: GROUP_NAMES[card.group],
        names: namesInShort(on.map((one) => this.nameOf(one))),
      };
    }),
  );
  /**
   * The literal types kept by "as const" let each entry pass as a Slot to keyOf. The index only
   * numbers the buttons 1 and 2.
   */
  protected readonly slots = computed(() =>
    (['primary_payment_slot', 'secondary_payment_slot'] as const).map((slot, index) => {
      const key = this.keyOf(slot);
      // Finds nothing when the saved key belongs to a method outside the list. The name then falls
      // back to the bare key, and isOff asks the settings by key as well, so both have an answer
      // without a method.
      const method = this.switches.listed.find((one) => one.key === key);
      return {
        key: slot,
        n: index + 1,
        // The business may have had a method that it can't have any more.
        name: method ? this.nameOf(method) : key,
        isOff: !this.settings.readBooleanSetting(key, true),
      };
    }),
  );

  protected readonly groupNameOf = (method: PaymentMethod) => GROUP_NAMES[method.group];

  protected nameOf(method: PaymentMethod): string {
    return this.methods.getDisplayLabel(method);
  }

  /**
   * Read anew on each call, so that the computed slots and the comparison in choose work with the
   * slot as it is saved now.
   */
  protected keyOf(slot: Slot): string {
    return slot === 'primary_payment_slot'
      ? this.settings.getPrimaryPaymentSlot()
      : this.settings.getSecondaryPaymentSlot();
  }

  protected choose(slot: Slot, method: PaymentMethod): void {
    // The window also reports a tap on the method that the button has already; this comparison
    // keeps such a tap from sending a request. Nothing here waits for the saving, hence the void.
    if (method.key !== this.keyOf(slot)) void this.switches.choose(slot, method);
  }

  private onesOn(methods: readonly PaymentMethod[]): PaymentMethod[] {
    return methods.filter((method) => this.switches.isOn(method));
  }
}
