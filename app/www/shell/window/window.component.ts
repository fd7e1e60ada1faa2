import {
  ChangeDetectionStrategy,
  Component,
  DestroyRef,
  ElementRef,
  ViewEncapsulation,
  afterNextRender,
  booleanAttribute,
  inject,
  input,
  output,
  viewChild,
} from '@angular/core';
import { LayoutService } from '../layout/layout.service';
import { dragToClose } from './drag-to-close';
import { pushWindow, removeWindow } from './window-stack';

/**
 * A dialog window: centred on wide screens, a sheet from the bottom edge on small ones. It is open as long
 * as the template has it:
 *
 *   @if (editing()) {
 *     <app-window [label]="title" (closed)="editing.set(false)"> … </app-window>
 *   }
 *
 * The element marked `data-autofocus` takes the focus, else the window itself does.
 */
@Component({
  selector: 'app-window',
  changeDetection: ChangeDetectionStrategy.OnPush,
  encapsulation: ViewEncapsulation.None,
  template: `
    <div
      #whole
      class="app-window"
      [class.window-sheet]="layout.isSheet()"
      [class.window-corner]="corner() && !layout.isSheet()"
    >
      <!-- The second click of a double tap belongs to the first, which opened the window. -->
      <div
        class="window-backdrop"
        aria-hidden="true"
        (pointerdown)="wasTyping = isTyping()"
        (click)="$event.detail < 2 && !wasTyping && dismiss()"
      ></div>
      <section
        #frame
        class="window-frame"
        role="dialog"
        aria-modal="true"
        tabindex="-1"
        [attr.aria-label]="label()"
        [style.--window-width]="width()"
        (input)="changed = $event"
      >
        @if (layout.isSheet()) {
          <div class="window-handle"></div>
        }
        <ng-content />
      </section>
    </div>
  `,
  styleUrl: './window.component.css',
})
export class WindowComponent {
  protected readonly layout = inject(LayoutService);
  private readonly whole = viewChild.required<ElementRef<HTMLElement>>('whole');
  private readonly frame = viewChild.required<ElementRef<HTMLElement>>('frame');

  /** The window's name for screen readers. */
  readonly label = input.required<string>();
  readonly width = input('32rem');
  /** A window that must be answered stays until its own buttons close it. */
  readonly persistent = input(false, { transform: booleanAttribute });
  /** In a window of several steps, the way to the one before: Escape and the back button take it. Null in the first. */
  readonly back = input<(() => void) | null>(null);
  /** A panel in the lower left corner, beside the navigation, with the screen undimmed behind it. */
  readonly corner = input(false, { transform: booleanAttribute });
  /** The person left the window; the owner takes it out of the template. */
  readonly closed = output<void>();

  /** What somebody has typed or chosen here last. */
  protected changed?: Event;
  /** As the tap on the backdrop began: the field has lost the focus before it ends. */
  protected wasTyping = false;

  constructor() {
    const destroyed = inject(DestroyRef);
    afterNextRender(() => {
      const leave = () => (this.back() ?? (() => this.dismiss()))();
      const entry = { element: this.whole().nativeElement, dismiss: leave };
      const frame = this.frame().nativeElement;
      pushWindow(entry);
      destroyed.onDestroy(() => removeWindow(entry));
      dragToClose(frame, () => this.dismiss());
      (frame.querySelector<HTMLElement>('[data-autofocus]') ?? frame).focus({ preventScroll: true });
    });
  }

  /** A tap beside a field in which somebody types ends the typing alone: an address would have to be asked for again. */
  protected isTyping(): boolean {
    const field = this.changed?.target as HTMLInputElement | undefined;
    const isText = !!this.changed && 'inputType' in this.changed;
    return isText && !!field?.value && field === document.activeElement;
  }

  dismiss(): void {
    if (!this.persistent()) this.closed.emit();
  }
}
