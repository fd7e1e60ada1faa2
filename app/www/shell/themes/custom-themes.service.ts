import { Injectable, computed, effect, inject, signal, untracked } from '@angular/core';
import { TokenStorageService } from '../../core/session/token-storage.service';
import { sameRecord } from '../../core/records/same-record';
import { RestSettingsService } from '../../core/settings/rest-settings.service';
import { keepOnDevice, readFromDevice } from '../../core/storage/device-storage';
import { DEFAULT_THEME } from './builtin-themes';
import { CustomTheme, customThemeRule, customThemeValue, parseCustomThemes } from './custom-theme';

const TRIAL_THEME = 'ct-trial';

/** Puts the business's own themes on the page, and keeps which theme this device uses. */
@Injectable({ providedIn: 'root' })
export class CustomThemesService {
  private readonly storage = inject(TokenStorageService);
  private readonly settings = inject(RestSettingsService);
  private readonly root = document.documentElement;

  private readonly hasBusiness = computed(() => this.storage.getRest() !== null);
  private readonly ofScreen = signal<CustomTheme | null>(null);
  private readonly isTrying = signal(false);
  private readonly chosen = signal(readFromDevice('theme') || this.root.dataset['theme'] || DEFAULT_THEME);

  /** As the business has stored them. */
  readonly themes = computed(() => parseCustomThemes(this.storage.getRest()?.settings?.['custom_themes']), {
    equal: sameRecord,
  });
  /** The theme of a pickup board, where nobody signs in. */
  readonly screenTheme = this.ofScreen.asReadonly();
  /** The theme that this device uses. */
  readonly currentDeviceTheme = this.chosen.asReadonly();
  /** A theme is being tried on the whole page. */
  readonly live = this.isTrying.asReadonly();
  readonly knownValues = computed(() => {
    const screenTheme = this.ofScreen();
    const known = screenTheme ? [...this.themes(), screenTheme] : this.themes();
    return new Set(known.map(({ id }) => customThemeValue(id)));
  });

  constructor() {
    effect(() => {
      const themes = this.themes();
      // The sign-in screen goes on in the colours of this device.
      if (this.hasBusiness()) untracked(() => this.apply(themes));
    });
  }

  knows(value: string): boolean {
    return !isCustom(value) || this.knownValues().has(value);
  }

  /** Changes the themes of the business; the answer is whether it was saved. The person is told of a failure. */
  save(change: (newest: CustomTheme[]) => CustomTheme[]): Promise<boolean> {
    const changeStored = (newest: unknown) => change(parseCustomThemes(newest));
    return this.settings.changeStored('custom_themes', changeStored, { failed: 'THEME_EDITOR.SAVE_FAILED' });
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

  private apply(themes: readonly CustomTheme[]): void {
    const rules = themes.map((theme) => customThemeRule(customThemeValue(theme.id), theme)).join('\n');
    writeRules('kavro-custom-themes', rules);
    keepOnDevice('theme_rules', rules); // For assets/first-theme.js.
    if (!this.isTrying() && isCustom(this.chosen())) this.wearDeviceTheme();
  }

  /** A theme that another till has deleted gives way to the default. */
  private wearDeviceTheme(): void {
    const value = this.chosen();
    if (this.knows(value) || !this.hasBusiness()) this.root.dataset['theme'] = value;
    else this.useOnThisDevice(DEFAULT_THEME);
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
