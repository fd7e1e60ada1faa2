/*
 * Shows the business's own themes above the built-in ones and hands a tap to the studio service.
 * Picking or adding a theme changes what the studio shows, not what this device uses; the tag
 * marks the latter and the pressed state the former. The list doesn't hide itself: it emits closed
 * after a choice, on Escape or from the close button, and the parent takes it away.
 */
import {
  ChangeDetectionStrategy,
  Component,
  ElementRef,
  afterNextRender,
  computed,
  inject,
  output,
} from '@angular/core';
import { TranslatePipe, Translations } from '../../../core/languages/translations';
import { LineIconComponent } from '../../drawings/line-icon.component';
import { CloseButtonComponent } from '../../widgets/close-button.component';
import { customThemeValue } from '../custom-theme';
import { ThemeDotsComponent } from './theme-dots.component';
import { ThemeStudioService } from './theme-studio.service';

/** All themes, over the whole studio panel. */
@Component({
  selector: 'app-theme-list',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [CloseButtonComponent, LineIconComponent, ThemeDotsComponent, TranslatePipe],
  template: `
    <header>
      <h2>{{ 'THEME_EDITOR.THEMES' | translate }}</h2>
      <app-close-button (closed)="closed.emit()" />
    </header>
    <div class="themes">
      @for (group of groups(); track group.title) {
        <h3>{{ group.title | translate }}</h3>
        @for (theme of group.themes; track theme.value) {
          <button
            type="button"
            class="theme"
            [attr.aria-pressed]="theme.value === studio.selected()"
            (click)="pickTheme(theme.value)"
          >
            <app-theme-dots [vars]="theme.vars" [builtin]="theme.vars ? undefined : theme.value" />
            <span>{{ theme.name }}</span>
            @if (theme.value === studio.deviceTheme()) {
              <em class="tag">{{ 'THEME_EDITOR.IN_USE' | translate }}</em>
            }
          </button>
        }
      }
    </div>
    <button type="button" class="btn" (click)="addTheme()">
      <app-line-icon name="plus" class="size-5" />{{ 'THEME_EDITOR.ADD' | translate }}
    </button>
  `,
  styleUrl: './theme-list.component.css',
  host: {
    role: 'dialog',
    '[attr.aria-label]': "translations.text('THEME_EDITOR.THEMES')",
    '(keydown.escape)': 'closed.emit()',
  },
})
export class ThemeListComponent {
  protected readonly studio = inject(ThemeStudioService);
  protected readonly translations = inject(Translations);
  readonly closed = output<void>();

  /**
   * Brings both kinds of theme into one row shape, so that the template needs a single loop. It
   * runs again when the working list changes, so unsaved themes are listed too.
   */
  protected readonly groups = computed(() => {
    const own = this.studio.list().map(({ id, name, vars }) => ({ value: customThemeValue(id), name, vars }));
    // Undefined vars mark a built-in theme: the template then passes its value to the dots, which
    // take their colours from the stylesheet.
    const builtin = this.studio.builtins.map(({ value, labelKey }) => ({
      value: value as string,
      name: this.translations.text(labelKey),
      vars: undefined,
    }));
    // A group without themes loses its heading as well: with no own themes the length is 0, and
    // only the app's group remains.
    return [
      { title: 'THEME_EDITOR.MY_THEMES', themes: own },
      { title: 'THEME_EDITOR.APP_THEMES', themes: builtin },
    ].filter(({ themes }) => themes.length);
  });

  /**
   * The element is injected here because inject works only during construction, while the callback
   * runs later. The buttons don't exist before the first render, so focusing has to wait for it.
   * Focus inside the dialog also lets Escape reach the host's key listener.
   */
  constructor() {
    const { nativeElement } = inject<ElementRef<HTMLElement>>(ElementRef);
    afterNextRender(() => nativeElement.querySelector<HTMLElement>('[aria-pressed="true"]')?.focus());
  }

  /**
   * The studio ignores a value it doesn't know, but the list closes either way.
   */
  protected pickTheme(value: string): void {
    this.studio.select(value);
    this.closed.emit();
  }

  /**
   * The new theme starts with the values of the one selected now and becomes the selected one; it
   * stays unsaved until the studio saves.
   */
  protected addTheme(): void {
    this.studio.addTheme();
    this.closed.emit();
  }
}
