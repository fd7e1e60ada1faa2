import {
  ChangeDetectionStrategy,
  Component,
  computed,
  effect,
  inject,
  input,
  linkedSignal,
  output,
} from '@angular/core';
import { TranslatePipe } from '../../../core/languages/translations';
import { LineIconComponent } from '../../../shell/drawings/line-icon.component';
import { CloseButtonComponent } from '../../../shell/widgets/close-button.component';
import { IconButtonComponent } from '../../../shell/widgets/icon-button.component';
import { TextFieldComponent } from '../../../shell/widgets/text-field.component';
import { WindowHeaderComponent } from '../../../shell/widgets/window-header.component';
import { WindowComponent } from '../../../shell/window/window.component';
import { DisplayForm } from '../display-form';
import { PreviewScreenComponent } from '../preview-screen.component';
import { SlideEditor, longest } from './slide-editor';
import { Slide, placeOf } from './slide-list';

/** One slide: its texts, its place and its end. It closes by itself when another till has removed the slide. */
@Component({
  selector: 'app-slide-window',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [
    CloseButtonComponent,
    IconButtonComponent,
    LineIconComponent,
    PreviewScreenComponent,
    TextFieldComponent,
    TranslatePipe,
    WindowComponent,
    WindowHeaderComponent,
  ],
  templateUrl: './slide-window.component.html',
})
export class SlideWindowComponent {
  protected readonly editor = inject(SlideEditor);
  private readonly form = inject(DisplayForm);

  /** As it was when the window opened. */
  readonly slide = input.required<Slide>();
  readonly closed = output<void>();

  /** As this window has left it, by which the list knows it. */
  private readonly known = linkedSignal(() => this.slide());
  protected readonly place = computed(() => placeOf(this.editor.slides(), this.known()));
  protected readonly now = computed(() => this.editor.slides()[this.place()] ?? this.known());
  // What is being typed outlives all changes but one of the same text.
  private readonly storedTitle = computed(() => this.now().title);
  private readonly storedSubtitle = computed(() => this.now().subtitle);
  protected readonly title = linkedSignal(() => this.storedTitle());
  protected readonly subtitle = linkedSignal(() => this.storedSubtitle());
  protected readonly alone = computed(() => ({
    ...this.form.value(),
    enabled: true,
    items: [{ ...this.now(), title: this.title(), subtitle: this.subtitle() }],
  }));
  protected readonly longest = longest;

  constructor() {
    effect(() => {
      if (this.place() < 0) this.closed.emit();
    });
  }

  /** A text counts once the person has gone on. */
  protected commit(): void {
    this.known.set(this.editor.write(this.now(), 'title', this.title()));
    this.known.set(this.editor.write(this.now(), 'subtitle', this.subtitle()));
  }

  /** Leaving the field also folds the keyboard of a tablet. */
  protected done(key: Event): void {
    (key.target as HTMLElement).blur();
  }

  protected move(by: 1 | -1): void {
    this.known.set(this.editor.move(this.now(), this.place() + by));
  }

  protected remove(): void {
    this.closed.emit();
    this.editor.remove(this.now());
  }

  protected leave(): void {
    this.commit();
    this.closed.emit();
  }
}
