/*
 * Offers the built-in and the business's own themes in titled groups, and finds the name for a
 * stored theme value. Names of built-in themes are translated, those of custom ones are shown as
 * the business wrote them.
 */
import { Injectable, computed, inject } from '@angular/core';
import { Translations } from '../../core/languages/translations';
import { ORDER_SCREEN_THEMES } from '../../core/settings/order-screen-config';
import { customThemeValue } from '../../shell/themes/custom-theme';
import { CustomThemesService } from '../../shell/themes/custom-themes.service';

/** The themes that a pickup board may wear, by their names. */
@Injectable({ providedIn: 'root' })
export class BoardThemes {
  private readonly translations = inject(Translations);
  private readonly service = inject(CustomThemesService);

  private readonly custom = computed(() =>
    this.service.themes().map(({ id, name }) => ({ value: customThemeValue(id), name })),
  );

  /**
   * Groups without themes are left out, so a business with no themes of its own doesn't see an
   * empty title.
   */
  readonly groups = computed(() =>
    [
      { title: 'THEME_GROUP_APP', themes: this.builtIn('app') },
      { title: 'THEME_GROUP_CUSTOM', themes: this.custom() },
      { title: 'THEME_GROUP_CONTRAST', themes: this.builtIn('contrast') },
    ].filter(({ themes }) => themes.length),
  );

  /** A theme that the business has deleted is called what the board wears then. */
  nameOf(value: string): string {
    const custom = this.custom().find((theme) => theme.value === value);
    if (custom) return custom.name;
    // A value with 'ct-' that was not found above belongs to a custom theme that is gone. It has
    // no translation, so it gets the name of APP, as an empty value does.
    const key = value.startsWith('ct-') ? '' : value;
    return this.translations.text(`SETTINGS.ORDER_SCREEN.THEMES.${key || 'APP'}`);
  }

  private builtIn(wanted: string): { value: string; name: string }[] {
    return ORDER_SCREEN_THEMES.filter(({ group }) => group === wanted).map(({ value }) => ({
      value,
      name: this.nameOf(value),
    }));
  }
}
