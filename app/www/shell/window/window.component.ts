import {
  ChangeDetectionStrategy,
  Component,
  DestroyRef,
  ElementRef,
  afterNextRender,
  booleanAttribute,
  inject,
  input,
  output,
  viewChild,
} from '@angular/core';
import { LayoutService } from '../layout/layout.service';
import { pushWindow, removeWindow } from './window-stack';

/**
 * A dialog window: centred on wide screens, a sheet from the bottom edge on small ones. It is open as long
 * as the template has it:
 *
 *   @if (editing()) {
 *     <app-window [label]="title" (closed)="editing.set(false)"> … </app-window>
 *   }
 */
@Component({
  selector: 'app-window',
  changeDetection: ChangeDetectionStrategy.OnPush,
  template: `
    <div class="window-backdrop"></div>
    <section
      #frame
      class="window-frame"
      role="dialog"
      aria-modal="true"
      tabindex="-1"
      [attr.aria-label]="label()"
      [style.--window-width]="width()"
    >
      @if (layout.isSheet()) {
        <div
          class="window-handle"
          (pointerdown)="startDrag($event)"
          (pointermove)="drag($event)"
          (pointerup)="endDrag()"
          (pointercancel)="endDrag()"
        ></div>
      }
      <ng-content />
    </section>
  `,
  styleUrl: './window.component.css',
  host: { '[class.window-sheet]': 'layout.isSheet()', '(click)': 'onClick($event)' },
})
export class WindowComponent {
  protected readonly layout = inject(LayoutService);
  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly frame = viewChild.required<ElementRef<HTMLElement>>('frame');

  /** The window's name for screen readers. */
  readonly label = input.required<string>();
  readonly width = input('32rem');
  /** A window that must be answered stays until its own buttons close it. */
  readonly persistent = input(false, { transform: booleanAttribute });
  /** The person left the window; the owner takes it out of the template. */
  readonly closed = output<void>();

  private dragFrom: number | null = null;
  private dragged = 0;

  constructor() {
    const entry = { element: this.element, dismiss: () => this.dismiss() };
    afterNextRender(() => {
      pushWindow(entry);
      const first = this.element.querySelector<HTMLElement>('[autofocus]');
      (first ?? this.frame().nativeElement).focus({ preventScroll: true });
    });
    inject(DestroyRef).onDestroy(() => removeWindow(entry));
  }

  dismiss(): void {
    if (!this.persistent()) this.closed.emit();
  }

  protected onClick(event: MouseEvent): void {
    const beside = event.target as Element;
    if (beside === this.element || beside.classList.contains('window-backdrop')) this.dismiss();
  }

  protected startDrag(event: PointerEvent): void {
    (event.target as HTMLElement).setPointerCapture(event.pointerId);
    this.dragFrom = event.clientY;
  }

  protected drag(event: PointerEvent): void {
    if (this.dragFrom === null) return;
    this.dragged = Math.max(0, event.clientY - this.dragFrom);
    this.frame().nativeElement.style.translate = `0 ${this.dragged}px`;
  }

  protected endDrag(): void {
    const far = this.dragged > 96;
    this.dragFrom = null;
    this.dragged = 0;
    this.frame().nativeElement.style.translate = '';
    if (far) this.dismiss();
  }
}
