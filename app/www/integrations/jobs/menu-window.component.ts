/*
 * Describes the road of a menu as two stops and reads the state of its job from MenuJobs. The
 * stops, the job and the busy flag are all computed from the place, so they follow when the input
 * or the signals beneath them change. On opening it loads the till's menus if there are none,
 * because the counts on the till's stop come from them.
 */
import { ChangeDetectionStrategy, Component, OnInit, computed, inject, input, output } from '@angular/core';
import { PLATFORMS } from '../../checks/platforms/platforms';
import { TextParams, TranslatePipe } from '../../core/languages/translations';
import { MenuService } from '../../core/menus/menu.service';
import { Toasts } from '../../core/toasts/toasts';
import { LineIconComponent } from '../../shell/drawings/line-icon.component';
import { PlatformLogoComponent } from '../../shell/drawings/platform-logo.component';
import { BrandMarkComponent } from '../../shell/frames/navigation/brand-mark.component';
import { WindowHeaderComponent } from '../../shell/widgets/window-header.component';
import { WindowComponent } from '../../shell/window/window.component';
import { JobBarComponent } from './job-bar.component';
import { MenuJobs } from './menu-jobs';
import { MENU_ROADS, MenuPlace } from './menu-roads';
import { countMenu } from './platform-menu';

/** Says from where to where a menu travels, starts it and tells how it goes. */
@Component({
  selector: 'app-menu-window',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [
    BrandMarkComponent,
    JobBarComponent,
    LineIconComponent,
    PlatformLogoComponent,
    TranslatePipe,
    WindowComponent,
    WindowHeaderComponent,
  ],
  templateUrl: './menu-window.component.html',
})
export class MenuWindowComponent implements OnInit {
  private readonly menus = inject(MenuService);
  private readonly toasts = inject(Toasts);
  protected readonly jobs = inject(MenuJobs);

  readonly place = input.required<MenuPlace>();
  readonly closed = output<void>();

  protected readonly platform = computed(() => PLATFORMS[this.place().platform]);
  protected readonly job = computed(() => this.jobs.jobOf(this.place()));
  /**
   * Computed apart from the job, so that it changes only when the job begins or ends and not with
   * each count.
   */
  protected readonly isBusy = computed(() => this.jobs.isBusy(this.place()));
  /** From the upper to the lower. */
  protected readonly stops = computed(() => {
    const { name, text } = this.place();
    const there = { isHere: false, name, text };
    // Reads the menus signal, so the counts go from zero to their real values once the menus have
    // loaded.
    const counts = this.say('MENU_COUNTS', countMenu(this.menus.menus()));
    const here = { isHere: true, name: this.say('MENU_FROM_NAME'), text: counts };
    // A menu that is sent starts at the till, so the till stands on top; otherwise the platform
    // does.
    return MENU_ROADS[this.place().platform].isSent ? [here, there] : [there, here];
  });

  ngOnInit(): void {
    // Menus that are already here are not fetched again just because the window opens.
    if (this.menus.menus().length) return;
    this.menus.fetchMenus({ ownToast: true }).catch(() => this.toasts.error(this.say('MENU_LOAD_FAILED')));
  }

  /**
   * Goes through MenuJobs, so that the texts are worded for the platform of this place.
   */
  protected say(key: string, params?: TextParams): string {
    return this.jobs.say(this.place().platform, key, params);
  }
}
