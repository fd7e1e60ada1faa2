/*
 * Prepares what the page of branches shows: a summary, filter chips with counts, and the branches
 * grouped by platform. Everything flows through computed signals from the shared service: `all`
 * keeps the listed platforms, and the open and closed lists, the chips and the groups are derived
 * from it. Search and filter narrow just the rows inside the groups; counts and group summaries go
 * on describing whole platforms. The constructor starts the frequent reading of the branches,
 * which ends when the page is left.
 */
import {
  ChangeDetectionStrategy,
  Component,
  ElementRef,
  computed,
  inject,
  signal,
  viewChild,
} from '@angular/core';
import { RouterLink } from '@angular/router';
import { OrderPlatform, PLATFORMS } from '../../checks/platforms/platforms';
import { formatAppDate } from '../../core/formats/app-date';
import { foldTurkish } from '../../core/formats/fold-turkish';
import { TranslatePipe, Translations } from '../../core/languages/translations';
import { MotionPreferenceService } from '../../core/motion/motion-preference.service';
import { TokenStorageService } from '../../core/session/token-storage.service';
import { OnlineOrdersService } from '../../online-orders/store/online-orders.service';
import { LineIconComponent } from '../../shell/drawings/line-icon.component';
import { PlatformLogoComponent } from '../../shell/drawings/platform-logo.component';
import { HeroBandComponent } from '../../shell/settings/hero-band.component';
import { SettingsPageComponent } from '../../shell/settings/settings-page.component';
import { EmptyStateComponent } from '../../shell/widgets/empty-state.component';
import { IconButtonComponent } from '../../shell/widgets/icon-button.component';
import { SearchFieldComponent } from '../../shell/widgets/search-field.component';
import { LISTED_PLATFORMS, isSettingOn } from '../catalogue';
import { shortLabel } from '../platforms/platform-words';
import { BranchSwitchComponent } from './branch-switch.component';
import { Branch, Branches, hoursOf, isClosed } from './branches';
import { PlatformMenuComponent } from './platform-menu.component';

/** Reztoran opens and closes its branches itself. */
const BRANCH_PLATFORMS: readonly OrderPlatform[] = LISTED_PLATFORMS.filter(
  (platform) => platform !== 'reztoran',
);
const TEXTS = 'SETTINGS.INTEGRATION_RESTAURANTS.';

/**
 * The two words share one type with the platform names, so `isFound` tests for them before it
 * compares platforms.
 */
type Filter = 'all' | 'closed' | OrderPlatform;

/** Every branch on every platform: which take orders, and the switches that open and close them. */
@Component({
  selector: 'app-integration-restaurants',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [
    BranchSwitchComponent,
    EmptyStateComponent,
    HeroBandComponent,
    IconButtonComponent,
    LineIconComponent,
    PlatformLogoComponent,
    PlatformMenuComponent,
    RouterLink,
    SearchFieldComponent,
    SettingsPageComponent,
    TranslatePipe,
  ],
  templateUrl: './integration-restaurants.component.html',
  host: { class: 'flex min-h-0 flex-1 flex-col' },
})
export class IntegrationRestaurantsComponent {
  private readonly storage = inject(TokenStorageService);
  private readonly translations = inject(Translations);
  private readonly motion = inject(MotionPreferenceService);
  protected readonly orders = inject(OnlineOrdersService);
  protected readonly branches = inject(Branches);
  private readonly tools = viewChild<ElementRef<HTMLElement>>('tools');

  /**
   * A template reaches only members of its class, so the imported function is offered as one.
   */
  protected readonly hoursOf = hoursOf;
  protected readonly search = signal('');
  protected readonly filter = signal<Filter>('all');
  protected readonly menu = signal<OrderPlatform | null>(null);

  /**
   * Branches of a platform that is not listed drop out here and so appear in no count, chip or
   * group below.
   */
  protected readonly all = computed(() => this.branches.all().filter(({ rest }) => isListed(rest.platform)));
  /**
   * Open and closed need not add up to all, because "error" and "unknown" belong to neither. Of
   * five branches with three open, one "today" and one "unknown", this holds three and `closed`
   * holds one.
   */
  private readonly open = computed(() => this.all().filter(({ state }) => state === 'open'));
  private readonly closed = computed(() => this.all().filter(isClosed));

  /**
   * Looks at the settings and not at the branches, so a platform can count as on before it has
   * told of any branch. Without a stored record the settings are an empty object, and the lookups
   * find nothing instead of throwing.
   */
  protected readonly isAnyOn = computed(() => {
    const settings = this.storage.getRest()?.settings ?? {};
    return BRANCH_PLATFORMS.some((platform) => isSettingOn(settings[PLATFORMS[platform].settings.enabled]));
  });
  protected readonly summary = computed(() => {
    const { length: open } = this.open();
    const { length: closed } = this.closed();
    const texts = 'SETTINGS.INTEGRATIONS_PAGE.';
    // The clock is no signal, so this is the time of the last recomputation and does not tick on.
    // It stays empty while the service has no branches at all.
    const time = this.orders.rests().length ? formatAppDate(Date.now(), 'time') : '';
    return {
      headline: this.translations.text(`${texts}${open ? 'HERO_OPEN' : 'HERO_NONE_OPEN'}`, { count: open }),
      text: [
        closed ? this.translations.text(`${texts}HERO_CLOSED`, { count: closed }) : this.say('NONE_CLOSED'),
        this.say('UPDATED_AT', { time }),
      ].join(' · '),
    };
  });
  /**
   * Counts ignore the search. Two platforms with three and two branches, one of them closed, give
   * the chips 5, 1, 3 and 2.
   */
  protected readonly filters = computed(() => {
    const platforms = this.platforms().map((platform) => ({
      filter: platform as Filter,
      title: shortLabel(platform),
      count: this.of(platform).length,
      color: PLATFORMS[platform].brandColor,
    }));
    // With a single platform its chip would show the same as "all", so platform chips come only
    // from two upwards.
    return [
      { filter: 'all' as Filter, title: this.say('FILTER_ALL'), count: this.all().length, color: '' },
      {
        filter: 'closed' as Filter,
        title: this.say('FILTER_CLOSED'),
        count: this.closed().length,
        color: '',
      },
      ...(platforms.length > 1 ? platforms : []),
    ];
  });
  /**
   * Keeps the order of `BRANCH_PLATFORMS` and leaves out platforms without branches, which
   * `summaryOf` relies on. `filters` may use it although it stands above, because a computed first
   * runs when it is read.
   */
  private readonly platforms = computed(() =>
    BRANCH_PLATFORMS.filter((platform) => this.of(platform).length),
  );
  /**
   * Names one platform at most, the first in list order; '' means that none with branches is in
   * trouble.
   */
  protected readonly trouble = computed(() => {
    const troubled = this.platforms().find((platform) => this.branches.troubled().has(platform));
    return troubled ? PLATFORMS[troubled].label : '';
  });
  /**
   * The summary is taken before the rows are narrowed: if a search finds one of four branches,
   * there is one row under a summary of four. A group left without rows disappears.
   */
  protected readonly groups = computed(() =>
    this.platforms()
      .map((platform) => ({
        platform,
        ...PLATFORMS[platform],
        isTroubled: this.branches.troubled().has(platform),
        summary: this.summaryOf(this.of(platform)),
        rows: this.of(platform).filter((branch) => this.isFound(branch)),
      }))
      .filter(({ rows }) => rows.length),
  );

  constructor() {
    // `follow` calls `inject`, which works only while the component is being constructed, so this
    // can't move to a later hook.
    this.branches.follow();
  }

  protected of(platform: OrderPlatform): Branch[] {
    return this.all().filter(({ rest }) => rest.platform === platform);
  }

  /** What is left of the list begins below the search field. */
  protected choose(filter: Filter, chip: HTMLElement): void {
    this.filter.set(filter);
    // Scrolling glides only at the full motion level; at any other it follows the browser's
    // default.
    const behavior = this.motion.level() === 'full' ? 'smooth' : 'auto';
    chip.scrollIntoView({ behavior, inline: 'center', block: 'nearest' });
    // "nearest" moves nothing that is already in view. The element is undefined until the view has
    // been drawn.
    this.tools()?.nativeElement.scrollIntoView({ behavior, block: 'nearest' });
  }

  private isFound(branch: Branch): boolean {
    const filter = this.filter();
    // The closed filter takes in "today" as well, through `isClosed`. An empty search is contained
    // in every name, so then the filter alone decides.
    const isWanted =
      filter === 'closed' ? isClosed(branch) : filter === 'all' || filter === branch.rest.platform;
    return isWanted && foldTurkish(branch.name).includes(foldTurkish(this.search()));
  }

  /**
   * Needs at least one branch, since it reads the first. That one is enough to detect "error",
   * because the service gives this state to all branches of a troubled platform at once.
   */
  private summaryOf(branches: readonly Branch[]): string {
    const { length: count } = branches;
    const [{ state }] = branches;
    const { length: closed } = branches.filter(isClosed);
    const { length: open } = branches.filter((branch) => branch.state === 'open');
    if (state === 'error') return this.say('GROUP_ERROR');
    // The order of the tests matters: two closed and none open end here, while two closed and
    // three open go on to the mixed text.
    if (closed && !open) return this.say('GROUP_ALL_CLOSED', { count: closed });
    if (closed) return this.say('GROUP_MIXED', { open, closed });
    if (count > 1) return this.say('GROUP_ALL_OPEN', { count });
    return this.say(state === 'open' ? 'STATE_OPEN' : 'STATE_UNKNOWN');
  }

  private say(key: string, params?: Record<string, string | number>): string {
    return this.translations.text(`${TEXTS}${key}`, params);
  }
}

const isListed = (platform: OrderPlatform): boolean => BRANCH_PLATFORMS.includes(platform);
