import { Injector, Signal, computed, effect, untracked } from '@angular/core';
import { toast, toastState } from 'ngx-sonner';
import { UNTIL_DISMISSED, dismissToast } from '../../core/toasts/lasting-toasts';
import { OrderToastsComponent } from './order-toasts.component';

export interface OrderBrand {
  readonly label: string;
  readonly color: string;
}

/** An order that has come in, and what becomes of it. Texts come translated, amounts and times formatted. */
export interface OrderToast {
  readonly id: string;
  readonly state: 'pending' | 'accepted' | 'rejected' | 'cancelled' | 'expired';
  readonly brand: OrderBrand;
  readonly title: string;
  readonly detail: string;
  readonly amount?: string;
  /** Until it can't be accepted any more. */
  readonly deadline?: { readonly share: number; readonly text: string; readonly isUrgent: boolean } | null;
  readonly codes?: readonly { readonly label: string; readonly value: string }[];
  readonly facts?: readonly string[];
  readonly items?: readonly string[];
  readonly moreItems?: number;
  readonly note?: string;
  readonly rejectReasons?: readonly { readonly id: string; readonly text: string }[];
  /** The person is about to choose one of them. */
  readonly askForReasons?: () => void;
  /** An answer is on its way. */
  readonly isBusy?: boolean;
  readonly accept?: () => void;
  readonly reject?: (reasonId: string) => void;
}

export interface OrderToastOptions {
  readonly list: Signal<readonly OrderToast[]>;
  /** Shows all of them, when there are many. */
  readonly openList: () => void;
  /** The person has put them aside. */
  readonly dismissed: () => void;
  readonly injector: Injector;
}

let shown = 0;

/** Shows the orders of the list as long as there are any; from the third on they are one line that opens. */
export function showOrderToasts({ list, openList, dismissed, injector }: OrderToastOptions): void {
  const isShown = computed(() => list().length > 0);
  effect(
    (onCleanup) => {
      if (!isShown()) return;
      const id = `orders-${++shown}`;
      // The toast facility reads what it holds, and would start this anew with every other toast.
      untracked(() => {
        const before = toastState.toasts();
        toast.custom(OrderToastsComponent, {
          id,
          unstyled: true,
          componentProps: { list, openList, toastId: id },
          duration: UNTIL_DISMISSED,
          onDismiss: () => {
            // It also tells of what the page itself took away.
            if (isShown()) dismissed();
          },
        });
        // These orders may wait all evening; what was said before they came back on the screen stays in front.
        for (const each of [...before].reverse()) {
          toast.dismiss(each.id);
          toastState.addToast(each);
        }
      });
      onCleanup(() => untracked(() => dismissToast(id)));
    },
    { injector },
  );
}
