/*
 * Gives the template of a platform's settings page its rows, their words and choices, and the
 * places that a menu can be sent to. The settings live in PlatformSettings, which
 * PlatformPageComponent provides together with MenuJobs, so this component works on the same
 * instances as the page around it. What depends on them is computed, so a saved switch shows or
 * hides its dependent rows without a further call. Opening a branch is left to the page, which
 * hears of it through an output and changes the address.
 */
import { ChangeDetectionStrategy, Component, computed, inject, output, signal } from '@angular/core';
import { PlatformArtComponent } from '../../shell/drawings/platform-art.component';
import { LineIconComponent } from '../../shell/drawings/line-icon.component';
import { PlatformLogoComponent } from '../../shell/drawings/platform-logo.component';
import { ChoiceRowComponent } from '../../shell/settings/choice-row.component';
import { HeroBandComponent } from '../../shell/settings/hero-band.component';
import { LinkRowComponent } from '../../shell/settings/link-row.component';
import { SettingsGroupComponent } from '../../shell/settings/settings-group.component';
import { SettingsPageComponent } from '../../shell/settings/settings-page.component';
import { StepperRowComponent } from '../../shell/settings/stepper-row.component';
import { SwitchRowComponent } from '../../shell/settings/switch-row.component';
import { EmptyStateComponent } from '../../shell/widgets/empty-state.component';
import { BranchSwitchComponent } from '../branches/branch-switch.component';
import { Branches } from '../branches/branches';
import { JobBarComponent } from '../jobs/job-bar.component';
import { MenuJobs } from '../jobs/menu-jobs';
import { MenuPlace } from '../jobs/menu-roads';
import { MenuRowComponent } from '../jobs/menu-row.component';
import { AddBranchComponent } from './add-branch.component';
import { BranchFieldRowComponent } from './branch-field-row.component';
import { READY_MINUTES } from './platform-fields';
import { NumberName, PlatformRow, SwitchName } from './platform-pages';
import { PlatformSettings, rowTitles } from './platform-settings';
import { PrinterRowComponent } from './printer-row.component';
import { ReceiptRowComponent } from './receipt-row.component';

/** The rows that need no words below their title. */
const SPEAKING_TITLES: readonly (SwitchName | NumberName)[] = [
  'showPlatformOnReceipt',
  'soundAlert',
  'preparationMinutes',
  'autoPrepareMinutes',
];

/** Whether the business sells at the platform, where, and what happens to its orders. */
@Component({
  selector: 'app-platform-main',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [
    AddBranchComponent,
    BranchFieldRowComponent,
    BranchSwitchComponent,
    ChoiceRowComponent,
    EmptyStateComponent,
    HeroBandComponent,
    JobBarComponent,
    LineIconComponent,
    LinkRowComponent,
    MenuRowComponent,
    PlatformArtComponent,
    PlatformLogoComponent,
    PrinterRowComponent,
    ReceiptRowComponent,
    SettingsGroupComponent,
    SettingsPageComponent,
    StepperRowComponent,
    SwitchRowComponent,
  ],
  templateUrl: './platform-main.component.html',
  host: { class: 'flex min-h-0 flex-1 flex-col' },
})
export class PlatformMainComponent {
  protected readonly platform = inject(PlatformSettings);
  protected readonly branches = inject(Branches);
  protected readonly jobs = inject(MenuJobs);

  /** The id of the branch that the person wants to see. */
  readonly opened = output<string>();

  /**
   * The least, most and step by which stepReady in PlatformSettings limits itself, not the list of
   * the same name in platform-pages.
   */
  protected readonly minutes = READY_MINUTES;
  protected readonly titles = rowTitles;
  protected readonly isAdding = signal(false);
  /**
   * A row with `when` drops out while that switch is off: with autoPrepare off, the times group of
   * trendyol keeps preparationMinutes and autoPrepare and loses autoPrepareMinutes. Each group is
   * copied, since the page descriptions are shared constants.
   */
  protected readonly groups = computed(() =>
    this.platform.page.groups.map((group) => ({
      ...group,
      rows: group.rows.filter(({ when }) => !when || this.platform.value()[when]),
    })),
  );
  /** Nothing works yet of an account without its keys. */
  protected readonly isIdle = computed(() => !this.platform.value().enabled || !this.platform.isConnected());
  /**
   * Stands for the whole account, hence the empty code. The count is of branches the platform
   * tells of, not of those entered: 3 gives MENU_TO_BRANCHES with that number, 0 gives
   * MENU_TO_ALL.
   */
  protected readonly accountMenu = computed<MenuPlace>(() => {
    const { length: count } = this.platform.live();
    return {
      platform: this.platform.page.platform,
      code: '',
      name: this.platform.say('MENU_TO_ACCOUNT'),
      text: this.platform.say(count ? 'MENU_TO_BRANCHES' : 'MENU_TO_ALL', { count }),
    };
  });

  /**
   * The key is built from the title, so autoAccept reads ROW_AUTO_APPROVE_DESC. A new setting
   * needs such a text or a place in SPEAKING_TITLES.
   */
  protected textOf(name: SwitchName | NumberName): string {
    return SPEAKING_TITLES.includes(name) ? '' : this.platform.say(`${rowTitles[name]}_DESC`);
  }

  /**
   * Empty where the page lists no values, as for autoPrepareMinutes of deliveryhero, which is
   * stepped instead.
   */
  protected choicesOf(name: NumberName): { value: number; text: string }[] {
    const values = this.platform.page.numbers[name]?.values ?? [];
    return values.map((value) => ({ value, text: this.platform.withUnit(name, value) }));
  }

  protected menuOf(code: string): MenuPlace {
    return { platform: this.platform.page.platform, code, name: '', text: '' };
  }

  /**
   * A receipt row has no name, so its kind tells it from the others.
   */
  protected idOf(row: PlatformRow): string {
    return 'name' in row ? row.name : row.kind;
  }
}
