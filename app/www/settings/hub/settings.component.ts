/*
 * Decides which rows and quick actions the settings hub offers to the person signed in, and runs
 * those actions. Rows come from HUB_ROWS and pass through `isShown`, which asks the person's
 * rights, the router's routes and the settings, whereas actions are filtered by permission alone.
 * Both lists are computed signals for the template. The actions themselves are passed on to the
 * menu service, the end of the day and a dialog.
 */
import { NgTemplateOutlet } from '@angular/common';
import { ChangeDetectionStrategy, Component, computed, inject, signal } from '@angular/core';
import { Router, RouterLink } from '@angular/router';
import {
  isAndroidPlatform,
  isLogcatEnabled,
  setLogcatEnabled,
} from '../../core/diagnostics/console-diagnostics';
import { TranslatePipe, Translations } from '../../core/languages/translations';
import { MenuService } from '../../core/menus/menu.service';
import { PermissionService } from '../../core/permissions/permission.service';
import { Permission } from '../../core/permissions/permissions';
import { AuthService } from '../../core/session/auth.service';
import { RestSettingsService } from '../../core/settings/rest-settings.service';
import { Toasts } from '../../core/toasts/toasts';
import { DayEnd } from '../../day-end/day-end';
import { LineIconComponent } from '../../shell/drawings/line-icon.component';
import { LineIconName } from '../../shell/drawings/line-icons';
import { hasScreen } from '../../shell/frames/navigation/nav-sections';
import { SwitchRowComponent } from '../../shell/settings/switch-row.component';
import { ThemeStudioService } from '../../shell/themes/studio/theme-studio.service';
import { Dialogs } from '../../shell/window/dialogs';
import { firstInitials } from '../account/owner';
import { KasaDevriModalComponent } from './kasa-devri-modal.component';
import { HUB_GROUPS, HUB_ROWS, HubRow, THEME_EDITOR } from './hub-rows';

interface QuickAction {
  title: string;
  icon: LineIconName;
  /**
   * Left out, the action is there for everybody.
   */
  permission?: Permission;
  /** Whether it is at work; a second tap does nothing meanwhile. */
  isRunning?: () => boolean;
  run: () => Promise<unknown>;
}

/** Where every way into the settings begins, with what an owner does every day beside it. */
@Component({
  selector: 'app-settings',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [LineIconComponent, NgTemplateOutlet, RouterLink, SwitchRowComponent, TranslatePipe],
  templateUrl: './settings.component.html',
  styleUrl: './settings.component.css',
})
export class SettingsComponent {
  private readonly auth = inject(AuthService);
  private readonly permissions = inject(PermissionService);
  private readonly settings = inject(RestSettingsService);
  private readonly menus = inject(MenuService);
  private readonly dayEnd = inject(DayEnd);
  private readonly dialogs = inject(Dialogs);
  private readonly themes = inject(ThemeStudioService);
  private readonly toasts = inject(Toasts);
  private readonly translations = inject(Translations);
  private readonly routes = inject(Router).config;

  /** Others come here to end the day or to hand over the cash, and see nothing else. */
  private readonly mayChange = computed(() => this.holds('ayarlara_gir'));
  /**
   * Groups follow HUB_GROUPS, and the rows within them HUB_ROWS. A group that has lost all its
   * rows is dropped whole, so somebody without ayarlara_gir gets an empty list.
   */
  protected readonly groups = computed(() =>
    HUB_GROUPS.map((key) => ({
      key,
      rows: HUB_ROWS.filter((row) => row.group === key && this.isShown(row)),
    })).filter(({ rows }) => rows.length),
  );

  /**
   * Both rights are needed, as for the restaurant row of the hub: calisan_ekle alone does not let
   * anybody into the settings.
   */
  protected readonly canManageBusiness = computed(() => this.mayChange() && this.holds('calisan_ekle'));
  /**
   * `||` rather than `??`, so that an empty name also gives way to the translated word. The
   * initials are made from whichever of the two stands here.
   */
  protected readonly name = computed(
    () => this.auth.currentUser()?.rest?.name || this.translations.text('SETTINGS.TABS.ACCOUNT'),
  );
  protected readonly email = computed(() => this.auth.currentUser()?.email ?? '');
  protected readonly initials = computed(() => firstInitials(this.name(), this.translations.language()));

  /**
   * Must stay above `quickActions`: fields are set in order, and the list takes this signal itself
   * as its `isRunning`.
   */
  private readonly isUpdatingMenu = signal(false);
  private readonly quickActions: readonly QuickAction[] = [
    {
      title: 'MENU.UPDATE.BUTTON',
      icon: 'refresh',
      permission: 'ayarlara_gir',
      isRunning: this.isUpdatingMenu,
      run: () => this.updateMenu(),
    },
    {
      title: 'SETTINGS.END_DAY.BUTTON',
      icon: 'moon',
      permission: 'gunsonu_al',
      isRunning: this.dayEnd.isEnding,
      run: () => this.dayEnd.end(),
    },
    {
      title: 'SETTINGS.KASA_DEVRI.BUTTON',
      icon: 'cash',
      permission: 'kasa_aktarma',
      run: () => this.dialogs.open(KasaDevriModalComponent, {}),
    },
  ];
  /**
   * Does not ask mayChange. A cashier with gunsonu_al can end the day although `groups` is empty
   * for him.
   */
  protected readonly actions = computed(() =>
    this.quickActions.filter(({ permission }) => this.holds(permission)),
  );

  protected readonly hasLogcat = computed(() => isAndroidPlatform() && this.mayChange());
  /**
   * A copy of the flag in the diagnostics module, read once when the hub is made. Whoever changes
   * one must set the other, as setLogcat does, or the switch shows the wrong state.
   */
  protected readonly isLogcatOn = signal(isLogcatEnabled());

  /**
   * The theme editor has no route to go to, so it is opened here. For any other row this does
   * nothing.
   */
  protected press({ link }: HubRow): void {
    if (link === THEME_EDITOR) this.themes.open();
  }

  protected setLogcat(on: boolean): void {
    setLogcatEnabled(on);
    this.isLogcatOn.set(on);
    this.toasts.success(this.translations.text(on ? 'SETTINGS.LOGCAT.ON' : 'SETTINGS.LOGCAT.OFF'));
  }

  /**
   * The flag goes up before the first await, so it stands as soon as the action is started.
   * `finally` takes it down after success and failure alike, before the toast appears.
   */
  private async updateMenu(): Promise<void> {
    this.isUpdatingMenu.set(true);
    try {
      await this.menus.fetchMenus();
    } catch {
      // Leaves the method, though `finally` still runs. Without this return a failed fetch would
      // be followed by the message of success.
      return; // The person has read why, and the menus of before stay.
    } finally {
      this.isUpdatingMenu.set(false);
    }
    this.toasts.success(this.translations.text('MENU.UPDATE.SUCCESS'));
  }

  /**
   * Every condition must hold, and the right to change settings comes first: no other permission
   * makes up for it. THEME_EDITOR skips the search for a screen, since no route bears its name. A
   * row without a question of its own passes, and `??` lets an answer of false stand.
   */
  private isShown({ link, permission, isShown }: HubRow): boolean {
    return (
      this.mayChange() &&
      (link === THEME_EDITOR || hasScreen(this.routes, link)) &&
      this.holds(permission) &&
      (isShown?.(this.settings) ?? true)
    );
  }

  /**
   * Rows and actions without a permission pass here; for a row, `isShown` has asked for
   * ayarlara_gir before.
   */
  private holds(permission?: Permission): boolean {
    return !permission || this.permissions.holds(permission);
  }
}
