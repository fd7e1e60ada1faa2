import { Injectable, computed, effect, inject, signal, untracked } from '@angular/core';
import { AuthService } from '../../core/session/auth.service';
import { ApiResponse } from '../../core/session/session-records';
import { RestSettingsService } from '../../core/settings/rest-settings.service';
import { keepOnDevice, readFromDevice } from '../../core/storage/device-storage';
import { DEFAULT_THEME } from './builtin-themes';
import { CustomTheme, customThemeRule, customThemeValue, parseCustomThemes } from './custom-theme';

const TRIAL_THEME = 'ct-trial';

/** Puts the business's own themes on the page, and keeps which theme this device uses. */
@Injectable({ providedIn: 'root' })
export class CustomThemesService {
  private readonly auth = inject(AuthService);
  private readonly settings = inject(RestSettingsService);
  private readonly root = document.documentElement;

  private readonly ofBusiness = signal<CustomTheme[]>([]);
  private readonly ofScreen = signal<CustomTheme | null>(null);
  private readonly isTrying = signal(false);
  private readonly chosen = signal(readFromDevice('theme') || this.root.dataset['theme'] || DEFAULT_THEME);

  readonly themes = this.ofBusiness.asReadonly();
  /** The theme of a pickup board, where nobody signs in. */
  readonly screenTheme = this.ofScreen.asReadonly();
  /** The theme that this device uses. */
  readonly currentDeviceTheme = this.chosen.asReadonly();
  /** A theme is being tried on the whole page. */
  readonly live = this.isTrying.asReadonly();
  readonly knownValues = computed(() => {
    const screenTheme = this.ofScreen();
    const known = screenTheme ? [...this.ofBusiness(), screenTheme] : this.ofBusiness();
    return new Set(known.map(({ id }) => customThemeValue(id)));
  });

  constructor() {
    effect(() => {
      const stored = this.auth.currentUser()?.rest?.settings?.['custom_themes'];
      untracked(() => this.apply(parseCustomThemes(stored)));
    });
  }

  knows(value: string): boolean {
    return !isCustom(value) || this.knownValues().has(value);
  }

  async save(themes: readonly CustomTheme[]): Promise<ApiResponse> {
    const custom_themes = themes.map(({ id, name, dark, vars }) => ({ id, name, dark, vars: { ...vars } }));
    const answer = await this.settings.saveSettingsPatch({ custom_themes });
    if (answer.status !== false) this.apply(parseCustomThemes(custom_themes));
    return answer;
  }

  apply(themes: CustomTheme[]): void {
    this.ofBusiness.set(themes);
    // The sign-in screen goes on in the colours of this device.
    if (!this.hasBusiness()) return;
    const rules = themes.map((theme) => customThemeRule(customThemeValue(theme.id), theme)).join('\n');
    writeRules('kavro-custom-themes', rules);
    keepOnDevice('theme_rules', rules); // For assets/first-theme.js.
    if (!this.isTrying() && isCustom(this.chosen())) this.wearDeviceTheme();
  }

  applyScreenTheme(theme: CustomTheme | null): void {
    const [valid = null] = parseCustomThemes([theme]);
    this.ofScreen.set(valid);
    writeRules('kavro-screen-theme', valid && customThemeRule(customThemeValue(valid.id), valid));
  }

  /** Tries a theme on the whole page; null ends the trial. */
  setLivePreview(theme: Pick<CustomTheme, 'dark' | 'vars'> | null): void {
    if (theme) {
      this.isTrying.set(true);
      writeRules('kavro-trial-theme', customThemeRule(TRIAL_THEME, theme));
      this.root.dataset['theme'] = TRIAL_THEME;
    } else if (this.isTrying()) {
      this.isTrying.set(false);
      this.wearDeviceTheme();
      writeRules('kavro-trial-theme', null);
    }
  }

  useOnThisDevice(value: string): void {
    this.root.dataset['theme'] = value;
    this.chosen.set(value);
    keepOnDevice('theme', value);
  }

  /** A theme that another till has deleted gives way to the default. */
  private wearDeviceTheme(): void {
    const value = this.chosen();
    if (this.knows(value) || !this.hasBusiness()) this.root.dataset['theme'] = value;
    else this.useOnThisDevice(DEFAULT_THEME);
  }

  private hasBusiness(): boolean {
    return !!this.auth.currentUser()?.rest;
  }
}

const isCustom = (value: string): boolean => value.startsWith('ct-');

/** Null takes the rules off the page. */
function writeRules(id: string, rules: string | null): void {
  let style = document.getElementById(id);
  if (rules === null) {
    style?.remove();
    return;
  }
  if (!style) {
    style = document.createElement('style');
    style.id = id;
    document.head.append(style);
  }
  // Writing the same rules again would make the browser style the whole page again.
  if (style.textContent !== rules) style.textContent = rules;
}
