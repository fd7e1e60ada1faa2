import { Injectable, effect, inject } from '@angular/core';
import { Router } from '@angular/router';
import { Translations } from '../../core/languages/translations';
import { Toasts } from '../../core/toasts/toasts';
import { LiveDesks } from '../saloons/live-desks';
import { DeskLockService } from './desk-lock.service';
import { TableService } from './table.service';

/** Whoever has had a desk open for longer may have orders or a payment on the way, and is told only. */
const EARLY_MS = 15_000;

/**
 * Two tills may take a desk in the same moment, or when the word of the first one got lost. Each hears of the other, and
 * the one that the server does not name leaves again.
 */
@Injectable({ providedIn: 'root' })
export class DeskContests {
  private readonly tables = inject(TableService);
  private readonly locks = inject(DeskLockService);
  private readonly live = inject(LiveDesks);
  private readonly router = inject(Router);
  private readonly toasts = inject(Toasts);
  private readonly translations = inject(Translations);

  constructor() {
    effect(() => {
      const open = this.tables.selectedTable();
      const now = open && this.live.find(open._id);
      if (now && this.locks.isHeldElsewhere(now)) void this.settle(now._id);
    });
  }

  sayBusy(): void {
    const text = this.translations.text('TABLE_SKETCH.TOAST_TABLE_BUSY');
    this.toasts.error(text, { id: text });
  }

  private async settle(deskId: string): Promise<void> {
    const now = await this.tables.getTable(deskId, { silent: true }).catch(() => null);
    if (!now || !this.locks.isHeldElsewhere(now) || this.tables.getSelectedTable()?._id !== deskId) return;
    this.sayBusy();
    if (performance.now() - this.locks.heldSince() > EARLY_MS) return;
    this.locks.restoreDeskStatusAfterSession(deskId);
    this.tables.clearSelectedTable();
    await this.router.navigateByUrl('/orders/table');
  }
}
