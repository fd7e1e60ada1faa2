/*
 * Lays out a settings page and moves between its parts, while the content comes from the parent.
 * Each `SettingsGroupComponent` inside registers with the `SettingsSections` provided here, and
 * the navigation is drawn from that list. Tabs, when there are some, replace the sections in the
 * left column; their buttons are one template rendered twice, in that column on wide screens and
 * in a sticky bar on narrow ones. The open tab and the search text are two-way models: this
 * component changes them but does not filter the projected content itself, so the parent has to
 * act on them.
 */
import { NgTemplateOutlet } from '@angular/common';
import { ChangeDetectionStrategy, Component, computed, inject, input, model } from '@angular/core';
import { Router, RouterLink } from '@angular/router';
import { TranslatePipe } from '../../core/languages/translations';
import { LineIconComponent } from '../drawings/line-icon.component';
import { hasScreen } from '../frames/navigation/nav-sections';
import { ArrowKeysDirective } from '../gestures/arrow-keys.directive';
import { IconButtonComponent } from '../widgets/icon-button.component';
import { SettingsSections } from './settings-sections';

/**
 * One tab of a page. `text` is both the key of the label and the identity of the tab: the buttons
 * are tracked by it, compared with `tab`, and write it back on a click. It must therefore be
 * unique within `tabs`, and `tab` must hold one of these keys, since otherwise no button is
 * selected and all of them get a `tabIndex` of -1, out of reach of the Tab key.
 */
export interface SettingsTab {
  /** The key of its text. */
  text: string;
  /**
   * Shown after the text whenever it is defined, so 0 appears as "0"; leave it out to show no
   * number.
   */
  count?: number;
}

/**
 * The frame of a settings page: its sections or tabs on the left where there is room, then its title and its groups, one below the
 * other. What is marked `side` takes the place of the sections; `hero` stands above the groups, `end` beside the title.
 * Whatever is `inert` in it is dimmed too. A page that binds `search` has a search field and shows the groups and rows that match.
 *
 *   <app-settings-page [title]="…">
 *     <app-hero-band hero kind="payment" [label]="…" [headline]="…" />
 *     <app-settings-group [title]="…">
 *       <app-switch-row [title]="…" [value]="form.value().market" (valueChange)="…" />
 *       <app-stepper-row [inert]="!form.value().market" … />
 *     </app-settings-group>
 *   </app-settings-page>
 */
@Component({
  selector: 'app-settings-page',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [
    ArrowKeysDirective,
    IconButtonComponent,
    LineIconComponent,
    NgTemplateOutlet,
    RouterLink,
    TranslatePipe,
  ],
  providers: [SettingsSections],
  template: `
    <div
      class="tablet:p-6 till:grid till:grid-cols-[15rem_minmax(0,1fr)] till:gap-8 mx-auto max-w-7xl p-4 pb-12 [&_[inert]]:opacity-45"
    >
      <div class="till:block hidden">
        @if (leave(); as leave) {
          <button type="button" class="btn btn-quiet -mt-1.5 mb-2 justify-start px-2" (click)="leave()">
            <app-line-icon name="back" />{{ 'COMMON.BACK' | translate }}
          </button>
        } @else {
          <a class="btn btn-quiet -mt-1.5 mb-2 justify-start px-2" [routerLink]="way()">
            <app-line-icon name="back" />{{ 'COMMON.BACK' | translate }}
          </a>
        }
        <ng-content select="[side]">
          @if (tabs().length) {
            <div
              class="parts"
              role="tablist"
              aria-orientation="vertical"
              appArrowKeys
              [attr.aria-label]="title()"
            >
              <ng-container [ngTemplateOutlet]="tabButtons" />
            </div>
          } @else if (sections.list().length > 1) {
            <nav class="parts" [attr.aria-label]="title()">
              @for (section of sections.list(); track section) {
                <button
                  type="button"
                  [attr.aria-current]="section === sections.current() || null"
                  (click)="sections.goTo(section)"
                >
                  {{ section.title() }}
                </button>
              }
            </nav>
          }
        </ng-content>
      </div>

      <div class="flex min-w-0 flex-col gap-6">
        <div class="flex items-center gap-2">
          @if (leave(); as leave) {
            <span class="till:hidden -mt-1.5 -ml-2 self-start">
              <app-icon-button icon="back" [label]="'COMMON.BACK' | translate" (pressed)="leave()" />
            </span>
          } @else {
            <a
              class="btn btn-quiet btn-icon till:hidden -mt-1.5 -ml-2 self-start"
              [routerLink]="way()"
              [attr.aria-label]="'COMMON.BACK' | translate"
            >
              <app-line-icon name="back" />
            </a>
          }
          <div class="till:self-center min-w-0 flex-1 self-start">
            <h1 class="text-2xl leading-tight font-bold">{{ title() }}</h1>
            @if (text()) {
              <p class="text-muted leading-snug">{{ text() }}</p>
            }
          </div>
          <ng-content select="[end]" />
        </div>
        @if (search() !== undefined) {
          <div class="bg-base-200 sticky top-0 z-2 -mx-1 -my-2 flex flex-col gap-2 px-1 py-2">
            <label class="input flex min-h-14 items-center gap-3 py-0 pr-1">
              <app-line-icon name="search" class="text-muted" />
              <input
                #field
                type="text"
                inputmode="search"
                enterkeyhint="search"
                autocomplete="off"
                spellcheck="false"
                class="min-w-0 flex-1 self-stretch bg-transparent outline-none"
                [placeholder]="'SETTINGS.PREFERENCES.SEARCH.PLACEHOLDER' | translate"
                [attr.aria-label]="'SETTINGS.PREFERENCES.SEARCH.PLACEHOLDER' | translate"
                [value]="search()"
                (input)="search.set(field.value)"
              />
              @if (search()) {
                <app-icon-button
                  icon="close"
                  [label]="'SETTINGS.PREFERENCES.SEARCH.CLEAR' | translate"
                  (pressed)="search.set(''); field.focus()"
                />
              }
            </label>
            @if (!search()) {
              <nav
                class="till:hidden tablet:-mx-6 tablet:px-6 -mx-4 flex gap-2 overflow-x-auto px-4 [scrollbar-width:none]"
                [attr.aria-label]="title()"
              >
                @for (section of sections.list(); track section) {
                  <button type="button" class="chip shrink-0" (click)="sections.goTo(section)">
                    {{ section.title() }}
                  </button>
                }
              </nav>
            }
          </div>
        }
        <ng-content select="[hero]" />
        @if (tabs().length) {
          <div class="bg-base-200 till:hidden sticky top-0 z-2 -my-2 py-2">
            <div
              class="segments flex overflow-x-auto *:flex-auto *:px-2"
              role="tablist"
              appArrowKeys
              [attr.aria-label]="title()"
            >
              <ng-container [ngTemplateOutlet]="tabButtons" />
            </div>
          </div>
        }
        <div class="flex flex-col gap-6 [&>div]:flex [&>div]:flex-col [&>div]:gap-6"><ng-content /></div>
      </div>
    </div>

    <ng-template #tabButtons>
      @for (each of tabs(); track each.text) {
        <button
          type="button"
          role="tab"
          [attr.aria-selected]="each.text === tab()"
          [tabIndex]="each.text === tab() ? 0 : -1"
          (click)="tab.set(each.text)"
        >
          {{ each.text | translate }}
          @if (each.count !== undefined) {
            <span class="figures font-normal">{{ each.count }}</span>
          }
        </button>
      }
    </ng-template>
  `,
  styles: `
    .parts {
      position: sticky;
      top: 1rem;
      display: flex;
      flex-direction: column;
      gap: 0.25rem;
      max-height: calc(100dvh - 2rem);
      overflow-y: auto;

      > button {
        display: flex;
        flex-shrink: 0;
        align-items: center;
        justify-content: space-between;
        gap: 0.5rem;
        min-height: 2.75rem;
        padding: 0.5rem 0.875rem;
        border-radius: var(--radius-field);
        color: var(--color-muted);
        font-weight: 500;
        line-height: 1.375;
        text-align: left;

        &:active {
          background: var(--color-base-300);
        }

        &[aria-current='true'],
        &[aria-selected='true'] {
          background: var(--color-primary-tint);
          color: var(--color-primary-text);
          font-weight: 600;
        }
      }
    }
  `,
  host: {
    class: 'block min-h-0 flex-1 overflow-y-auto',
    '(scrollend)': 'sections.arrive()',
    '(wheel)': 'sections.arrive()',
    '(pointerdown)': 'sections.arrive()',
  },
})
export class SettingsPageComponent {
  /**
   * The route table of the whole app, taken once when the page is created. `way` needs it to find
   * out whether the target of the back link exists.
   */
  private readonly routes = inject(Router).config;
  /**
   * Comes from this component's own `providers`, so each page has a separate list. It has to be
   * `providers` and not `viewProviders`, which projected groups could not see. The host is the
   * scrolling element and calls `arrive` when a scroll ends and on a wheel turn or a press. When a
   * section button is pressed with a pointer, its `pointerdown` reaches the host first, so
   * `arrive` runs before `goTo`. The left column lists the sections only when there are at least
   * two.
   */
  protected readonly sections = inject(SettingsSections);

  /**
   * Text that is already translated, unlike the `text` of a tab, which goes through the translate
   * pipe. It also names the tab lists and the section navigation for screen readers.
   */
  readonly title = input.required<string>();
  /** For a page that shows one of its parts at a time. */
  readonly tabs = input<readonly SettingsTab[]>([]);
  /** The text of the tab that is open. */
  readonly tab = model('');
  /** Below the title. */
  readonly text = input('');
  /**
   * Where the back link leads, as a path of the app. It has no effect while `leave` is set,
   * because a button that calls `leave` then stands in place of the link.
   */
  readonly back = input('/settings');
  /** For a part of a page: what its back button does in place of leading to `back`. */
  readonly leave = input<(() => void) | null>(null);
  /**
   * Undefined and empty mean different things. Undefined, the default, leaves out the search
   * field; an empty string shows it, with the sections as chips below it on narrow screens; any
   * other text hides the chips and adds the button that clears. Clearing sets an empty string and
   * not undefined, so the field stays and can take the focus again. A page that wants the search
   * must therefore start with a string.
   */
  readonly search = model<string>();

  /**
   * The target of both back links, the one in the left column and the one beside the title. If the
   * routes have no screen for `back`, it falls back to the order tables: with the default, an app
   * without a screen at "/settings" leads to "/orders/table". The fallback itself is not checked
   * against the routes. As the route table is no signal, the result is worked out again only when
   * `back` changes.
   */
  protected readonly way = computed(() =>
    hasScreen(this.routes, this.back()) ? this.back() : '/orders/table',
  );
}
