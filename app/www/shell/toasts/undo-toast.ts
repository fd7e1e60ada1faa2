import { signal } from '@angular/core';
import { toast } from 'ngx-sonner';
import { UndoToastComponent } from './undo-toast.component';

export interface UndoToastData {
  id: number;
  title: string;
  detail?: string;
  undo?: () => void;
}

const UNDO_MS = 5000;
const NOTHING_TO_UNDO_MS = 2500;

let controllers = 0;

/**
 * Confirms changes that took effect at once, with a button that takes the last one back. A screen makes its
 * own controller and destroys it when it closes. Texts come translated.
 */
export class UndoToastController {
  private readonly prefix = `undo-${++controllers}-`;
  private readonly current = signal<UndoToastData | null>(null);
  readonly data = this.current.asReadonly();
  private seq = 0;
  private toastId: string | null = null;

  show(title: string, detail?: string, undo?: () => void, ms = UNDO_MS): void {
    this.hide();
    const data: UndoToastData = {
      id: ++this.seq,
      title,
      detail,
      undo:
        undo &&
        (() => {
          this.hide();
          undo();
        }),
    };
    const duration = undo ? ms : Math.min(ms, NOTHING_TO_UNDO_MS);
    this.toastId = this.prefix + data.id;
    this.current.set(data);
    // The late close of an older toast leaves a newer one alone.
    const forget = () => {
      if (this.current() === data) this.forget();
    };
    toast.custom(UndoToastComponent, {
      id: this.toastId,
      duration,
      unstyled: true,
      componentProps: { data, duration },
      // Its component draws the button; this says that there is one.
      action: data.undo && { label: '', onClick: data.undo },
      onDismiss: forget,
      onAutoClose: forget,
    });
  }

  hide(): void {
    if (this.toastId) toast.dismiss(this.toastId);
    this.forget();
  }

  destroy(): void {
    this.hide();
  }

  private forget(): void {
    this.toastId = null;
    this.current.set(null);
  }
}
