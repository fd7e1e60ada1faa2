import { Injectable, computed, effect, inject, linkedSignal, signal, untracked } from '@angular/core';
import { demoMode } from '../../../core/demo/demo-mode';
import { Translations } from '../../../core/languages/translations';
import { sameRecord } from '../../../core/records/same-record';
import { AuthService } from '../../../core/session/auth.service';
import { Toasts } from '../../../core/toasts/toasts';
import { ConfirmService } from '../../window/confirm.service';
import { BUILTIN_THEMES, DEFAULT_THEME } from '../builtin-themes';
import { CustomTheme, ThemeVars, customThemeValue, cutThemeName, randomThemeId } from '../custom-theme';
import { CustomThemesService } from '../custom-themes.service';
import { ThemeVarGroup, randomGroupVars } from '../random-theme';
import { readBuiltinThemeVars } from './builtin-theme-vars';
import { SAMPLE_FLOOR } from './sample-floor';

/** The theme that the studio shows: one of the business's own, or a built-in one. */
export interface StudioTheme {
  value: string;
  custom: boolean;
  name: string;
  dark: boolean;
  vars: ThemeVars;
}

/**
 * Makes and changes themes while the real screens show the result. Changes stay in a working list until they
 * are saved for the whole business; which theme this device uses is a choice of its own.
 */
@Injectable({ providedIn: 'root' })
export class ThemeStudioService {
  private readonly customThemes = inject(CustomThemesService);
  private readonly translations = inject(Translations);
  private readonly toasts = inject(Toasts);
  private readonly confirm = inject(ConfirmService);
  private readonly floor = inject(SAMPLE_FLOOR);

  private readonly opened = signal(false);
  private readonly isSaving = signal(false);
  private readonly builtinVars = new Map<string, ThemeVars>();

  readonly builtins = BUILTIN_THEMES;
  readonly isOpen = this.opened.asReadonly();
  /** Folded to a small button; the page goes on in the theme being made. */
  readonly minimized = signal(false);
  readonly deviceTheme = this.customThemes.currentDeviceTheme;
  readonly saving = this.isSaving.asReadonly();

  /** As the business has stored them. */
  readonly saved = this.customThemes.themes;
  /** What another till saves meanwhile comes in below the changes made here. */
  private readonly working = linkedSignal<CustomTheme[], CustomTheme[]>({
    source: this.saved,
    computation: (stored, previous) =>
      previous ? withChanges(stored, previous.source, previous.value) : stored,
  });
  readonly list = this.working.asReadonly();
  readonly dirty = computed(() => !sameRecord(this.list(), this.saved()));

  private readonly values = computed(
    () =>
      new Set<string>([
        ...BUILTIN_THEMES.map(({ value }) => value),
        ...this.list().map(({ id }) => customThemeValue(id)),
      ]),
  );
  /** A theme that is gone gives way to the one in use. */
  private readonly choice = linkedSignal<Set<string>, string>({
    source: this.values,
    computation: (known, previous) =>
      [previous?.value ?? DEFAULT_THEME, untracked(this.deviceTheme)].find((value) => known.has(value)) ??
      DEFAULT_THEME,
  });
  readonly selected = this.choice.asReadonly();

  readonly current = computed((): StudioTheme => {
    const value = this.selected();
    const own = this.list().find(({ id }) => customThemeValue(id) === value);
    if (own) return { value, custom: true, name: own.name, dark: own.dark, vars: own.vars };
    const builtin = BUILTIN_THEMES.find((theme) => theme.value === value) ?? BUILTIN_THEMES[0];
    return {
      value: builtin.value,
      custom: false,
      name: this.translations.text(builtin.labelKey),
      dark: builtin.type === 'dark',
      vars: this.varsOf(builtin.value),
    };
  });
  readonly isInUse = computed(() => this.deviceTheme() === this.current().value);

  constructor() {
    effect(() => {
      const theme = this.isOpen() ? this.current() : null;
      untracked(() => this.customThemes.setLivePreview(theme));
    });
    // The account menu may choose another theme meanwhile.
    effect(() => {
      const used = this.deviceTheme();
      untracked(() => this.select(used));
    });
    // Whoever takes over the till finds its real tables, and no panel of somebody else's.
    const auth = inject(AuthService);
    effect(() => {
      if (!auth.currentPersonnel()) untracked(() => this.isOpen() && this.shut());
    });
  }

  open(): void {
    this.minimized.set(false);
    if (this.isOpen()) return;
    this.showSampleFloor(true);
    this.select(this.knows(this.deviceTheme()) ? this.deviceTheme() : DEFAULT_THEME);
    this.opened.set(true);
  }

  /** False when somebody goes on editing: unsaved changes are given up only with a yes. */
  async close(): Promise<boolean> {
    if (!this.isOpen()) return true;
    const discard = () =>
      this.confirm.ask({
        title: this.translations.text('THEME_EDITOR.DISCARD_CONFIRM'),
        confirm: this.translations.text('THEME_EDITOR.DISCARD'),
        cancel: this.translations.text('THEME_EDITOR.KEEP_EDITING'),
        danger: true,
      });
    if (this.dirty() && !(await discard())) return false;
    await this.floor?.leaveSampleDesk();
    this.shut();
    return true;
  }

  knows(value: string): boolean {
    return this.values().has(value);
  }

  select(value: string): void {
    if (this.knows(value)) this.choice.set(value);
  }

  addTheme(): void {
    const { dark, vars } = this.current();
    this.add(this.translations.text('THEME_EDITOR.NEW_NAME', { n: this.list().length + 1 }), dark, vars);
  }

  /** The value of a colour by its short name, such as "primary". */
  colorVar(key: string): string {
    return this.current().vars[`--color-${key}`];
  }

  setVar(name: string, value: string): void {
    if (this.current().vars[name] !== value) this.setVars({ [name]: value });
  }

  setName(text: string): void {
    const name = cutThemeName(text);
    if (name && name !== this.current().name) this.edit(() => ({ name }));
  }

  toggleDark(): void {
    this.edit(({ dark }) => ({ dark: !dark }));
  }

  /** New values for one group, or for the whole theme. */
  randomize(group?: ThemeVarGroup): void {
    this.setVars(randomGroupVars(this.current().dark, group));
  }

  remove(): void {
    const { value } = this.current();
    this.working.update((list) => list.filter(({ id }) => customThemeValue(id) !== value));
  }

  discard(): void {
    this.working.set(this.saved());
  }

  /** Stores the working list for every till of the business; when that fails, the changes stay in it. */
  async save(): Promise<boolean> {
    if (this.isSaving()) return false;
    this.isSaving.set(true);
    const [before, after] = [this.saved(), this.list()];
    const isSaved = await this.customThemes.save((newest) => withChanges(newest, before, after));
    this.isSaving.set(false);
    if (isSaved) this.toasts.success(this.translations.text('THEME_EDITOR.SAVED'));
    return isSaved;
  }

  /** Makes the current theme the one of this device. */
  async use(): Promise<void> {
    const { value, custom } = this.current();
    if (custom && this.dirty() && !(await this.save())) return;
    this.customThemes.useOnThisDevice(value);
  }

  private shut(): void {
    this.discard();
    this.opened.set(false);
    this.minimized.set(false);
    this.showSampleFloor(false);
  }

  private showSampleFloor(on: boolean): void {
    demoMode.set(on);
    void this.floor?.reloadRooms();
  }

  private setVars(changed: ThemeVars): void {
    this.edit(({ vars }) => ({ vars: { ...vars, ...changed } }));
  }

  /** Changes the current theme; a built-in one never changes, but gets a copy that does. */
  private edit(change: (theme: CustomTheme) => Partial<CustomTheme>): void {
    const { custom, name, dark, vars } = this.current();
    if (!custom) this.add(this.translations.text('THEME_EDITOR.COPY_NAME', { name }), dark, vars);
    const value = this.selected();
    this.working.update((list) =>
      list.map((theme) => (customThemeValue(theme.id) === value ? { ...theme, ...change(theme) } : theme)),
    );
  }

  private add(name: string, dark: boolean, vars: ThemeVars): void {
    const id = randomThemeId();
    this.working.update((list) => [...list, { id, name, dark, vars }]);
    this.choice.set(customThemeValue(id));
  }

  private varsOf(builtin: string): ThemeVars {
    let vars = this.builtinVars.get(builtin);
    if (!vars) this.builtinVars.set(builtin, (vars = readBuiltinThemeVars(builtin)));
    return vars;
  }
}

/** A list with the changes that lead from one of its earlier states to another. */
function withChanges(
  list: readonly CustomTheme[],
  before: readonly CustomTheme[],
  after: readonly CustomTheme[],
): CustomTheme[] {
  const find = (themes: readonly CustomTheme[], id: string) => themes.find((theme) => theme.id === id);
  const changed = after.filter((theme) => !sameRecord(theme, find(before, theme.id)));
  const kept = list.filter(({ id }) => find(after, id) || !find(before, id));
  return [
    ...kept.map((theme) => find(changed, theme.id) ?? theme),
    ...changed.filter(({ id }) => !find(kept, id)),
  ];
}
