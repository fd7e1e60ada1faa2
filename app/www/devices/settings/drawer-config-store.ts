import { Injectable, computed, inject, signal } from '@angular/core';
import { CashDrawerConfig } from '../drawer/cash-drawer-config';
import { CashDrawerService } from '../drawer/cash-drawer.service';
import { ScreenNotice } from './screen-notice';

/** This device's drawer setting as the screen shows and changes it. */
@Injectable()
export class DrawerConfigStore {
  private readonly drawer = inject(CashDrawerService);
  private readonly notice = inject(ScreenNotice);

  private readonly changes = signal(0);
  readonly config = computed(() => {
    this.changes();
    return this.drawer.getConfig();
  });

  save(patch: Partial<CashDrawerConfig>): void {
    this.notice.saved(this.drawer.saveConfig(patch));
    this.changes.update((count) => count + 1);
  }

  /** The drawer stays on its printer under the new name, and is switched off with a printer that is gone. */
  followPrinter(oldName: string, newName?: string): void {
    this.drawer.onPrinterRenamed(oldName, newName);
    this.changes.update((count) => count + 1);
  }
}
