/*
 * Drives the settings page of the pickup board. The settings live in `orderScreenForm`, and the
 * texts of the page are computed from its `value` signal and from the saloons, which the
 * constructor loads once. Edits go the other way: a handler builds a finished, translated sentence
 * about the change and hands both to the form. The selected saloons are not kept as a second list
 * but derived from the ids in the settings, so the counter and the band at the top agree.
 */
import { ChangeDetectionStrategy, Component, computed, inject, signal } from '@angular/core';
import { RouterLink } from '@angular/router';
import { TextParams, TranslatePipe, Translations } from '../../core/languages/translations';
import { isOnlinePlatformType } from '../../core/records/online-platforms';
import { TokenStorageService } from '../../core/session/token-storage.service';
import {
  ORDER_SCREEN_AUTO_CLEAR_MAX,
  ORDER_SCREEN_AUTO_CLEAR_MIN,
} from '../../core/settings/order-screen-config';
import { restLogoUrl } from '../../core/settings/rest-logo';
import { RestSettingsService } from '../../core/settings/rest-settings.service';
import { TextSize } from '../../core/settings/setting-choices';
import { Toasts } from '../../core/toasts/toasts';
import { IconButtonComponent } from '../../shell/widgets/icon-button.component';
import { ChoiceRowComponent, RowChoice } from '../../shell/settings/choice-row.component';
import { HeroBandComponent } from '../../shell/settings/hero-band.component';
import { LinkRowComponent } from '../../shell/settings/link-row.component';
import { SettingsGroupComponent } from '../../shell/settings/settings-group.component';
import { SettingsPageComponent } from '../../shell/settings/settings-page.component';
import { StepperRowComponent } from '../../shell/settings/stepper-row.component';
import { SwitchRowComponent } from '../../shell/settings/switch-row.component';
import { Choice } from '../../shell/widgets/choice-field.component';
import { EmptyStateComponent } from '../../shell/widgets/empty-state.component';
import { Saloon } from '../../tables/saloons/saloon';
import { SaloonService } from '../../tables/saloons/saloon.service';
import { OrderScreenBoardComponent } from '../board/order-screen-board.component';
import { BoardThemes } from './board-themes';
import { LinkedScreensComponent } from './linked-screens.component';
import { OrderScreenSettings, orderScreenForm } from './order-screen-form';
import { samplePreparing, sampleReady } from './sample-tickets';
import { ThemeWindowComponent } from './theme-window.component';

/** What the pickup board shows, how it looks, and on which screens. */
@Component({
  selector: 'app-order-screen-settings',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [
    ChoiceRowComponent,
    EmptyStateComponent,
    HeroBandComponent,
    IconButtonComponent,
    LinkRowComponent,
    LinkedScreensComponent,
    OrderScreenBoardComponent,
    RouterLink,
    SettingsGroupComponent,
    SettingsPageComponent,
    StepperRowComponent,
    SwitchRowComponent,
    ThemeWindowComponent,
    TranslatePipe,
  ],
  templateUrl: './order-screen-settings.component.html',
  host: { class: 'flex min-h-0 flex-1 flex-col' },
})
export class OrderScreenSettingsComponent {
  private readonly translations = inject(Translations);
  private readonly saloonService = inject(SaloonService);
  private readonly storage = inject(TokenStorageService);
  private readonly toasts = inject(Toasts);
  protected readonly themes = inject(BoardThemes);

  protected readonly form = orderScreenForm();
  protected readonly settings = this.form.value;
  protected readonly restName = inject(RestSettingsService).getRestName;
  protected readonly logoUrl = computed(() => restLogoUrl(this.storage.getRest()));

  protected readonly saloons = signal<readonly Saloon[]>([]);
  protected readonly isLoading = signal(true);
  /**
   * Goes by the loaded list, so the order is that of the saloons, and an id without a loaded
   * saloon drops out. With A, B and C loaded and the ids C, A, X, the result is A and C, and the
   * counter reads "2 / 3".
   */
  private readonly selected = computed(() =>
    this.saloons().filter(({ _id }) => this.settings().saloonIds.includes(_id)),
  );
  protected readonly saloonCount = computed(() => `${this.selected().length} / ${this.saloons().length}`);

  protected readonly isUpright = signal(false);
  protected readonly isChoosingTheme = signal(false);
  protected readonly preparing = samplePreparing;
  protected readonly ready = sampleReady;

  protected readonly minAutoClear = ORDER_SCREEN_AUTO_CLEAR_MIN;
  protected readonly maxAutoClear = ORDER_SCREEN_AUTO_CLEAR_MAX;
  /**
   * Holds translation keys, which `sizeName` turns into text. `columns` below holds finished
   * labels instead, since each needs its number filled in.
   */
  protected readonly sizes: readonly Choice<TextSize>[] = [
    { value: 'normal', text: 'SETTINGS.ORDER_SCREEN.SIZE_NORMAL' },
    { value: 'buyuk', text: 'SETTINGS.ORDER_SCREEN.SIZE_BIG' },
    { value: 'cok_buyuk', text: 'SETTINGS.ORDER_SCREEN.SIZE_HUGE' },
  ];
  protected readonly columns = computed<readonly RowChoice<'one' | 'two'>[]>(() => [
    { value: 'one', text: '1', icon: 'column', label: this.text('SETTINGS.ORDER_SCREEN.COLS_N', { n: 1 }) },
    { value: 'two', text: '2', icon: 'columns', label: this.text('SETTINGS.ORDER_SCREEN.COLS_N', { n: 2 }) },
  ]);

  /** The band at the top says in one line what the board does now. */
  protected readonly hero = computed(() => {
    const { module, dogrudanSatis } = this.settings();
    // The order matters: a board that is off is described as off, even with direct sale on or
    // saloons chosen.
    if (!module)
      return {
        headline: this.text('SETTINGS.ORDER_SCREEN.HERO_OFF'),
        text: this.text('SETTINGS.ORDER_SCREEN.HERO_OFF_DESC'),
      };
    if (dogrudanSatis)
      return {
        headline: this.text('SETTINGS.ORDER_SCREEN.HERO_DIRECT'),
        text: this.text('SETTINGS.ORDER_SCREEN.HERO_DIRECT_DESC'),
      };
    const names = this.selected().map(({ name }) => name);
    // Two saloons give a count of 2 and the text "A, B". With none, the headline still gets its
    // count of 0, but the text has a key of its own, as the list of names would be blank.
    return {
      headline: this.text('SETTINGS.ORDER_SCREEN.HERO_SALOONS', { count: names.length }),
      text: names.length
        ? this.text('SETTINGS.ORDER_SCREEN.HERO_SALOONS_DESC', { names: names.join(', ') })
        : this.text('SETTINGS.ORDER_SCREEN.HERO_NO_SALOON'),
    };
  });
  /**
   * The first sentence depends on direct sale; the note on online orders follows in both cases.
   */
  protected readonly saloonNote = computed(() =>
    [
      this.settings().dogrudanSatis
        ? 'SETTINGS.ORDER_SCREEN.SALOONS_NOTE_DIRECT'
        : 'SETTINGS.ORDER_SCREEN.SALOONS_NOTE_DESK',
      'SETTINGS.ORDER_SCREEN.ONLINE_NOTE',
    ]
      .map((key) => this.text(key))
      .join(' '),
  );

  constructor() {
    // A constructor cannot wait, so the page starts with `isLoading` on. A failed fetch is dealt
    // with inside the method.
    void this.loadSaloons();
  }

  /** `changed` is the key of what the person reads about it, with the new value. */
  protected change(change: Partial<OrderScreenSettings>, changed: string, v?: string | boolean): void {
    // A boolean becomes the translated word for on or off, and a string goes in as it is. Without
    // `v` the message gets no value.
    const value =
      typeof v === 'boolean' ? this.text(v ? 'SETTINGS.ORDER_SCREEN.ON' : 'SETTINGS.ORDER_SCREEN.OFF') : v;
    this.form.change(change, this.text(changed, { v: value }));
  }

  protected setColumns(change: Partial<OrderScreenSettings>, changed: string): void {
    // Takes the value of the first field only, so `change` must hold just the one layout. 'one'
    // gives 1, and another value gives 2.
    const [layout] = Object.values(change);
    this.form.change(change, this.text(changed, { n: layout === 'one' ? 1 : 2 }));
  }

  protected setAutoClear(autoClearMin: number): void {
    this.form.step(
      { autoClearMin },
      this.text('SETTINGS.ORDER_SCREEN.CHANGE_AUTO_CLEAR', { n: autoClearMin }),
    );
  }

  protected toggleSaloon({ _id, name }: Saloon, isShown: boolean): void {
    // Both steps are functions of the settings, so they work on the list they are handed. The id
    // is taken out before it is added, which prevents duplicates: adding a to [a, b] gives [b, a].
    const show = ({ saloonIds }: OrderScreenSettings) => ({
      saloonIds: [...saloonIds.filter((id) => id !== _id), _id],
    });
    const hide = ({ saloonIds }: OrderScreenSettings) => ({
      saloonIds: saloonIds.filter((id) => id !== _id),
    });
    const changed = this.text(
      isShown ? 'SETTINGS.ORDER_SCREEN.CHANGE_SALOON_ADD' : 'SETTINGS.ORDER_SCREEN.CHANGE_SALOON_REMOVE',
      { v: name },
    );
    // The form gets the opposite step along with the change. That step touches this one id and
    // leaves the others alone, though a saloon that is put back lands at the end of the list.
    if (isShown) this.form.change(show, changed, hide);
    else this.form.change(hide, changed, show);
  }

  protected sizeName(size: TextSize): string {
    return this.text(this.sizes.find(({ value }) => value === size)?.text ?? '');
  }

  private text(key: string, params?: TextParams): string {
    return this.translations.text(key, params);
  }

  private async loadSaloons(): Promise<void> {
    try {
      const saloons = await this.saloonService.fetchSaloons({ silent: true });
      // Online platforms are left out here, so they count neither among the choices nor in the
      // total.
      this.saloons.set(saloons.filter((saloon) => !isOnlinePlatformType(saloon)));
    } catch {
      this.toasts.error(this.text('SETTINGS.ORDER_SCREEN.LOAD_FAILED'));
    }
    // Runs after success and failure alike; without it a failed fetch would leave the page loading
    // for good.
    this.isLoading.set(false);
  }
}
