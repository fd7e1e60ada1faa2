/*
 * Splits the saloons into rooms, which have no type, and platforms, which have one, and decides
 * whether the platforms get buttons of their own or fold into one. The lists, the fold and the
 * busy flag are computed from signals of the injected services, the inputs and the window's width.
 * A choice goes back to the saloon service, whose selected id then scrolls the list to the pressed
 * button. A change of view is not applied here: it is emitted, and the parent has to hand it back
 * as an input.
 */
import { NgTemplateOutlet } from '@angular/common';
import {
  ChangeDetectionStrategy,
  Component,
  ElementRef,
  afterRenderEffect,
  computed,
  inject,
  input,
  output,
  signal,
  viewChild,
} from '@angular/core';
import { TranslatePipe, Translations } from '../../core/languages/translations';
import { SaloonOccupancyStyle } from '../../core/settings/setting-choices';
import { LineIconComponent } from '../../shell/drawings/line-icon.component';
import { LayoutService } from '../../shell/layout/layout.service';
import { DeskActionsService } from '../desks/desk-actions.service';
import { FloorViewMode } from '../floor/floor-settings';
import { Saloon } from '../saloons/saloon';
import { SaloonService } from '../saloons/saloon.service';
import { SaloonPickerComponent } from './saloon-picker.component';
import { SaloonSummaryComponent } from './saloon-summary.component';

/** From this width on, two platforms have room beside the rooms; the styles say the same. */
const WIDE = '(min-width: 66rem)';

/** The rooms, and the online platforms beside them. On small screens one button stands for all of them. */
@Component({
  selector: 'app-saloon-slider',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [
    NgTemplateOutlet,
    LineIconComponent,
    SaloonPickerComponent,
    SaloonSummaryComponent,
    TranslatePipe,
  ],
  templateUrl: './saloon-slider.component.html',
  styleUrl: './saloon-slider.component.css',
  host: { '(window:resize)': 'isWide.set(reachesWide())' },
})
export class SaloonSliderComponent {
  private readonly actions = inject(DeskActionsService);
  private readonly translations = inject(Translations);
  protected readonly saloons = inject(SaloonService);
  protected readonly layout = inject(LayoutService);
  private readonly list = viewChild<ElementRef<HTMLElement>>('list');

  readonly occupancyStyle = input<SaloonOccupancyStyle>('line');
  /** Platforms stand apart from the rooms, and share one button when they are many. */
  readonly onlineWindow = input(true);
  readonly viewMode = input<FloorViewMode>('grid');
  readonly showViewToggle = input(false);
  readonly selectedViewModel = output<FloorViewMode>();

  protected readonly views = [
    { mode: 'grid', icon: 'grid', text: 'FLOOR_PLAN.VIEW.GRID' },
    { mode: 'floor', icon: 'floor', text: 'FLOOR_PLAN.VIEW.FLOOR' },
  ] as const;
  protected readonly otherViews = computed(() => this.views.filter(({ mode }) => mode !== this.viewMode()));
  /**
   * Has to stand before isWide, which calls it while the fields are being initialised. The resize
   * listener of the host calls it again later.
   */
  protected readonly reachesWide = () => matchMedia(WIDE).matches;
  protected readonly isWide = signal(this.reachesWide());
  protected readonly isListOpen = signal(false);

  protected readonly rooms = computed(() => this.saloons.saloons().filter(({ type }) => !type));
  protected readonly platforms = computed(() => this.saloons.saloons().filter(({ type }) => type));
  /** What many platforms show together: the one on the screen, else all of them. Null where each has room. */
  protected readonly folded = computed<Saloon | null>(() => {
    const platforms = this.platforms();
    // On a wide screen two platforms still keep their own buttons and three fold; on a narrow one
    // two already do.
    if (!this.onlineWindow() || platforms.length <= (this.isWide() ? 2 : 1)) return null;
    // One unknown count makes the sum unknown: 2, null and 3 give null, while 2, 0 and 3 give 5.
    const counts = platforms.map(({ busy_desk_count }) => busy_desk_count);
    return (
      platforms.find(({ _id }) => _id === this.saloons.selectedSaloonId()) ?? {
        _id: '',
        name: this.translations.text('TABLES.SALOON_ONLINE'),
        type: 'online',
        desk_count: null,
        busy_desk_count: counts.includes(null) ? null : counts.reduce((sum, n) => sum! + n!, 0),
      }
    );
  });
  protected readonly isBusy = computed(() => !!this.actions.openingSlowly());

  constructor() {
    // Whoever comes back to the tables finds the rooms standing still.
    let behavior: ScrollBehavior = 'instant';
    afterRenderEffect(() => {
      // Leaving here keeps the behaviour at 'instant' until there is a selection, so the first
      // scroll jumps. Later ones use 'auto', which follows the scroll-behavior of the styles.
      if (!this.saloons.selectedSaloonId()) return;
      const selected = this.list()?.nativeElement.querySelector('[aria-pressed="true"]');
      selected?.scrollIntoView({ inline: 'center', block: 'nearest', behavior });
      behavior = 'auto';
    });
  }

  protected changeViewMode(mode: FloorViewMode): void {
    if (mode !== this.viewMode()) this.selectedViewModel.emit(mode);
  }

  protected select(saloon: Saloon): void {
    // The list closes even when the choice is dropped because a desk is being opened.
    this.isListOpen.set(false);
    if (!this.actions.opening()) this.saloons.selectSaloon(saloon);
  }
}
