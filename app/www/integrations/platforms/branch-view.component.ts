/*
 * Looks up one entered branch by its id and derives from it what the page shows: today's hours,
 * the place of its menu and its delivery time. Because these are computed signals, they follow the
 * branch whenever its record changes. `menu`, `deliveryTime` and `remove` take for granted that
 * the branch exists, so they may be used only while `branch` isn't null.
 */
import { ChangeDetectionStrategy, Component, computed, inject, input, output, signal } from '@angular/core';
import { Toasts } from '../../core/toasts/toasts';
import { HeroBandComponent } from '../../shell/settings/hero-band.component';
import { LinkRowComponent } from '../../shell/settings/link-row.component';
import { SettingsGroupComponent } from '../../shell/settings/settings-group.component';
import { SettingsPageComponent } from '../../shell/settings/settings-page.component';
import { SettingsRowComponent } from '../../shell/settings/settings-row.component';
import { EmptyStateComponent } from '../../shell/widgets/empty-state.component';
import { BranchSwitchComponent } from '../branches/branch-switch.component';
import { hoursOf } from '../branches/branches';
import { MenuPlace } from '../jobs/menu-roads';
import { MenuRowComponent } from '../jobs/menu-row.component';
import { BranchFieldRowComponent } from './branch-field-row.component';
import { PlatformSettings } from './platform-settings';
import { PrinterRowComponent } from './printer-row.component';
import { DeliveryTimeComponent } from './uber-eats/delivery-time.component';
import { StoreRequests } from './uber-eats/store-requests';

/** One branch on the platform: whether it takes orders, its menu and its tickets, and the codes by which it is known there. */
@Component({
  selector: 'app-branch-view',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [
    BranchFieldRowComponent,
    BranchSwitchComponent,
    DeliveryTimeComponent,
    EmptyStateComponent,
    HeroBandComponent,
    LinkRowComponent,
    MenuRowComponent,
    PrinterRowComponent,
    SettingsGroupComponent,
    SettingsPageComponent,
    SettingsRowComponent,
  ],
  templateUrl: './branch-view.component.html',
  host: { class: 'flex min-h-0 flex-1 flex-col' },
})
export class BranchViewComponent {
  protected readonly platform = inject(PlatformSettings);
  private readonly toasts = inject(Toasts);
  private readonly requests = inject(StoreRequests);

  readonly id = input.required<string>();
  /**
   * A function handed in as an input, hence the double call in `remove`: the first reads the
   * signal, the second runs it.
   */
  readonly leave = input.required<() => void>();
  readonly hoursOpened = output<void>();

  protected readonly branch = computed(
    () => this.platform.entered().find(({ id }) => id === this.id()) ?? null,
  );
  /**
   * Stays empty while the branch has no live state, or when that state gives no hours.
   */
  protected readonly hours = computed(() => {
    const live = this.branch()?.live;
    const hours = live && hoursOf(live);
    return hours && this.platform.say('TODAY_HOURS', { hours });
  });
  protected readonly menu = computed<MenuPlace>(() => {
    const { entry, code, name } = this.branch()!;
    // Only some branches have a chain. Without one, `chain` is left out altogether instead of
    // being there as undefined; a number becomes text.
    const chain = entry['chain_id'];
    return {
      platform: this.platform.page.platform,
      code,
      name,
      text: `${this.platform.fieldTitle(this.platform.page.code)} ${code}`,
      ...(chain !== undefined && { chain: String(chain) }),
    };
  });

  protected readonly isDelivering = signal(false);
  /**
   * Found by the branch's code on the platform, not by the `id` that this page is opened with.
   * Without a sent time, the row invites to set one.
   */
  protected readonly deliveryTime = computed(() => {
    const sent = this.requests.deliveryTimeOf(this.branch()!.code);
    return sent ? this.requests.rangeOf(sent) : this.platform.say('DELIVERY_SET');
  });

  /**
   * Trouble with the whole platform is told first, as the reason that goes beyond this one branch.
   */
  protected explain(): void {
    this.toasts.info(this.platform.say(this.platform.isTroubled() ? 'LOCKED' : 'BRANCH_NO_STATE'));
  }

  protected remove(): void {
    // The branch is read before `leave` runs, while the id still leads to it.
    this.platform.remove(this.branch()!);
    this.leave()();
  }
}
