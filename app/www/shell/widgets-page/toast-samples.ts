/*
 * Offers a button for each sort of toast and, below, draws the icons and payment drawings without
 * any toast being open. That still block carries the data-sonner-toast attribute so that the toast
 * styles reach it, and its own styles undo the placing, fading and moving that come with them.
 */
import { ChangeDetectionStrategy, Component, inject } from '@angular/core';
import { Toasts } from '../../core/toasts/toasts';
import { PaymentDrawingComponent } from '../toasts/payment-drawing.component';
import { PaymentToastModel, showPaymentToast } from '../toasts/payment-toast';
import { ToastIconComponent } from '../toasts/toast-icon.component';
import { UndoToastController } from '../toasts/undo-toast';

/**
 * With the five states below this makes 25 drawings, one card to a kind. The type refuses a name
 * the model doesn't know, but a kind added to the model must be added here by hand.
 */
const kinds: PaymentToastModel['kind'][] = ['pos', 'qr', 'waiter', 'bill', 'paid'];
const states: PaymentToastModel['state'][] = ['waiting', 'checking', 'lost', 'done', 'failed'];

@Component({
  selector: 'app-toast-samples',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [PaymentDrawingComponent, ToastIconComponent],
  template: `
    <div class="mb-6 flex flex-wrap gap-2">
      @for (type of types; track type) {
        <button type="button" class="btn" (click)="showTyped(type)">{{ type }}</button>
      }
      <button type="button" class="btn" (click)="undo.show('Fiyat değişti', 'Adana Kebap · ₺420,00', again)">
        undo
      </button>
      <button type="button" class="btn" (click)="pay()">payment</button>
      <button type="button" class="btn" (click)="goOffline()">offline</button>
    </div>
    <!-- The drawings as the toasts colour them. -->
    <div data-sonner-toast class="drawings">
      <div class="toast-card flex-wrap">
        @for (type of types; track type) {
          <app-toast-icon [type]="type" />
        }
      </div>
      @for (kind of kinds; track kind) {
        <div class="toast-card flex-wrap">
          @for (state of states; track state) {
            <app-payment-drawing [kind]="kind" [state]="state" />
          }
        </div>
      }
    </div>
  `,
  styles: `
    .drawings {
      position: static;
      display: flex;
      flex-wrap: wrap;
      gap: 1rem;
      opacity: 1;
      transform: none;
    }

    .toast-card {
      margin: 0;
      padding: 1rem;
    }
  `,
})
export class ToastSamples {
  private readonly toasts = inject(Toasts);
  /**
   * Without "as const" these would be plain strings, and the template could not pass them to
   * showTyped.
   */
  protected readonly types = ['success', 'error', 'warning', 'info'] as const;
  protected readonly kinds = kinds;
  protected readonly states = states;
  protected readonly undo = new UndoToastController();
  /**
   * An arrow function, because it is handed over as a callback and has to keep this component as
   * its "this".
   */
  protected readonly again = () => this.undo.show('Geri alındı');

  /**
   * The type is also the name of the method called on the toasts service. Error and info get a
   * description, and info an action too, so short and long toasts can be compared.
   */
  protected showTyped(type: 'success' | 'error' | 'warning' | 'info'): void {
    const long = type === 'error' || type === 'info';
    this.toasts[type]('Mutfak yazıcısına ulaşılamıyor', {
      description: long ? 'Kablosunu ve kâğıdını kontrol edin, sonra yeniden deneyin.' : undefined,
      action: type === 'info' ? { label: 'Güncelle', onClick: () => undefined } : undefined,
    });
  }

  protected pay(): void {
    // The cancel action uses the toast that this very call returns. That works because run is
    // called only on a later tap, when the constant has been set.
    const toast = showPaymentToast({
      kind: 'pos',
      state: 'waiting',
      title: 'Kart bekleniyor',
      amount: '₺1.265,50',
      detail: 'Masa 3',
      seconds: 65,
      action: { label: 'İptal', run: () => toast.finish({ state: 'failed', title: 'Ödeme iptal edildi' }) },
    });
    // Stands in for the answer of a terminal: after three seconds the same toast ends as paid.
    setTimeout(() => toast.finish({ state: 'done', title: 'Ödeme alındı' }), 3000);
  }

  /**
   * Asks for a toast without a time limit or a close button, under a fixed id that is the same at
   * every click.
   */
  protected goOffline(): void {
    this.toasts.error('İnternet bağlantınız kesildi', {
      id: 'sample-offline',
      position: 'top-left',
      duration: Infinity,
      dismissible: false,
      closeButton: false,
    });
  }
}
