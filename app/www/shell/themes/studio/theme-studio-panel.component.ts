import {
  ChangeDetectionStrategy,
  Component,
  ElementRef,
  Injector,
  afterNextRender,
  afterRenderEffect,
  computed,
  inject,
  signal,
  viewChild,
} from '@angular/core';
import { TranslatePipe, Translations } from '../../../core/languages/translations';
import { keepOnDevice, readFromDevice } from '../../../core/storage/device-storage';
import { LineIconComponent } from '../../drawings/line-icon.component';
import { colorLabel } from './color-labels';
import { PickerMark } from './picker-cells';
import { samplePair } from './sample-pair';
import { StudioIconComponent } from './studio-icon.component';
import { ThemeColorPickerComponent } from './theme-color-picker.component';
import { ThemeColorsComponent } from './theme-colors.component';
import { ThemeDotsComponent } from './theme-dots.component';
import { ThemeListComponent } from './theme-list.component';
import { ThemeShapeComponent } from './theme-shape.component';
import { ThemeStudioService } from './theme-studio.service';

/** The short marks that the palette shows on the dots nearest to the theme's colours. */
const MARKS: Record<string, string> = {
  'base-100': 'B1',
  'base-200': 'B2',
  'base-300': 'B3',
  'base-content': 'BC',
  primary: 'P',
  'primary-content': 'PC',
  secondary: 'S',
  'secondary-content': 'SC',
  accent: 'A',
  'accent-content': 'AC',
  neutral: 'N',
  'neutral-content': 'NC',
  info: 'IN',
  'info-content': 'INC',
  success: 'SU',
  'success-content': 'SUC',
  warning: 'WA',
  'warning-content': 'WAC',
  error: 'ER',
  'error-content': 'ERC',
};
const SIDE = 'theme_studio_side';

/**
 * The panel of the theme studio, over the real screens that show what it changes. It wears the theme of this
 * device itself, and so stays readable whatever is being tried.
 */
@Component({
  selector: 'app-theme-studio-panel',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [
    LineIconComponent,
    StudioIconComponent,
    ThemeColorPickerComponent,
    ThemeColorsComponent,
    ThemeDotsComponent,
    ThemeListComponent,
    ThemeShapeComponent,
    TranslatePipe,
  ],
  templateUrl: './theme-studio-panel.component.html',
  styleUrl: './theme-studio-panel.component.css',
})
export class ThemeStudioPanelComponent {
  private readonly injector = inject(Injector);
  private readonly translations = inject(Translations);
  protected readonly studio = inject(ThemeStudioService);
  protected readonly current = this.studio.current;

  protected readonly tab = signal<'colors' | 'shape'>('colors');
  protected readonly themesOpen = signal(false);
  protected readonly side = signal(readSide());
  private readonly picker = viewChild(ThemeColorPickerComponent);
  private readonly themeButton = viewChild<ElementRef<HTMLElement>>('themeButton');
  private readonly entry = viewChild<ElementRef<HTMLElement>>('entry');

  /** The colour that the picker changes: "primary" stands for "--color-primary". */
  protected readonly pickerName = signal('');
  private readonly colorOf = (key: string) => this.studio.colorVar(key);
  protected readonly pickerValue = computed(() => this.colorOf(this.pickerName()) ?? 'oklch(50% 0 0)');
  protected readonly pickerChip = computed(() => samplePair(this.pickerName(), this.colorOf));
  protected readonly pickerLabel = computed(() => colorLabel(this.translations, this.pickerName()));
  protected readonly paletteMarks = computed(() =>
    Object.entries(MARKS).map(([key, abbr]): PickerMark => ({ abbr, value: this.colorOf(key) })),
  );

  /** Says also what the dot beside the name means. */
  protected readonly pillLabel = computed(() => {
    const texts = ['THEME_EDITOR.TITLE', ...(this.studio.dirty() ? ['THEME_EDITOR.UNSAVED'] : [])];
    return [this.current().name, ...texts.map((key) => this.translations.text(key))].join(', ');
  });

  constructor() {
    // The keyboard goes on in the panel when it opens or folds, and where it came from when it closes.
    let opener: Element | null = null;
    afterRenderEffect(() => {
      const entry = this.entry()?.nativeElement;
      if (entry) opener ??= document.activeElement;
      (entry ?? (opener as HTMLElement | null))?.focus({ preventScroll: true });
      if (!entry) opener = null;
    });
  }

  protected openPicker(key: string): void {
    this.pickerName.set(key);
    this.picker()?.open();
  }

  protected setColorValue(key: string, color: string): void {
    if (key) this.studio.setVar(`--color-${key}`, color);
  }

  protected closeThemes(): void {
    this.themesOpen.set(false);
    // Until then the panel under the list takes no focus.
    afterNextRender(() => this.themeButton()?.nativeElement.focus(), { injector: this.injector });
  }

  protected toggleSide(): void {
    this.side.update((side) => (side === 'right' ? 'left' : 'right'));
    keepOnDevice(SIDE, this.side());
  }
}

const readSide = (): 'left' | 'right' => (readFromDevice(SIDE) === 'left' ? 'left' : 'right');
