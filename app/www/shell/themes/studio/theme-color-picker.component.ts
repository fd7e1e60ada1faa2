/*
 * Lets the user choose a colour by dot, slider or typed text, and shows its notation and the
 * contrast of a sample pair. The inputs carry the colour in, and computed signals derive the
 * cells, sliders and text from it. Handlers only emit `pick`, so the view moves on once the parent
 * sends the new `value` back. Signals of its own hold just the open state, the tab and the
 * notation.
 */
import {
  ChangeDetectionStrategy,
  Component,
  ElementRef,
  ViewEncapsulation,
  afterRenderEffect,
  computed,
  input,
  output,
  signal,
  viewChild,
} from '@angular/core';
import { TranslatePipe } from '../../../core/languages/translations';
import { LineIconComponent } from '../../drawings/line-icon.component';
import { CloseButtonComponent } from '../../widgets/close-button.component';
import { WindowComponent } from '../../window/window.component';
import { parseCssColor } from '../css-color';
import { ColorFormat, contrastRatio, formatColorAs, formatOklch, parseOklch } from '../oklch-color';
import { PickerMark, paletteCells } from './picker-cells';
import { Channel, pickerSliders } from './picker-sliders';
import { StudioIconComponent } from './studio-icon.component';

const FORMATS: { value: ColorFormat; label: string; icon: string }[] = [
  { value: 'oklch', label: 'OKLCH', icon: 'oklch' },
  { value: 'hsl', label: 'HSL', icon: 'hsl' },
  { value: 'rgb', label: 'RGB', icon: 'cube' },
  { value: 'hex', label: 'Hex', icon: 'cube' },
];

/** Picks one colour of a theme. It keeps no colour itself: every choice goes out and comes back as `value`. */
@Component({
  selector: 'app-theme-color-picker',
  changeDetection: ChangeDetectionStrategy.OnPush,
  encapsulation: ViewEncapsulation.None,
  imports: [CloseButtonComponent, LineIconComponent, StudioIconComponent, TranslatePipe, WindowComponent],
  templateUrl: './theme-color-picker.component.html',
  styleUrl: './theme-color-picker.component.css',
})
export class ThemeColorPickerComponent {
  readonly name = input('');
  readonly value = input('oklch(50% 0 0)');
  /** The sample pair that is held to the contrast levels. */
  readonly chipBg = input('oklch(50% 0 0)');
  readonly chipFg = input('oklch(100% 0 0)');
  readonly marks = input<readonly PickerMark[]>([]);
  readonly pick = output<string>();
  readonly closed = output<void>();

  protected readonly formats = FORMATS;
  protected readonly isOpen = signal(false);
  protected readonly tab = signal<'palette' | 'picker'>('palette');
  protected readonly format = signal<ColorFormat>('oklch');
  protected readonly formatOpen = signal(false);
  private readonly palette = viewChild<ElementRef<HTMLElement>>('palette');

  /**
   * A value that parseOklch cannot read puts the sliders on a mid grey, while text() still shows
   * it unchanged.
   */
  private readonly lch = computed(() => parseOklch(this.value()) ?? { l: 0.5, c: 0, h: 0 });
  protected readonly text = computed(() => formatColorAs(this.value(), this.format()));
  /**
   * The assertion holds as long as FORMATS lists each ColorFormat.
   */
  protected readonly chosenFormat = computed(() => FORMATS.find(({ value }) => value === this.format())!);
  protected readonly cells = computed(() => paletteCells(this.value(), this.marks()));
  /** The one dot that the Tab key reaches; the arrows lead on from it. */
  protected readonly entry = computed(() =>
    Math.max(
      0,
      this.cells().findIndex(({ selected }) => selected),
    ),
  );
  protected readonly sliders = computed(() => pickerSliders(this.lch()));
  /**
   * With the default pair, the grey has a luminance of about 0.125, so 1.05 / 0.175 gives about 6,
   * which is AA.
   */
  protected readonly contrast = computed(() => contrastRatio(this.chipBg(), this.chipFg()));
  protected readonly contrastLabel = computed(() => contrastLevel(this.contrast()));

  constructor() {
    // On a phone the palette is wider than the screen.
    afterRenderEffect(() => {
      // The palette reference is the only signal read here, so this runs when the palette appears
      // and not at each new colour, which would shift the dots under the finger.
      const chosen = this.palette()?.nativeElement.querySelector('[aria-pressed="true"]');
      chosen?.scrollIntoView({ inline: 'center', block: 'nearest' });
    });
  }

  open(): void {
    this.formatOpen.set(false);
    this.isOpen.set(true);
  }

  close(): void {
    // Closing twice emits `closed` only once.
    if (!this.isOpen()) return;
    this.isOpen.set(false);
    this.formatOpen.set(false);
    this.closed.emit();
  }

  protected pickCell(value: string): void {
    const color = parseOklch(value);
    if (color) this.pick.emit(formatOklch(color));
  }

  protected slide(channel: Channel, event: Event): void {
    const value = (event.target as HTMLInputElement).valueAsNumber;
    // The two other channels stay as they stand: moving lightness to 0.6 turns "oklch(40% 0.065
    // 205)" into "oklch(60% 0.065 205)".
    this.pick.emit(formatOklch({ ...this.lch(), [channel]: value }));
  }

  /** What is no colour gives way to the colour that stands. */
  protected takeText(field: HTMLInputElement): void {
    const typed = parseCssColor(field.value);
    const value = typed ? formatOklch(typed) : this.value();
    // Written to the field directly, because after nonsense text() has not changed and no binding
    // would put the old text back.
    field.value = formatColorAs(value, this.format());
    if (typed) this.pick.emit(value);
  }

  protected chooseFormat(format: ColorFormat): void {
    this.format.set(format);
    this.formatOpen.set(false);
  }

  protected onEscape(event: Event): void {
    // With the menu already closed, the key is left to the window.
    if (!this.formatOpen()) return;
    // The window would close with the menu.
    event.preventDefault();
    this.formatOpen.set(false);
  }

  protected leaveFormats(event: FocusEvent): void {
    const menu = event.currentTarget as HTMLElement;
    // When focus goes to nothing, relatedTarget is null; contains(null) is false, so the menu
    // closes then too.
    if (!menu.contains(event.relatedTarget as Node | null)) this.formatOpen.set(false);
  }

  protected moveInPalette(event: KeyboardEvent): void {
    const steps: Record<string, [number, number]> = {
      ArrowLeft: [-1, 0],
      ArrowRight: [1, 0],
      ArrowUp: [0, -1],
      ArrowDown: [0, 1],
    };
    const step = steps[event.key];
    // The children must stand in the order of cells(), since an index is carried from one list to
    // the other and back.
    const dots = [...(event.currentTarget as HTMLElement).children] as HTMLElement[];
    const from = this.cells()[dots.indexOf(event.target as HTMLElement)];
    // Leaves other keys, and events from anything but a dot, to the browser.
    if (!step || !from) return;
    event.preventDefault();
    // Right from hue 3, shade 4 leads to hue 4, shade 4. At an edge, or beside the last column
    // with its two dots, nothing is found; the index is -1 and focus stays.
    const to = this.cells().findIndex(
      ({ hue, shade }) => hue === from.hue + step[0] && shade === from.shade + step[1],
    );
    dots[to]?.focus();
  }
}

/**
 * The limits are inclusive and the ratio is not rounded first: #777777 on white has 4.48 and gets
 * only "AA 18pt". Below 3 the label is empty.
 */
function contrastLevel(ratio: number): string {
  if (ratio >= 7) return 'AAA';
  if (ratio >= 4.5) return 'AA';
  return ratio >= 3 ? 'AA 18pt' : '';
}
