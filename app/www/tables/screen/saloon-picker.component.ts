/*
 * Offers rooms and the saloons of online platforms as titled groups to choose from. The groups are
 * computed anew when the inputs change: rooms come first, then one group for each platform key
 * with the sum of its open orders. The component selects nothing itself, as the choice and the
 * closing are outputs for whoever shows it. Whether it is a list or cards is read from the device
 * at creation and written back on each change.
 */
import { ChangeDetectionStrategy, Component, computed, inject, input, output, signal } from '@angular/core';
import { deskPlatformLabel, platformKeyOf } from '../../checks/platforms/platform-desk';
import { TranslatePipe, Translations } from '../../core/languages/translations';
import { SaloonOccupancyStyle } from '../../core/settings/setting-choices';
import { keepOnDevice, readFromDevice } from '../../core/storage/device-storage';
import { LineIconComponent } from '../../shell/drawings/line-icon.component';
import { LayoutService } from '../../shell/layout/layout.service';
import { CloseButtonComponent } from '../../shell/widgets/close-button.component';
import { WindowHeaderComponent } from '../../shell/widgets/window-header.component';
import { WindowComponent } from '../../shell/window/window.component';
import { Saloon } from '../saloons/saloon';
import { SaloonSummaryComponent } from './saloon-summary.component';

interface Group {
  title: string;
  /** The open orders of a platform, as far as the server tells of all its branches. */
  open: number | null;
  saloons: readonly Saloon[];
}

type Layout = 'list' | 'cards';
const LAYOUT_KEY = 'kavro.tables.saloon_picker_layout';

/** All saloons at once, to choose from. */
@Component({
  selector: 'app-saloon-picker',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [
    CloseButtonComponent,
    LineIconComponent,
    SaloonSummaryComponent,
    TranslatePipe,
    WindowComponent,
    WindowHeaderComponent,
  ],
  templateUrl: './saloon-picker.component.html',
  styleUrl: './saloon-picker.component.css',
})
export class SaloonPickerComponent {
  protected readonly window = inject(LayoutService);
  private readonly translations = inject(Translations);

  readonly rooms = input.required<readonly Saloon[]>();
  readonly platforms = input.required<readonly Saloon[]>();
  readonly selectedId = input.required<string>();
  readonly occupancyStyle = input.required<SaloonOccupancyStyle>();
  readonly picked = output<Saloon>();
  readonly closed = output<void>();

  protected readonly groups = computed<readonly Group[]>(() => {
    // Saloons whose types give the same key share a group, and the groups stand in the order in
    // which their keys first appear.
    const byPlatform = Map.groupBy(this.platforms(), ({ type }) => platformKeyOf(type));
    const ofPlatforms = [...byPlatform].map(([key, saloons]) => ({
      title: key ? deskPlatformLabel(key) : this.translations.text('TABLES.SALOON_ONLINE'),
      open: sumOf(saloons),
      saloons,
    }));
    // Rooms need a heading only to set them apart from platforms; alone they get an empty one.
    const title = ofPlatforms.length ? this.translations.text('TABLES.SALOON_TABLE_GROUP') : '';
    // Without rooms the group is left out, not shown empty. Its count is null because it holds no
    // platform orders.
    const rooms = this.rooms().length ? [{ title, open: null, saloons: this.rooms() }] : [];
    return [...rooms, ...ofPlatforms];
  });
  protected readonly layouts = [
    { layout: 'list', icon: 'list', text: 'TABLES.SALOON_LAYOUT_LIST' },
    { layout: 'cards', icon: 'grid', text: 'TABLES.SALOON_LAYOUT_CARDS' },
  ] as const;
  /**
   * Anything stored other than 'cards', or nothing at all, gives the list.
   */
  protected readonly layout = signal<Layout>(readFromDevice(LAYOUT_KEY) === 'cards' ? 'cards' : 'list');

  protected setLayout(layout: Layout): void {
    this.layout.set(layout);
    keepOnDevice(LAYOUT_KEY, layout);
  }
}

/**
 * One unknown count makes the whole sum unknown, since a partial sum would pass for the total: 2
 * and 3 give 5, but 2, null and 3 give null.
 */
const sumOf = (saloons: readonly Saloon[]): number | null =>
  saloons.reduce<number | null>(
    (sum, { busy_desk_count: busy }) => (sum === null || busy === null ? null : sum + busy),
    0,
  );
