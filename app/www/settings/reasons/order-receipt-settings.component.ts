/*
 * Shows one kind of preset at a time. The open tab and the chosen reason kind together give
 * `kind`, from which the search term, the matching presets and the texts for the note and the
 * empty list follow. The lists belong to `PresetEditing`, which the component provides itself, so
 * each instance of the page works on its own; they are loaded again when the current user changes.
 */
import {
  ChangeDetectionStrategy,
  Component,
  computed,
  effect,
  inject,
  signal,
  untracked,
} from '@angular/core';
import { AppPercentPipe } from '../../core/formats/app-percent.pipe';
import { TranslatePipe } from '../../core/languages/translations';
import { AuthService } from '../../core/session/auth.service';
import { RestSettingsService } from '../../core/settings/rest-settings.service';
import { LineIconComponent } from '../../shell/drawings/line-icon.component';
import { HeroBandComponent } from '../../shell/settings/hero-band.component';
import { LinkRowComponent } from '../../shell/settings/link-row.component';
import { SettingsGroupComponent } from '../../shell/settings/settings-group.component';
import { SettingsPageComponent } from '../../shell/settings/settings-page.component';
import { EmptyStateComponent } from '../../shell/widgets/empty-state.component';
import { NoAnswerComponent } from '../../shell/widgets/no-answer.component';
import { SearchFieldComponent } from '../../shell/widgets/search-field.component';
import { KINDS, Preset, PresetKind, REASON_KINDS, lowerCase } from './preset';
import { PresetEditing } from './preset-editing';
import { PresetWindowComponent } from './preset-window.component';

/** What staff choose from when they take something back, give it away or write a note. */
@Component({
  selector: 'app-order-receipt-settings',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [
    AppPercentPipe,
    EmptyStateComponent,
    HeroBandComponent,
    LineIconComponent,
    LinkRowComponent,
    NoAnswerComponent,
    PresetWindowComponent,
    SearchFieldComponent,
    SettingsGroupComponent,
    SettingsPageComponent,
    TranslatePipe,
  ],
  providers: [PresetEditing],
  templateUrl: './order-receipt-settings.component.html',
  host: { class: 'flex min-h-0 flex-1 flex-col' },
})
export class OrderReceiptSettingsComponent {
  protected readonly editing = inject(PresetEditing);
  protected readonly lists = this.editing.lists;
  protected readonly settings = inject(RestSettingsService);

  protected readonly reasonKinds = REASON_KINDS;
  protected readonly reasonKind = signal<(typeof REASON_KINDS)[number]>('delete');
  /**
   * The order counts: the first tab is open at the start, and `showsNotes` compares with the
   * second.
   */
  protected readonly tabs = [
    { text: 'SETTINGS.ORDER_RECEIPT.PAGE.TAB_REASONS' },
    { text: 'SETTINGS.ORDER_RECEIPT.PAGE.TAB_NOTES' },
  ];
  protected readonly tab = signal(this.tabs[0].text);
  protected readonly showsNotes = computed(() => this.tab() === this.tabs[1].text);
  protected readonly kind = computed<PresetKind>(() => (this.showsNotes() ? 'note' : this.reasonKind()));
  /**
   * One term for each kind, so that changing tabs neither loses a search nor applies it to another
   * list.
   */
  protected readonly searches = signal<Partial<Record<PresetKind, string>>>({});
  protected readonly search = computed(() => this.searches()[this.kind()] ?? '');
  protected readonly opened = signal<Preset | 'new' | null>(null);

  /**
   * Both sides go through the same `lowerCase`, so case makes no difference; an empty search keeps
   * the whole list.
   */
  protected readonly found = computed(() =>
    this.lists()[this.kind()].filter(({ text }) => lowerCase(text).includes(lowerCase(this.search()))),
  );
  protected readonly reasonsTotal = computed(() =>
    REASON_KINDS.reduce((total, kind) => total + this.lists()[kind].length, 0),
  );
  protected readonly isKnown = computed(() => !Object.keys(this.editing.missing()).length);
  protected readonly note = computed(() => `SETTINGS.ORDER_RECEIPT.${KINDS[this.kind()].texts}.CARD_DESC`);
  protected readonly empty = computed(() => {
    // Comes first, because a list emptied by a search is not an empty list.
    if (this.search().trim()) return 'SETTINGS.ORDER_RECEIPT.REASON_TABLE.NO_RESULTS';
    if (this.showsNotes()) return 'SETTINGS.ORDER_RECEIPT.QUICK_NOTES.EMPTY';
    // Each reason kind needs a text of its own under this name: 'delete' leads to `EMPTY_DELETE`.
    return `SETTINGS.ORDER_RECEIPT.PAGE.EMPTY_${this.reasonKind().toUpperCase()}`;
  });

  constructor() {
    const auth = inject(AuthService);
    effect(() => {
      // Read only to make the effect run again for another user.
      auth.currentUser();
      // Without `untracked`, signals that `loadAll` reads before its first wait would become
      // dependencies too, and loading could set itself off again.
      untracked(() => void this.editing.loadAll());
    });
  }

  protected setSearch(term: string): void {
    // Makes a new object, since a signal compares by identity and would not notice a change inside
    // the old one.
    this.searches.update((searches) => ({ ...searches, [this.kind()]: term }));
  }
}
