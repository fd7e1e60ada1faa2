/*
 * Ties the settings page together: the form holds the settings, the preview shows them, and one
 * signal tells which window is open. Changes from the rows go to the form together with a
 * translated sentence that says what was changed, and whatever is computed here follows from the
 * form's value. While the welcome is previewed, a timer moves its slides on. The services are
 * provided by this component, so they live and end with the page.
 */
import { ChangeDetectionStrategy, Component, computed, effect, inject, signal } from '@angular/core';
import { TextParams, TranslatePipe, Translations } from '../../core/languages/translations';
import { CustomerDisplayMediaConfig } from '../../core/settings/customer-display-media';
import { CustomerDisplayStyle } from '../../core/settings/customer-display-style';
import { HeroBandComponent } from '../../shell/settings/hero-band.component';
import { LinkRowComponent } from '../../shell/settings/link-row.component';
import { SettingsGroupComponent } from '../../shell/settings/settings-group.component';
import { SettingsPageComponent } from '../../shell/settings/settings-page.component';
import { StepperRowComponent } from '../../shell/settings/stepper-row.component';
import { SwitchRowComponent } from '../../shell/settings/switch-row.component';
import { AccentRowComponent } from './accent-row.component';
import { DisplayChoice } from './device/display-choice';
import { ScreenWindowComponent } from './device/screen-window.component';
import { ThisDeviceGroupComponent } from './device/this-device-group.component';
import { DisplayForm, accentOf, imageSeconds, secondsOf, withAccent } from './display-form';
import { DisplayPreview } from './display-preview';
import { PreviewScreenComponent } from './preview-screen.component';
import { AddSlideWindowComponent } from './slides/add-slide-window.component';
import { Gallery } from './slides/gallery';
import { SlideEditor } from './slides/slide-editor';
import { Slide } from './slides/slide-list';
import { SlideWindowComponent } from './slides/slide-window.component';
import { SlidesGroupComponent } from './slides/slides-group.component';
import { StyleWindowComponent } from './style-window.component';

/** What guests see on the customer display, and on which screen of this device. */
@Component({
  selector: 'app-customer-display-settings',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [
    AccentRowComponent,
    AddSlideWindowComponent,
    HeroBandComponent,
    LinkRowComponent,
    PreviewScreenComponent,
    ScreenWindowComponent,
    SettingsGroupComponent,
    SettingsPageComponent,
    SlideWindowComponent,
    SlidesGroupComponent,
    StepperRowComponent,
    StyleWindowComponent,
    SwitchRowComponent,
    ThisDeviceGroupComponent,
    TranslatePipe,
  ],
  providers: [DisplayChoice, DisplayForm, DisplayPreview, Gallery, SlideEditor],
  templateUrl: './customer-display-settings.component.html',
  styles: `
    .on-band {
      --color-base-100: color-mix(in oklab, currentColor 20%, transparent);
      --color-base-300: rgb(0 0 0 / 0.25);
      --color-base-content: currentColor;
      --color-muted: currentColor;
    }
  `,
  host: { class: 'flex min-h-0 flex-1 flex-col' },
})
export class CustomerDisplaySettingsComponent {
  private readonly translations = inject(Translations);
  protected readonly preview = inject(DisplayPreview);
  protected readonly form = inject(DisplayForm);
  /**
   * The form's own signal and not a copy, so nothing here has to be kept in step after a change.
   */
  protected readonly settings = this.form.value;

  protected readonly seconds = computed(() => secondsOf(this.settings()));
  protected readonly accent = computed(() => accentOf(this.settings()));
  protected readonly imageSeconds = imageSeconds;
  /**
   * The constant types keep the values as "welcome" and "order" instead of any string. The timer
   * of the preview compares its mode with the first.
   */
  protected readonly modes = [
    { value: 'welcome', text: 'SETTINGS.CUSTOMER_DISPLAY.PREVIEW_WELCOME' },
    { value: 'order', text: 'SETTINGS.CUSTOMER_DISPLAY.PREVIEW_CART' },
  ] as const;

  /**
   * A name for the windows that need nothing more, or the slide itself for the one that edits it;
   * null when none is open. As there is one signal for all of them, opening one closes the other.
   */
  protected readonly window = signal<'style' | 'add' | 'screen' | Slide | null>(null);
  protected readonly slide = computed(() => {
    const window = this.window();
    // For null the type is "object" too, so it passes through here and still means that no slide
    // is open.
    return typeof window === 'object' ? window : null;
  });

  /** The band at the top says in one line what guests see now. */
  protected readonly hero = computed(() => {
    // A display that is switched on but has no slides counts as off in the headline. Of 5 items
    // with 2 videos the text names 3 images and 2 videos.
    const { enabled, items } = this.settings();
    const count = items.length;
    const videos = items.filter(({ type }) => type === 'video').length;
    return {
      headline: enabled && count ? this.text('HERO_ON', { count }) : this.text('HERO_OFF'),
      text: this.text('HERO_DESC', { images: count - videos, videos }),
    };
  });

  constructor() {
    // Boiled down to one number, the pause in ms, or 0 when nothing should turn. The effect below
    // therefore starts anew only when that number changes: a new title, or a third slide after
    // two, does not disturb a running timer.
    const turning = computed(() => {
      const { enabled, items } = this.settings();
      // An open window holds the preview still, and so does the preview of an order.
      const isTurning = enabled && this.preview.mode() === 'welcome' && !this.window();
      return isTurning && items.length > 1 ? this.seconds() * 1000 : 0;
    });
    effect((onCleanup) => {
      if (!turning()) return;
      // The length is read at each step, so the index fits a list that has become shorter: from
      // index 2 with 2 slides left it goes to 3 % 2 = 1.
      const next = () => this.preview.index.update((index) => (index + 1) % this.settings().items.length);
      const timer = setInterval(next, turning());
      // Runs before each new start and when the page is left; without it the old timer would go on
      // beside the new one and the slides would move too fast.
      onCleanup(() => clearInterval(timer));
    });
  }

  /**
   * The second argument is the key of the sentence about the change, and the last one fills its
   * gap: a boolean becomes the word for on or off, a string is put in as it is.
   */
  protected change(change: Partial<CustomerDisplayMediaConfig>, changed: string, v: boolean | string): void {
    const value =
      typeof v === 'boolean'
        ? this.translations.text(v ? 'SETTINGS.ORDER_SCREEN.ON' : 'SETTINGS.ORDER_SCREEN.OFF')
        : v;
    this.form.change(change, this.text(changed, { v: value }));
  }

  protected setSeconds(seconds: number): void {
    // The row counts in seconds, the settings in ms: 6 is stored as 6000, while the sentence still
    // says 6.
    this.form.step({ intervalMs: seconds * 1000 }, this.text('CHANGE_DURATION', { n: seconds }));
  }

  /** Another style begins with its own accent. */
  protected setStyle(style: CustomerDisplayStyle): void {
    // Choosing the present style again must not cost the guest display its own accent, which the
    // change below takes away.
    if (style === this.settings().style) return;
    // Works on the settings that the form hands in, so the other colours are kept and only the
    // accent is emptied.
    this.form.change(
      ({ colors }) => ({ style, colors: { ...colors, accent: undefined } }),
      this.text('CHANGE_STYLE', { v: this.styleName(style) }),
    );
  }

  protected setAccent(color: string): void {
    // The row also tells a click on the chosen swatch; without this it would count as a change.
    // Only the new colour is put in lower case, so the accent it is compared with has to be so
    // already.
    if (color.toLowerCase() === this.accent()) return;
    this.form.change((now) => withAccent(now, color), this.text('CHANGE_ACCENT'));
  }

  protected styleName(style: CustomerDisplayStyle): string {
    // The key is made from the style's value, so each new style needs a text under "STYLE_" and
    // its name in capitals.
    return this.text(`STYLE_${style.toUpperCase()}`);
  }

  private text(key: string, params?: TextParams): string {
    return this.translations.text('SETTINGS.CUSTOMER_DISPLAY.' + key, params);
  }
}
