/*
 * Joins the stored settings, the fixed preference groups and the typed search into the groups that
 * the page shows. The form's value feeds `business`, which decides what is in sight and which
 * choices the rows offer; the words of those choices are searched as well. Edits go the other way,
 * through `save` into the form, whose changed value then runs through the same chain.
 */
import { ChangeDetectionStrategy, Component, computed, inject, signal } from '@angular/core';
import { AppNumberPipe } from '../../core/formats/app-number.pipe';
import { TranslatePipe, Translations } from '../../core/languages/translations';
import { RestSettings } from '../../core/session/session-records';
import { TokenStorageService } from '../../core/session/token-storage.service';
import { Toasts } from '../../core/toasts/toasts';
import { LineIconComponent } from '../../shell/drawings/line-icon.component';
import { ChoiceRowComponent, RowChoice } from '../../shell/settings/choice-row.component';
import { Edit, SettingsForm } from '../../shell/settings/settings-form';
import { SettingsGroupComponent } from '../../shell/settings/settings-group.component';
import { SettingsPageComponent } from '../../shell/settings/settings-page.component';
import { SettingsRowComponent } from '../../shell/settings/settings-row.component';
import { StepperRowComponent } from '../../shell/settings/stepper-row.component';
import { SwitchRowComponent } from '../../shell/settings/switch-row.component';
import { TextRowComponent } from '../../shell/settings/text-row.component';
import { EmptyStateComponent } from '../../shell/widgets/empty-state.component';
import { FloorPlanService } from '../../tables/floor/floor-plan.service';
import { PictureChoiceComponent } from './picture-choice.component';
import { Business, ChoiceOfOne, Preference, PreferenceGroup } from './preference';
import { PREFERENCE_GROUPS } from './preference-groups';
import { findPreferences, shownPreferences } from './preference-search';

/** How the business wants its tills to behave: each change holds at once, on all of them. */
@Component({
  selector: 'app-preferences-settings',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [
    AppNumberPipe,
    ChoiceRowComponent,
    EmptyStateComponent,
    LineIconComponent,
    PictureChoiceComponent,
    SettingsGroupComponent,
    SettingsPageComponent,
    SettingsRowComponent,
    StepperRowComponent,
    SwitchRowComponent,
    TextRowComponent,
    TranslatePipe,
  ],
  templateUrl: './preferences-settings.component.html',
  host: { class: 'flex min-h-0 flex-1 flex-col' },
})
export class PreferencesSettingsComponent {
  private readonly storage = inject(TokenStorageService);
  private readonly translations = inject(Translations);
  private readonly toasts = inject(Toasts);
  protected readonly floorPlans = inject(FloorPlanService);

  /**
   * The settings pass through unchanged both times, so the form's value keeps the shape that the
   * rows' `read` and `write` expect.
   */
  protected readonly form = new SettingsForm<RestSettings>(asStored, asStored, {
    failed: 'SETTINGS.ORDER_RECEIPT.SAVE_FAILED',
    saved: () => this.toasts.success(this.translations.text('SETTINGS.ORDER_RECEIPT.SAVE_SUCCESS')),
  });
  protected readonly settings = this.form.value;
  protected readonly business = computed<Business>(() => ({
    manager_email: this.storage.getRest()?.['manager_email'],
    settings: this.settings(),
  }));

  protected readonly search = signal<string | undefined>('');
  /** Of every row that has some, so that they are made once. */
  private readonly choices = computed(() => {
    const [now, language] = [this.business(), this.translations.language()];
    const rows = PREFERENCE_GROUPS.flatMap(({ rows }) => rows);
    // Keyed by the row object itself. `shownPreferences` and `findPreferences` copy groups but
    // hand the row objects on, so `choicesOf` still finds them after filtering; a copied row would
    // get no choices.
    return new Map(rows.map((row) => [row, 'choices' in row ? row.choices(now, language) : []]));
  });
  /**
   * Hiding comes before searching: a matching heading brings in all rows of its group, and they
   * must not include hidden ones. An empty or undefined search has no terms, so each shown group
   * that has rows stays whole.
   */
  protected readonly groups = computed(() =>
    findPreferences(shownPreferences(PREFERENCE_GROUPS, this.business()), this.search() ?? '', (part) =>
      this.textsOf(part),
    ),
  );

  protected choicesOf(row: ChoiceOfOne): readonly RowChoice<string>[] {
    return this.choices().get(row) ?? [];
  }

  /** Nothing is saved of what can't be meant. */
  protected save(edit: Edit<RestSettings> | null, title = ''): void {
    // A null comes from a typed row that refused its input; the form is then left alone and the
    // message names the row by `title`.
    if (edit) this.form.change(edit, '');
    else this.toasts.error(this.translations.text('SETTINGS.PREFERENCES.NOT_CHANGED', { title }));
  }

  /** Everything that a heading or a row says. */
  private textsOf(part: PreferenceGroup | Preference): string[] {
    const boxes = 'boxes' in part ? part.boxes : [];
    // Only rows have a `kind`, so a group gets no choices here. Its rows are not gathered either,
    // as `findPreferences` tests them one by one.
    const choices = 'kind' in part ? (this.choices().get(part) ?? []) : [];
    const keys = [
      part.title,
      part.text,
      ...boxes.map(({ title }) => title),
      ...choices.map(({ text }) => text),
    ];
    return keys.map((key) => (key ? this.translations.text(key) : ''));
  }
}

/**
 * Can stand below the class, because field initialisers run only when an instance is made, after
 * this constant has its value.
 */
const asStored = (settings: RestSettings): RestSettings => settings;
