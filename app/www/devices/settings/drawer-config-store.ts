import { Injectable, inject, signal } from '@angular/core';
import { CashDrawerConfig } from '../drawer/cash-drawer-config';
import { CashDrawerService } from '../drawer/cash-drawer.service';
import { ScreenNotice } from './screen-notice';

/** This device's drawer setting as the screen shows and changes it. */
@Injectable()
export class DrawerConfigStore {
  private readonly drawer = inject(CashDrawerService);
  private readonly notice = inject(ScreenNotice);

  private readonly stored = signal(this.drawer.getConfig());
  readonly config = this.stored.asReadonly();

  save(patch: Partial<CashDrawerConfig>): void {
    this.notice.saved(this.drawer.saveConfig(patch));
    this.stored.set(this.drawer.getConfig());
  }

  /** The drawer stays on its printer under the new name, and is switched off with a printer that is gone. */
  followPrinter(oldName: string, newName?: string): void {
    this.drawer.onPrinterRenamed(oldName, newName);
    this.stored.set(this.drawer.getConfig());
  }
}
