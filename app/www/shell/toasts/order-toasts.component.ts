import {
  ChangeDetectionStrategy,
  Component,
  DestroyRef,
  ElementRef,
  Signal,
  afterNextRender,
  computed,
  effect,
  inject,
  input,
  linkedSignal,
  signal,
  viewChild,
  viewChildren,
} from '@angular/core';
import { TranslatePipe } from '../../core/languages/translations';
import { LineIconComponent } from '../drawings/line-icon.component';
import { PlatformLogoComponent } from '../drawings/platform-logo.component';
import { isWindowOpen } from '../window/window-stack';
import type { OrderBrand, OrderToast } from './order-toast';
import { OrderToastComponent } from './order-toast.component';
import { syncToastHeight } from './toast-height';

const MANY = 3;
const TOLD_MS = 10_000;

/** The card of the orders that have come in: one or two by themselves, more below one line that sums them up. */
@Component({
  selector: 'app-order-toasts',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [LineIconComponent, OrderToastComponent, PlatformLogoComponent, TranslatePipe],
  template: `
    <div class="toast-card orders" [class.aside]="isAside() && !isOpen()">
      @if (isGroup()) {
        <div class="summary">
          <button type="button" class="head" [attr.aria-expanded]="isOpen()" (click)="choice.set(!isOpen())">
            <span class="logos">
              @for (brand of brands().slice(0, 3); track brand.label) {
                <app-platform-logo [name]="brand.label" [color]="brand.color" />
              }
            </span>
            <span class="words" role="status">
              <b>{{ 'ORDER_TOAST.MANY' | translate: { count: counted().length } }}</b>
              <span class="toast-note truncate">{{ counts() }}</span>
            </span>
            <app-line-icon [name]="isOpen() ? 'chevron-up' : 'chevron-down'" class="size-5" />
          </button>
          <button type="button" class="toast-button" (click)="openList()()">
            {{ 'ORDER_TOAST.OPEN_LIST' | translate }}
          </button>
        </div>
      }
      @if (isOpen()) {
        <div #entries class="list" [class.long]="isLong()" (pointerdown)="keepFromSwiping($event)">
          @for (toast of shown(); track toast.id) {
            <app-order-toast [toast]="toast" [isExpanded]="toast.id === first()" />
          }
        </div>
      }
    </div>
  `,
  styleUrl: './order-toasts.component.css',
})
export class OrderToastsComponent {
  readonly list = input<Signal<readonly OrderToast[]>>(signal([]));
  readonly openList = input<() => void>(() => undefined);
  readonly toastId = input('');
  private readonly cards = viewChildren(OrderToastComponent);
  private readonly entries = viewChild<ElementRef<HTMLElement>>('entries');
  /** A finger scrolls it. On a shorter one it puts the card aside, which a browser that may scroll would cut off. */
  protected readonly isLong = signal(false);

  protected readonly shown = computed(() => this.list()());
  private readonly waiting = computed(() => this.shown().filter(({ state }) => state === 'pending'));
  /** Once they are many they stay together: nothing jumps while they are dealt with. */
  private readonly areMany = linkedSignal<number, boolean>({
    source: () => this.waiting().length,
    computation: (count, before) => count >= MANY || !!before?.value,
  });
  /** Above a window one line is enough, too: its fields lie below. */
  protected readonly isGroup = computed(() => this.areMany() || isWindowOpen());
  protected readonly choice = signal(false);
  /** Nobody who is choosing a reason loses it to the order that comes in meanwhile. */
  protected readonly isOpen = computed(
    () => !this.isGroup() || this.choice() || this.cards().some((card) => card.isRejecting()),
  );
  /** Once it is told, a group draws back to the window's edge: it may wait all evening, above what others need. */
  protected readonly isAside = signal(false);
  /** The one that has waited longest shows what it is about. */
  protected readonly first = computed(() => (this.isGroup() ? '' : this.waiting()[0]?.id));

  protected readonly counted = computed(() => (this.waiting().length ? this.waiting() : this.shown()));
  protected readonly brands = computed(() => {
    const brands = new Map<string, OrderBrand>();
    for (const { brand } of this.counted()) brands.set(brand.label, brand);
    return [...brands.values()];
  });
  protected readonly counts = computed(() =>
    this.brands()
      .map(({ label }) => `${label} ${this.counted().filter(({ brand }) => brand.label === label).length}`)
      .join(' · '),
  );

  constructor() {
    const element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
    const destroyed = inject(DestroyRef);
    const measure = () => {
      const list = this.entries()?.nativeElement;
      this.isLong.set(!!list && list.scrollHeight > list.clientHeight + 1);
    };
    afterNextRender(() => destroyed.onDestroy(syncToastHeight(this.toastId(), element, measure)));

    const count = computed(() => this.waiting().length);
    let before = 0;
    let timer: ReturnType<typeof setTimeout> | undefined;
    effect(() => {
      if (count() > before) {
        clearTimeout(timer);
        this.isAside.set(false);
        timer = setTimeout(() => this.isAside.set(true), TOLD_MS);
      }
      before = count();
    });
    destroyed.onDestroy(() => clearTimeout(timer));
  }

  /** Whoever scrolls the list doesn't mean to put it aside. */
  protected keepFromSwiping(event: Event): void {
    if (this.isGroup() || this.isLong()) event.stopPropagation();
  }
}
