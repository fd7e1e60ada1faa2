/*
 * Runs the account menu as one component with four views, of which the view signal names the open
 * one. Choices of theme and language are passed on to their services, while the closed and lock
 * outputs leave it to the parent to act. Whenever a view is replaced through show, the keyboard's
 * focus is carried to an element of the new one. Signing out passes through a question first and
 * then through the theme studio, which can still hold it up.
 */
import {
  ChangeDetectionStrategy,
  Component,
  ElementRef,
  Injector,
  Signal,
  afterNextRender,
  computed,
  inject,
  output,
  signal,
  viewChild,
} from '@angular/core';
import { LanguageService } from '../../../core/languages/language.service';
import { Language, SUPPORTED_LANGUAGES } from '../../../core/languages/languages';
import { TranslatePipe, Translations } from '../../../core/languages/translations';
import { PermissionService } from '../../../core/permissions/permission.service';
import { AuthService } from '../../../core/session/auth.service';
import { TokenStorageService } from '../../../core/session/token-storage.service';
import { LineIconComponent } from '../../drawings/line-icon.component';
import { BUILTIN_THEMES } from '../../themes/builtin-themes';
import { customThemeValue } from '../../themes/custom-theme';
import { CustomThemesService } from '../../themes/custom-themes.service';
import { ThemeStudioService } from '../../themes/studio/theme-studio.service';
import { WindowComponent } from '../../window/window.component';
import { initialsOf, staffName } from './staff-name';

/**
 * Each language is named in itself and not translated, so that its speakers find it. The Record
 * type makes a new Language fail to compile until it has a name here.
 */
const languageNames: Record<Language, string> = { tr: 'Türkçe', en: 'English', fr: 'Français' };

/** Who is at the till, and what this person sets on this device: theme, language, the end of the session. */
@Component({
  selector: 'app-account-menu',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [TranslatePipe, LineIconComponent, WindowComponent],
  templateUrl: './account-menu.component.html',
  styleUrls: ['./account-menu.component.css', './menu-row.css'],
})
export class AccountMenuComponent {
  private readonly auth = inject(AuthService);
  private readonly language = inject(LanguageService);
  private readonly translations = inject(Translations);
  private readonly customThemes = inject(CustomThemesService);
  private readonly studio = inject(ThemeStudioService);
  private readonly storage = inject(TokenStorageService);
  private readonly injector = inject(Injector);
  /**
   * This and the two queries below give undefined while the view that holds their element is not
   * rendered.
   */
  private readonly languageRow = viewChild<ElementRef<HTMLElement>>('languageRow');
  private readonly signOutRow = viewChild<ElementRef<HTMLElement>>('signOutRow');
  private readonly cancelButton = viewChild<ElementRef<HTMLElement>>('cancelButton');

  readonly closed = output<void>();
  readonly lock = output<void>();

  protected readonly name = computed(() => staffName(this.auth.currentPersonnel()));
  protected readonly initials = computed(() => initialsOf(this.name()));
  protected readonly canEditTheme = inject(PermissionService).can$('ayarlara_gir');

  protected readonly view = signal<'menu' | 'themes' | 'languages' | 'sign-out'>('menu');

  /**
   * The labels of built-in themes are translated, those of custom themes are shown as they were
   * named. customThemeValue brings an id into the form that activeTheme is compared with.
   */
  protected readonly themes = computed(() => [
    ...BUILTIN_THEMES.map(({ labelKey, value }) => ({ label: this.translations.text(labelKey), value })),
    ...this.customThemes.themes().map(({ id, name }) => ({ label: name, value: customThemeValue(id) })),
  ]);
  /**
   * This is read from the service once and then kept up to date by setTheme, so a theme changed
   * elsewhere does not show here while the menu is open.
   */
  protected readonly activeTheme = signal(this.customThemes.currentDeviceTheme());
  /**
   * If no listed theme has the active value, the value itself serves as the label.
   */
  protected readonly activeThemeLabel = computed(
    () => this.themes().find((theme) => theme.value === this.activeTheme())?.label ?? this.activeTheme(),
  );

  protected readonly languages = SUPPORTED_LANGUAGES;
  protected readonly languageNames = languageNames;
  protected readonly currentLanguage = computed(() => this.translations.language() as Language);

  protected get business(): string {
    return this.storage.getRest()?.name ?? '';
  }

  protected toggle(view: 'themes' | 'languages'): void {
    // Asking for the open list closes it, and asking for the other one switches over directly, so
    // at most one list is open.
    this.view.update((open) => (open === view ? 'menu' : view));
  }

  protected setTheme(value: string): void {
    this.activeTheme.set(value);
    this.customThemes.useOnThisDevice(value);
  }

  protected editThemes(): void {
    this.closed.emit();
    this.studio.open();
  }

  protected async setLanguage(language: Language): Promise<void> {
    // The menu returns only after the new language is set; if that fails, the list of languages
    // stays open. Choosing the current language just goes back.
    if (language !== this.currentLanguage()) await this.language.setLanguage(language);
    this.show('menu', this.languageRow);
  }

  protected askToSignOut(): void {
    // The focus lands on the cancel button, so pressing Enter again does not end the session by
    // accident.
    this.show('sign-out', this.cancelButton);
  }

  protected cancelSignOut(): void {
    this.show('menu', this.signOutRow);
  }

  /** The arrow keys walk along a list of choices. */
  protected walk(event: Event, by: 1 | -1): void {
    // Otherwise the arrow key would scroll the list as well.
    event.preventDefault();
    const row = event.target as HTMLElement;
    // This counts on the event coming from the row itself and on the rows being direct siblings.
    // At either end there is no sibling, and the focus stays where it is.
    const next = by > 0 ? row.nextElementSibling : row.previousElementSibling;
    (next as HTMLElement | null)?.focus();
  }

  protected async signOut(): Promise<void> {
    this.closed.emit();
    // Logging out waits for the studio to close; if close resolves to false, the session goes on,
    // although the menu has already been asked to close.
    if (await this.studio.close()) await this.auth.logout();
  }

  /** What had the keyboard's focus goes with the view before; the person continues at the given element. */
  private show(view: 'menu' | 'sign-out', next: Signal<ElementRef<HTMLElement> | undefined>): void {
    this.view.set(view);
    // The element exists only after the new view is rendered, so the query is read inside the
    // callback and not before. The injector is passed because this runs from event handlers,
    // outside an injection context.
    afterNextRender(() => next()?.nativeElement.focus(), { injector: this.injector });
  }
}
