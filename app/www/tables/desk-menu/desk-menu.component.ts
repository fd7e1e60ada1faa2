/*
 * Shows what can be done with one desk in a menu beside the pointer, and asks its parent to take
 * it away by emitting `closed`. It never hides itself: a choice, a dismissal from the window stack
 * and a resize of the window all end in that one event. What is offered is computed from the desk
 * through the actions service, and the work itself runs on in services after the menu has gone.
 * Setup waits for the first render, because the place depends on the measured size.
 */
import {
  ChangeDetectionStrategy,
  Component,
  DestroyRef,
  ElementRef,
  afterNextRender,
  computed,
  inject,
  input,
  output,
  viewChild,
} from '@angular/core';
import { TranslatePipe } from '../../core/languages/translations';
import { LineIconComponent } from '../../shell/drawings/line-icon.component';
import { pushWindow, removeWindow } from '../../shell/window/window-stack';
import { Desk, DeskStatus } from '../../checks/desk';
import { PAYMENT_ICONS, PAYMENT_METHODS } from '../../checks/payment-methods';
import { DeskActionsService } from '../desks/desk-actions.service';
import { CloseOption } from '../desks/quick-close';
import { DeskClosingService } from './desk-closing.service';
import { DeskIconComponent } from './desk-icon.component';
import { deskState } from './desk-states';
import { Point } from '../../shell/gestures/long-press.directive';
import { keepInside, placeMenu } from './place-menu';

/**
 * Says who holds a desk, and offers what can be done without opening it. It stands beside the pointer as long as the
 * template has it:
 *
 *   @if (menuAt(); as at) {
 *     <app-desk-menu [desk]="desk()" [at]="at" (closed)="menuAt.set(null)" />
 *   }
 */
@Component({
  selector: 'app-desk-menu',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [DeskIconComponent, LineIconComponent, TranslatePipe],
  templateUrl: './desk-menu.component.html',
  styleUrl: './desk-menu.component.css',
  host: { '(window:resize)': 'closed.emit()' },
})
export class DeskMenuComponent {
  private readonly actions = inject(DeskActionsService);
  private readonly closings = inject(DeskClosingService);
  private readonly layer = viewChild.required<ElementRef<HTMLElement>>('layer');
  private readonly menu = viewChild.required<ElementRef<HTMLElement>>('menu');

  readonly desk = input.required<Desk>();
  readonly at = input.required<Point>();
  readonly closed = output<void>();

  protected readonly isHeld = computed(() => this.desk().status === DeskStatus.held);
  protected readonly state = computed(() => deskState(this.desk().status));
  protected readonly plan = computed(() => this.actions.closePlan(this.desk()));
  protected readonly canDelete = computed(() => this.actions.canDeleteTemp(this.desk()));
  /**
   * The index of an option is a position in PAYMENT_METHODS. One outside that list would throw
   * here when the group is read.
   */
  protected readonly iconOf = ({ index }: CloseOption) => PAYMENT_ICONS[PAYMENT_METHODS[index]!.group];
  /** The finger that opened the menu still has to leave the screen; only a tap of its own closes it. */
  protected isTapped = false;

  constructor() {
    // Taken here because `inject` works only in an injection context, and the callback below runs
    // after the constructor has left it.
    const destroyed = inject(DestroyRef);
    afterNextRender(() => {
      const entry = { element: this.layer().nativeElement, dismiss: () => this.closed.emit() };
      pushWindow(entry);
      // The stack gets the very object that was pushed, so that exactly this entry goes, whichever
      // way the menu was closed.
      destroyed.onDestroy(() => removeWindow(entry));
      const menu = this.menu().nativeElement;
      const size = { width: menu.offsetWidth, height: menu.offsetHeight };
      // Chooses the side of the pointer once, from the first size. Later growth only shifts the
      // menu and does not flip it to the other side.
      const { x, y } = placeMenu(this.at(), size, { width: innerWidth, height: innerHeight });
      // The ways to pay may come later than the menu.
      const growth = new ResizeObserver(() => {
        // With y at 250 in a window 600 high, a menu that grows from 300 to 400 moves up to 600 -
        // 8 - 400 = 192, so its lower edge stays in sight.
        menu.style.translate = `${x}px ${keepInside(y, menu.offsetHeight, innerHeight)}px`;
      });
      // Observing also reports the size at the start, and that first call is what puts the menu in
      // its place.
      growth.observe(menu);
      destroyed.onDestroy(() => growth.disconnect());
      menu.focus({ preventScroll: true });
    });
  }

  protected resetLock(): void {
    // Not awaited: the menu closes at once, and a question about the reset may follow without it.
    void this.actions.resetLock(this.desk());
    this.closed.emit();
  }

  protected closeDesk(option: CloseOption): void {
    void this.closings.close(this.desk(), option);
    this.closed.emit();
  }

  protected deleteDesk(): void {
    void this.actions.deleteTemp(this.desk());
    this.closed.emit();
  }
}
