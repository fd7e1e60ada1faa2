/*
 * Works out what the rail, the top bar and the tab bar show. The sections are narrowed twice: once
 * at creation to those with a screen, then again and again by rights and settings. The active
 * section, the title and the split into tabs all follow from that list and from the current
 * address. A new address also closes whatever menu or inbox is open.
 */
import { NgComponentOutlet, NgTemplateOutlet } from '@angular/common';
import {
  ChangeDetectionStrategy,
  Component,
  computed,
  effect,
  inject,
  linkedSignal,
  signal,
} from '@angular/core';
import { Router, RouterLink } from '@angular/router';
import { TranslatePipe } from '../../../core/languages/translations';
import { PermissionService } from '../../../core/permissions/permission.service';
import { AuthService } from '../../../core/session/auth.service';
import { RestSettingsService } from '../../../core/settings/rest-settings.service';
import { LineIconComponent } from '../../drawings/line-icon.component';
import { ThemeStudioService } from '../../themes/studio/theme-studio.service';
import { WindowComponent } from '../../window/window.component';
import { currentUrl } from '../current-url';
import { AccountMenuComponent } from './account-menu.component';
import { BrandMarkComponent } from './brand-mark.component';
import { NAV_ITEMS, hasScreen, sectionOf, splitTabs } from './nav-sections';
import { ORDER_INBOX } from './order-inbox';
import { initialsOf, staffName } from './staff-name';

/**
 * The way between the sections: a rail at the left of wide windows, a top bar and a tab bar on narrow ones.
 * It shows the sections that have a screen and that the person at the till may open.
 */
@Component({
  selector: 'app-navbar',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [
    NgComponentOutlet,
    NgTemplateOutlet,
    RouterLink,
    TranslatePipe,
    LineIconComponent,
    WindowComponent,
    AccountMenuComponent,
    BrandMarkComponent,
  ],
  templateUrl: './navbar.component.html',
  styleUrls: ['./navbar.component.css', './menu-row.css'],
  host: { '(window:online)': 'isOnline.set(true)', '(window:offline)': 'isOnline.set(false)' },
})
export class NavbarComponent {
  private readonly auth = inject(AuthService);
  private readonly permissions = inject(PermissionService);
  private readonly settings = inject(RestSettingsService);
  private readonly studio = inject(ThemeStudioService);
  private readonly url = currentUrl();
  private readonly routes = inject(Router).config;
  /**
   * Needs `routes` above it, as fields are set in order. It is worked out once, so routes that are
   * added later bring no section in.
   */
  private readonly withScreen = NAV_ITEMS.filter((item) => hasScreen(this.routes, item.href));

  /**
   * Null unless the application provides an inbox, hence the `?.` at each use.
   */
  protected readonly inbox = inject(ORDER_INBOX);
  /** What waits for somebody, as one number. */
  protected readonly waiting = computed(() => {
    const { unread, pending } = this.inbox?.counts() ?? { unread: 0, pending: 0 };
    // The larger number, not the sum: 2 unread and 3 pending make 3, so that an order which is
    // both isn't counted twice.
    return Math.max(unread, pending);
  });
  /** How often it has become more: only news moves. */
  protected readonly news = linkedSignal<number, { count: number; times: number }>({
    source: this.waiting,
    // From 0 to 2 makes `times` 1, down to 1 leaves it, up to 3 makes it 2. The first run compares
    // with 0, so what already waits then counts as news too.
    computation: (count, before) => {
      const last = before?.value ?? { count: 0, times: 0 };
      return { count, times: last.times + (count > last.count ? 1 : 0) };
    },
  });

  protected readonly items = computed(() => {
    this.url(); // Settings that another device changed count from the next screen on.
    // One right of the list is enough, and a section without a list is open to everyone. An empty
    // list would hide it, because `some` gives false there and `??` replaces only a missing value.
    return this.withScreen.filter(
      (item) =>
        (item.permissions?.some((right) => this.permissions.can(right)) ?? true) &&
        (item.key !== 'prep' || this.settings.isDogrudanSatisEnabled()),
    );
  });
  protected readonly activeKey = computed(() => sectionOf(this.url()));
  /**
   * It is -1 when the address belongs to no section or to one that isn't shown; `activeTab` passes
   * that on, so no cell is marked.
   */
  protected readonly activeIndex = computed(() =>
    this.items().findIndex((item) => item.key === this.activeKey()),
  );
  /**
   * Looks through all sections, not just the shown ones, so that a hidden one still has its title.
   */
  protected readonly titleKey = computed(
    () => NAV_ITEMS.find((item) => item.key === this.activeKey())?.labelKey ?? 'NAV.MY_BUSINESS',
  );

  protected readonly tabs = computed(() => splitTabs(this.items()));
  /**
   * Six sections give 4 tabs and "More", so 5 cells; the sixth, at index 5, then marks cell 4.
   */
  protected readonly tabCount = computed(() => this.tabs().tabs.length + (this.tabs().more.length ? 1 : 0));
  /** The "More" cell, which is the last one, stands for the sections behind it. */
  protected readonly activeTab = computed(() => Math.min(this.activeIndex(), this.tabCount() - 1));

  protected readonly initials = computed(() => initialsOf(staffName(this.auth.currentPersonnel())));
  protected readonly firstName = computed(() => staffName(this.auth.currentPersonnel()).split(/\s+/)[0]);
  protected readonly isOnline = signal(navigator.onLine ?? true);
  protected readonly menu = signal<'account' | 'more' | null>(null);

  constructor() {
    effect(() => {
      // Read only so that the effect runs again with each new address.
      this.url();
      this.menu.set(null);
      this.inbox?.close();
    });
  }

  protected async lockScreen(): Promise<void> {
    this.menu.set(null);
    // Anything but a yes from the studio keeps the person signed in; the menu has closed by then
    // either way.
    if (await this.studio.close()) await this.auth.logoutPersonnelToLogin();
  }
}
