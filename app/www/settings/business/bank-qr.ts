/*
 * Uploads, replaces and removes the picture of the bank QR code, whose address is kept in the
 * restaurant's settings. `send` and `remove` both run through `work`, which lets one job run at a
 * time, and both end in `save`, which writes the address and offers the undo.
 */
import { DestroyRef, Injectable, inject, signal } from '@angular/core';
import { Translations } from '../../core/languages/translations';
import { imageProblem } from '../../core/settings/image-rules';
import { RestSettingsService } from '../../core/settings/rest-settings.service';
import { Toasts } from '../../core/toasts/toasts';
import { UndoToastController } from '../../shell/toasts/undo-toast';

/** The picture by which guests pay into the bank account. */
@Injectable()
export class BankQr {
  private readonly settings = inject(RestSettingsService);
  private readonly toasts = inject(Toasts);
  private readonly translations = inject(Translations);
  private readonly undo = new UndoToastController();

  private readonly running = signal(false);
  readonly isRunning = this.running.asReadonly();
  readonly url = this.settings.getBankQrUrl;

  constructor() {
    // The undo toast ends with whatever provides this service, so no offer stays behind.
    inject(DestroyRef).onDestroy(() => this.undo.destroy());
  }

  send(file: File): Promise<void> {
    return this.work(async () => {
      // Checked before the upload, so an unsuitable file is not sent.
      const problem = imageProblem(file);
      if (problem) return this.refuse(problem === 'type' ? 'LOGO_INVALID_TYPE' : 'BANK_QR_TOO_LARGE');
      const failed = 'SETTINGS.RESTAURANT_PAGE.BANK_QR_UPLOAD_FAILED';
      const url = await this.settings.uploadCustomerScreenImage(file, 'bank_qr', { failed });
      if (!url) return this.refuse('BANK_QR_UPLOAD_FAILED');
      await this.save(url, 'BANK_QR_SAVED');
    });
  }

  remove(): Promise<void> {
    return this.work(() => this.save('', 'BANK_QR_REMOVED'));
  }

  private async save(havale_qr_url: string, done: string): Promise<void> {
    // Read before the change, as the undo needs the old address. Replacing 'a' by 'b' keeps 'a'
    // for the way back; a removal writes '' and keeps 'b'.
    const before = this.url();
    if (!(await this.settings.changeSettings(() => ({ havale_qr_url })))) return;
    // Writes the settings directly, without `work`, so it neither waits for a running job nor
    // shows as one.
    const back = () => void this.settings.changeSettings(() => ({ havale_qr_url: before }));
    this.undo.show(this.text('BANK_QR_TITLE'), this.text(done), back);
  }

  /**
   * A call during a running job ends at once and does nothing. Errors stop here, so the flag is
   * lowered after a failure too and callers get no rejection.
   */
  private async work(act: () => Promise<void>): Promise<void> {
    if (this.running()) return;
    this.running.set(true);
    await act().catch(() => undefined); // The person has been told.
    this.running.set(false);
  }

  private refuse(reason: string): void {
    this.toasts.error(this.text(reason));
  }

  private text(key: string): string {
    return this.translations.text(`SETTINGS.RESTAURANT_PAGE.${key}`);
  }
}
