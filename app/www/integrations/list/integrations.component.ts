/*
 * Builds the page of outside services from the catalogue, the stored settings and the live
 * branches. All of it is derived through computed signals: `now` gathers the state, `groups` makes
 * the sorted rows from it, and the active order platforms feed the summary, the lines below it and
 * the name of one in trouble. The wording comes as keys from the status functions; `say`
 * translates it for the summary and the lines.
 */
import { ChangeDetectionStrategy, Component, computed, inject } from '@angular/core';
import { RouterLink } from '@angular/router';
import { OrderPlatform, PLATFORMS } from '../../checks/platforms/platforms';
import { TranslatePipe, Translations } from '../../core/languages/translations';
import { TokenStorageService } from '../../core/session/token-storage.service';
import { RestSettingsService } from '../../core/settings/rest-settings.service';
import { LineIconComponent } from '../../shell/drawings/line-icon.component';
import { PlatformLogoComponent } from '../../shell/drawings/platform-logo.component';
import { HeroBandComponent } from '../../shell/settings/hero-band.component';
import { SettingsGroupComponent } from '../../shell/settings/settings-group.component';
import { SettingsPageComponent } from '../../shell/settings/settings-page.component';
import { Branches } from '../branches/branches';
import {
  INTEGRATION_CATALOGUE,
  IntegrationCatalogueEntry,
  IntegrationGroup,
  LISTED_PLATFORMS,
  isIntegrationOn,
} from '../catalogue';
import {
  IntegrationStatus,
  OnlineState,
  Words,
  platformLine,
  statusOf,
  summaryOf,
} from './integration-status';

/**
 * Groups appear in this order; an entry whose group is missing here gets no row.
 */
const INTEGRATION_GROUPS: readonly IntegrationGroup[] = ['orders', 'payment', 'accounting', 'menu'];

/** Every outside service that the business can connect, and how it is doing. */
@Component({
  selector: 'app-integrations',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [
    HeroBandComponent,
    LineIconComponent,
    PlatformLogoComponent,
    RouterLink,
    SettingsGroupComponent,
    SettingsPageComponent,
    TranslatePipe,
  ],
  templateUrl: './integrations.component.html',
  host: { class: 'flex min-h-0 flex-1 flex-col' },
})
export class IntegrationsComponent {
  private readonly storage = inject(TokenStorageService);
  private readonly settings = inject(RestSettingsService);
  private readonly translations = inject(Translations);
  private readonly branches = inject(Branches);

  /**
   * Any change makes a new object, so what reads `now` runs again even if it needs just the
   * settings.
   */
  private readonly now = computed<OnlineState>(() => ({
    settings: this.storage.getRest()?.settings ?? {},
    branches: this.branches.all(),
    troubled: this.branches.troubled(),
  }));
  /**
   * A service meant for restaurants is hidden from a cosmetics business, unless it is on:
   * otherwise something in use would vanish from the list.
   */
  private readonly listed = computed(() =>
    INTEGRATION_CATALOGUE.filter(
      (entry) => !entry.restaurantOnly || !this.settings.isCosmetics() || this.isOn(entry),
    ),
  );
  /**
   * The status is added before sorting because `placeOf` needs it. `map` has made a new array by
   * then, so `sort` leaves the catalogue's order alone. Groups without rows are dropped.
   */
  protected readonly groups = computed(() =>
    INTEGRATION_GROUPS.map((group) => ({
      title: `SETTINGS.INTEGRATIONS_PAGE.GROUP_${group.toUpperCase()}`,
      rows: this.listed()
        .filter((entry) => entry.group === group)
        .map((entry) => ({ ...entry, color: colorOf(entry), status: statusOf(entry, this.now()) }))
        .sort((a, b) => placeOf(a) - placeOf(b)),
    })).filter(({ rows }) => rows.length),
  );

  private readonly active = computed(() =>
    INTEGRATION_CATALOGUE.filter((entry) => entry.group === 'orders' && this.isOn(entry)),
  );
  /**
   * The second line may be null, as when no branch is known to be open or closed; it becomes an
   * empty text.
   */
  protected readonly summary = computed(() =>
    summaryOf(this.active(), this.branches.all()).map((words) => (words ? this.say(words) : '')),
  );
  protected readonly lines = computed(() =>
    this.active().flatMap((entry) => {
      // A platform without branches gives null, and the empty array makes `flatMap` leave it out.
      const line = platformLine(entry, this.branches.all());
      return line ? [{ ...line, title: entry.title, color: colorOf(entry), text: this.say(line) }] : [];
    }),
  );
  /**
   * Names the first active platform in trouble, or gives undefined when there is none.
   */
  protected readonly trouble = computed(
    () => this.active().find(({ platform }) => platform && this.branches.troubled().has(platform))?.title,
  );
  /** Reztoran opens and closes its branches itself. */
  protected readonly hasBranches = computed(() =>
    this.active().some(({ platform }) => platform !== 'reztoran'),
  );

  constructor() {
    this.branches.follow();
  }

  protected say({ key, params }: Words): string {
    return this.translations.text(key, params);
  }

  private isOn(entry: IntegrationCatalogueEntry): boolean {
    return isIntegrationOn(this.now().settings, entry);
  }
}

const colorOf = ({ platform }: IntegrationCatalogueEntry): string =>
  platform ? PLATFORMS[platform].brandColor : '';

/** What is on comes first, and the delivery platforms before the others. */
function placeOf({ platform, status }: { platform?: OrderPlatform; status: IntegrationStatus }): number {
  // Services without a platform come after all listed ones.
  const place = platform ? LISTED_PLATFORMS.indexOf(platform) : LISTED_PLATFORMS.length;
  // The 100 keeps what is off behind what is on, as long as fewer than 100 platforms are listed:
  // the third one has place 2 when on and 102 when off.
  return (status.tone === 'off' ? 100 : 0) + place;
}
