/*
 * Builds a page from a list of named components and lets the address decide which of them appear
 * and in what look. The query parameters arrive as inputs; a computed list picks the samples, and
 * two effects carry theme and language to the rest of the app. The buttons change no state
 * themselves: they rewrite the address, and the new inputs do the rest.
 */
import { NgComponentOutlet } from '@angular/common';
import { ChangeDetectionStrategy, Component, Type, computed, effect, inject, input } from '@angular/core';
import { Router } from '@angular/router';
import { LanguageService } from '../../core/languages/language.service';
import { ControlSamples } from './control-samples';
import { DrawingSamples } from './drawing-samples';
import { FrameSamples } from './frame-samples';
import { LoadingSamples } from './loading-samples';
import { PairingSamples } from './pairing-samples';
import { PhoneSamples } from './phone-samples';
import { SettingsSamples } from './settings-samples';
import { ThemeSamples } from './theme-samples';
import { ToastSamples } from './toast-samples';
import { WidgetSamples } from './widget-samples';
import { WindowSamples } from './window-samples';

/** Each shared widget in all its states. A new widget gets a row. */
const samples: { name: string; component: Type<unknown> }[] = [
  { name: 'controls', component: ControlSamples },
  { name: 'widgets', component: WidgetSamples },
  { name: 'settings', component: SettingsSamples },
  { name: 'pairing', component: PairingSamples },
  { name: 'phone', component: PhoneSamples },
  { name: 'toasts', component: ToastSamples },
  { name: 'loading', component: LoadingSamples },
  { name: 'themes', component: ThemeSamples },
  { name: 'windows', component: WindowSamples },
  { name: 'frame', component: FrameSamples },
  { name: 'drawings', component: DrawingSamples },
];

/**
 * The names go as they are into the address and the data-theme attribute, so each must match a
 * theme in the styles.
 */
const themes = ['solva', 'mv', 'dark', 'lofi', 'black'];
const languages = ['tr', 'en', 'fr'];

/**
 * Shows the shared widgets to those who build them. The address chooses what to look at, which is how the
 * photographs are taken: /__widgets?only=toasts&theme=dark&language=fr
 */
@Component({
  selector: 'app-widgets-page',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [NgComponentOutlet],
  template: `
    @if (!only()) {
      <header class="mb-8 flex flex-wrap gap-4">
        <div class="segments">
          @for (name of themes; track name) {
            <button type="button" [attr.aria-pressed]="theme() === name" (click)="look({ theme: name })">
              {{ name }}
            </button>
          }
        </div>
        <div class="segments">
          @for (name of languages; track name) {
            <button
              type="button"
              [attr.aria-pressed]="language() === name"
              (click)="look({ language: name })"
            >
              {{ name }}
            </button>
          }
        </div>
      </header>
    }
    @for (sample of shown(); track sample.name) {
      <section class="mb-12">
        <h2 class="text-muted mb-4 text-sm font-semibold">{{ sample.name }}</h2>
        <ng-container *ngComponentOutlet="sample.component" />
      </section>
    }
  `,
  host: { class: 'block min-h-0 flex-1 overflow-y-auto p-4 tablet:p-8' },
})
export class WidgetsPageComponent {
  private readonly router = inject(Router);
  protected readonly themes = themes;
  protected readonly languages = languages;

  /**
   * These three must keep the names of the query parameters, since the router fills inputs by
   * name. Each is undefined when its parameter is absent.
   */
  readonly only = input<string>();
  readonly theme = input<string>();
  readonly language = input<string>();

  /**
   * No name, or an empty one, shows every sample. "toasts" shows that one alone, and a name that
   * isn't in the list leaves the page blank, for the header is hidden as well.
   */
  protected readonly shown = computed(() =>
    samples.filter((sample) => !this.only() || this.only() === sample.name),
  );

  constructor() {
    const language = inject(LanguageService);
    // Set on the root element, outside this component, so the whole document takes the theme.
    // Without a parameter it is solva.
    effect(() => document.documentElement.setAttribute('data-theme', this.theme() ?? 'solva'));
    // An effect of its own, so that a change of theme doesn't set the language again.
    effect(() => void language.setLanguage(this.language()));
  }

  protected look(queryParams: { theme?: string; language?: string }): void {
    // The empty path stays on this page, and merging keeps the other parameters: from theme=dark,
    // a tap on fr leads to theme=dark&language=fr. Replacing the address keeps these taps out of
    // the browser's history.
    void this.router.navigate([], { queryParams, queryParamsHandling: 'merge', replaceUrl: true });
  }
}
