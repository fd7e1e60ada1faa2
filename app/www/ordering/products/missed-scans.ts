import { Injectable, inject } from '@angular/core';
import { OrderToasts } from '../../basket/order-toasts';
import { newId } from '../../core/records/new-id';
import { countedNames } from '../lines/counted-names';

/** Goods that nobody is asked to pay: the scanner has beeped, and the cashier believes it. */
@Injectable({ providedIn: 'root' })
export class MissedScans {
  private readonly toasts = inject(OrderToasts);
  private codes: readonly string[] = [];
  private notice = '';

  add(code: string): void {
    // A toast that is just leaving would take a new one of its name along.
    if (!this.codes.length) this.notice = newId();
    this.codes = [...this.codes, code];
    this.show();
  }

  /** Whoever reads of a code that has been added since would scan it once more. */
  madeUpFor(code: string): void {
    const at = this.codes.indexOf(code);
    if (at < 0) return;
    this.codes = this.codes.toSpliced(at, 1);
    this.show();
  }

  private show(): void {
    const id = this.notice;
    if (!this.codes.length) return this.toasts.dismiss(id);
    const onDismiss = () => {
      if (id === this.notice) this.codes = [];
    };
    this.toasts.always.error(
      'ORDERS_V2.ALERTS.SCANS_MISSED',
      { codes: countedNames(this.codes) },
      { id, duration: Infinity, closeButton: true, onDismiss },
    );
  }
}
